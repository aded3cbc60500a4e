// Marks the stages of a frame for a profiler. A scope costs one test while none is attached.
#pragma once

namespace skl {

// The regions of the runtime that a profiler tells apart. It knows them by these numbers, within their group.
enum class ProfileRegion {
    HandleCollision = 0,
    PreciseCollision = 3,
    HandleStep = 4,
    HandleInstanceMovement = 5,
    PhysicsWorldUpdate = 6,
    UpdateActiveLists = 7,
    HandleAlarm = 8,
    HandleOther = 10,
    ParticleSystem_UpdateAll = 11,
    DrawRoom = 12,
    DrawTheRoom = 13,
    SpriteDraw = 15,
    SpriteDrawSimple = 16,
    RoomSpeedSync = 20,
    DoAStep = 21,
    StartFrame = 25,
    EndFrame = 26,
};
inline constexpr int kProfileGroupRegions = 6;

class ProfileListener {
public:
    virtual ~ProfileListener() = default;
    virtual void enter(int group, int item) = 0;
    virtual void leave() = 0;
};

inline ProfileListener* g_ProfileListener = nullptr;

class [[nodiscard]] ProfileScope {
public:
    ProfileScope(int group, int item) : listener_(g_ProfileListener) {
        if (listener_) listener_->enter(group, item);
    }
    explicit ProfileScope(ProfileRegion region)
        : ProfileScope(kProfileGroupRegions, static_cast<int>(region)) {}
    ~ProfileScope() {
        if (listener_) listener_->leave();
    }
    ProfileScope(const ProfileScope&) = delete;
    ProfileScope& operator=(const ProfileScope&) = delete;

private:
    ProfileListener* listener_;
};

}  // namespace skl
