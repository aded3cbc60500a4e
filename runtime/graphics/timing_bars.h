// Where the time of a rendered frame went, as nested bars. They are recorded always; the debug overlay draws
// them and takes the real frame rate from the first.
#pragma once

#include <cstdint>
#include <span>

namespace skl {

struct TimingLabel {
    uint32_t colour;
    const char* name;
};

inline constexpr TimingLabel kBarTotal{0xFF000080, "Total"};
inline constexpr TimingLabel kBarCollector{0xFFFF0000, "Garbage Collector"};
inline constexpr TimingLabel kBarInput{0xFF00FF00, "IO&Zuvo"};
inline constexpr TimingLabel kBarUpdate{0xFF0000FF, "Update"};
inline constexpr TimingLabel kBarDraw{0xFF00FFFF, "Draw"};
inline constexpr TimingLabel kBarScroll{0xFF008080, "Scroll"};
inline constexpr TimingLabel kBarWait{0xFF804040, "TimingWait"};
inline constexpr TimingLabel kBarText{0x00FFFF00, "Text"};

struct TimingBar {
    int64_t begin, end;  // microseconds
    TimingLabel label;
};

// Forgets all bars and opens kBarTotal.
void Debug_ResetTimings();

// False, with nothing opened, when the frame has no room for another bar.
bool Debug_TimingBegin(TimingLabel label);
void Debug_TimingEnd();

// Closes what is open and gives the frame's bars in order of opening. Valid until the next bar begins.
std::span<const TimingBar> Debug_FinishTimings();

class [[nodiscard]] TimingScope {
public:
    explicit TimingScope(TimingLabel label) : opened_(Debug_TimingBegin(label)) {}
    ~TimingScope() {
        if (opened_) Debug_TimingEnd();
    }
    TimingScope(const TimingScope&) = delete;
    TimingScope& operator=(const TimingScope&) = delete;

private:
    bool opened_;
};

}  // namespace skl
