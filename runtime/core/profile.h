// Marks the stages of a frame for a profiler. A scope costs one test while none is attached.
#pragma once

namespace skl {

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
    ~ProfileScope() {
        if (listener_) listener_->leave();
    }
    ProfileScope(const ProfileScope&) = delete;
    ProfileScope& operator=(const ProfileScope&) = delete;

private:
    ProfileListener* listener_;
};

}  // namespace skl
