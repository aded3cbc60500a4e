// Marks the stages of a frame for a profiler. A scope costs one test while none is attached.
#pragma once

namespace skl {

class CCode;

// What a mark stands for: a built-in by its row, a function of the game, or a region.
enum class ProfileKind { Builtin = 0, Code = 1, Region = 6 };

// The regions of the runtime that a profiler tells apart. It knows them by these numbers.
enum class ProfileRegion {
    HandleCollision = 0,
    Collision_Instance = 1,
    Compute_BoundingBox = 2,
    PreciseCollision = 3,
    HandleStep = 4,
    HandleInstanceMovement = 5,
    PhysicsWorldUpdate = 6,
    UpdateActiveLists = 7,
    HandleAlarm = 8,
    HandleMouse = 9,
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

class ProfileListener {
public:
    virtual ~ProfileListener() = default;
    virtual void enter(ProfileKind kind, int id) = 0;
    virtual void enter(const CCode& code) = 0;
    virtual void leave() = 0;
};

inline ProfileListener* g_ProfileListener = nullptr;

class [[nodiscard]] ProfileScope {
public:
    ProfileScope(ProfileKind kind, int id) {
        if (listener_) [[unlikely]]
            listener_->enter(kind, id);
    }
    explicit ProfileScope(const CCode& code) {
        if (listener_) [[unlikely]]
            listener_->enter(code);
    }
    explicit ProfileScope(ProfileRegion region)
        : ProfileScope(ProfileKind::Region, static_cast<int>(region)) {}
    ~ProfileScope() {
        if (listener_) [[unlikely]]
            listener_->leave();
    }
    ProfileScope(const ProfileScope&) = delete;
    ProfileScope& operator=(const ProfileScope&) = delete;

private:
    ProfileListener* const listener_ = g_ProfileListener;
};

}  // namespace skl
