#include "runtime/platform/dialog_window.h"

#include <SDL.h>

#include <algorithm>
#include <list>
#include <memory>
#include <utility>

#include "runtime/base/scope.h"
#include "runtime/base/utf8.h"
#include "runtime/platform/dialog_font.h"
#include "runtime/platform/events.h"
#include "runtime/platform/sdl_window.h"
#include "runtime/platform/text_input.h"
#include "runtime/platform/window.h"

namespace skl {
namespace {

using Kind = DialogRequest::Kind;

constexpr int kWidth = 480;
constexpr int kMargin = 14;
constexpr int kInnerWidth = kWidth - 2 * kMargin;
constexpr int kBoxHeight = 28;
constexpr int kBoxPadding = 4;
constexpr int kButtonWidth = 90;
constexpr size_t kLongestEntry = 8194;
constexpr int kWaitMilliseconds = 50;

constexpr uint32_t kBackground = 0xF0F0F0;
constexpr uint32_t kOutline = 0x707070;
constexpr uint32_t kFieldFace = 0xFFFFFF;
constexpr uint32_t kButtonFace = 0xDDDDDD;

// As the display has room for, beside the frame, the panels, the entry field and the buttons.
size_t most_lines() {
    constexpr int kOthers = 200, kLeast = 10;
    SDL_Rect area{};
    SDL_GetDisplayUsableBounds(0, &area);
    return std::max((area.h - kOthers) / DialogFont::kLineHeight, kLeast);
}

// An accelerated surface, the only kind on Wayland, is drawn in an OpenGL context of its own. The game's must
// be current again afterwards.
auto keep_context() {
    return ScopeExit([window = SDL_GL_GetCurrentWindow(), context = SDL_GL_GetCurrentContext(),
                      interval = SDL_GL_GetSwapInterval()] {
        if (SDL_GL_GetCurrentContext() == context) return;
        SDL_GL_MakeCurrent(window, context);
        SDL_GL_SetSwapInterval(interval);
    });
}

// Without a window manager, nobody else gives the game the keys back.
void close_window(SDL_Window* window) {
    const auto kept = keep_context();
    const bool had_keys = SDL_GetKeyboardFocus() == window;
    SDL_DestroyWindow(window);
    if (had_keys) SDL_SetWindowInputFocus(Window_GetSDLOnDesktop());
}

class DialogWindow {
public:
    DialogWindow(const DialogRequest& request, Dialogs::Callback done, bool is_modal)
        : modal(is_modal), kind_(request.kind), done_(std::move(done)), entry_(utf8_decode(request.initial)) {
        lines_ = font_.wrap(utf8_decode(request.text), kInnerWidth, most_lines());
        field_top_ = 2 * kMargin + static_cast<int>(lines_.size()) * DialogFont::kLineHeight;
        buttons_top_ = field_top_ + (has_field() ? kBoxHeight + kMargin : 0);

        if (SDL_GetCurrentVideoDriver() == std::string_view("x11"))
            SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
        // Or SDL draws by itself as the box changes display, and leaves its context current.
        SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
        SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);  // for Window_IsLost
        // Some managers keep any other type behind the game in full screen that it belongs to. Others put a
        // dialog of a game that is out of sight there too, and SDL would wait until it is seen.
        if (!Window_IsOccluded()) SDL_SetHint(SDL_HINT_X11_WINDOW_TYPE, "_NET_WM_WINDOW_TYPE_DIALOG");
        window_.reset(SDL_CreateWindow(request.caption.c_str(), SDL_WINDOWPOS_CENTERED,
                                       SDL_WINDOWPOS_CENTERED, kWidth, buttons_top_ + kBoxHeight + kMargin,
                                       SDL_WINDOW_ALWAYS_ON_TOP | SDL_WINDOW_HIDDEN));
        SDL_SetHint(SDL_HINT_X11_WINDOW_TYPE, nullptr);
        show();
        if (has_field()) text_input_.emplace();
    }

    bool finished() const { return finished_; }
    bool owns(const SDL_Event& event) const {
        if (event.type == SDL_SYSWMEVENT) return Window_IsLost(window_.get(), *event.syswm.msg);
        // Under some managers, a game in full screen keeps the keys.
        if (modal && (event.type == SDL_KEYDOWN || event.type == SDL_TEXTINPUT)) return true;
        // Window, key, text and mouse events all keep their window's id in the same place.
        const bool has_window = event.type >= SDL_WINDOWEVENT && event.type <= SDL_MOUSEWHEEL;
        return has_window && window_ && event.window.windowID == SDL_GetWindowID(window_.get());
    }

    void handle(const SDL_Event& event) {
        if (event.type == SDL_SYSWMEVENT) {
            Window_SettleLoss(*event.syswm.msg);
            finish(false);
        }
        if (event.type == SDL_TEXTINPUT) type(event.text.text);
        if (event.type == SDL_KEYDOWN) press(event.key.keysym);
        if (event.type == SDL_MOUSEBUTTONUP) click({event.button.x, event.button.y});
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_CLOSE) finish(false);
        if (!finished_ && event.type != SDL_MOUSEMOTION) draw();
    }

    const bool modal;

private:
    bool is_notice() const { return kind_ == Kind::Message || kind_ == Kind::Error; }
    bool has_field() const { return !is_notice() && kind_ != Kind::Question; }

    // Counted from the right.
    SDL_Rect button(int place) const {
        return {kWidth - (place + 1) * (kButtonWidth + kMargin), buttons_top_, kButtonWidth, kBoxHeight};
    }

    // A manager shows it above a game in full screen only if it knows that the two belong together. X11 has
    // to be told before the window is shown, and Wayland after.
    void show() {
        const auto kept = keep_context();
        // SDL may make the window anew for its surface.
        if (!SDL_GetWindowSurface(window_.get())) return finish(false);
        SDL_Window* game = Window_IsOccluded() ? nullptr : Window_GetSDLOnDesktop();
        SDL_SetWindowModalFor(window_.get(), game);
        SDL_ShowWindow(window_.get());
        SDL_SetWindowModalFor(window_.get(), game);
    }

    void finish(bool accepted) {
        if (std::exchange(finished_, true)) return;
        done_(accepted ? DialogAnswer(utf8_encode(entry_)) : std::nullopt);
    }

    void type(const std::string& text) {
        if (has_field() && utf8_encode(entry_).size() + text.size() <= kLongestEntry)
            entry_ += utf8_decode(text);
    }

    void press(const SDL_Keysym& key) {
        if (key.sym == SDLK_RETURN || key.sym == SDLK_KP_ENTER) finish(true);
        if (key.sym == SDLK_ESCAPE) finish(false);
        if (key.sym == SDLK_BACKSPACE && !entry_.empty()) entry_.pop_back();
        if (key.sym == SDLK_v && (key.mod & KMOD_CTRL)) type(Clipboard_GetText());
    }

    void click(SDL_Point point) {
        const SDL_Rect last = button(0);
        const SDL_Rect first = button(is_notice() ? 0 : 1);
        if (SDL_PointInRect(&point, &first)) finish(true);
        if (SDL_PointInRect(&point, &last)) finish(false);
    }

    // A label that is too long shows its end.
    void draw_box(SDL_Surface& canvas, SDL_Rect box, uint32_t face, std::u32string_view label, bool centred) {
        const SDL_Rect inside{box.x + 1, box.y + 1, box.w - 2, box.h - 2};
        SDL_FillRect(&canvas, &box, kOutline);
        SDL_FillRect(&canvas, &inside, face);
        const int spare = box.w - font_.width(label);
        SDL_SetClipRect(&canvas, &inside);
        font_.draw(canvas, box.x + (centred ? spare / 2 : std::min(kBoxPadding, spare - kBoxPadding)),
                   box.y + kBoxPadding, label);
        SDL_SetClipRect(&canvas, nullptr);
    }

    void draw() {
        const auto kept = keep_context();
        SDL_Surface* canvas = SDL_GetWindowSurface(window_.get());
        if (!canvas || canvas->format->BytesPerPixel != 4) return;
        SDL_FillRect(canvas, nullptr, kBackground);
        int top = kMargin;
        for (const std::u32string& line : lines_) {
            font_.draw(*canvas, kMargin, std::exchange(top, top + DialogFont::kLineHeight), line);
        }
        if (has_field()) {
            const std::u32string shown =
                kind_ == Kind::Password ? std::u32string(entry_.size(), '*') : entry_;
            draw_box(*canvas, {kMargin, field_top_, kInnerWidth, kBoxHeight}, kFieldFace, shown + U'|',
                     false);
        }
        const bool question = kind_ == Kind::Question;
        draw_box(*canvas, button(is_notice() ? 0 : 1), kButtonFace, question ? U"Yes" : U"OK", true);
        if (!is_notice()) draw_box(*canvas, button(0), kButtonFace, question ? U"No" : U"Cancel", true);
        SDL_UpdateWindowSurface(window_.get());
    }

    const Kind kind_;
    Dialogs::Callback done_;
    std::u32string entry_;
    DialogFont font_;
    std::vector<std::u32string> lines_;
    int field_top_ = 0;
    int buttons_top_ = 0;
    bool finished_ = false;
    const VisibleCursor cursor_;
    std::optional<TextInput> text_input_;
    std::unique_ptr<SDL_Window, void (*)(SDL_Window*)> window_{nullptr, close_window};
};

std::list<DialogWindow> g_windows;

// Processes the messages first.
bool is_told_to_quit() {
    SDL_PumpEvents();
    const bool quits = SDL_HasEvent(SDL_QUIT);
    ProcessMessages();
    return quits;
}

}  // namespace

void DialogWindow_Open(const DialogRequest& request, Dialogs::Callback done) {
    g_windows.emplace_back(request, std::move(done), false);
}

void DialogWindow_Close() {
    g_windows.remove_if([](const DialogWindow& window) { return !window.modal; });
}

DialogAnswer DialogWindow_Ask(const DialogRequest& request) {
    // Keys from before the box are no answer, but a request to quit is.
    if (is_told_to_quit()) return std::nullopt;
    std::optional<DialogAnswer> answer;
    const DialogWindow* window = &g_windows.emplace_back(
        request, [&](const DialogAnswer& given) { answer.emplace(given); }, true);
    while (!answer) {
        SDL_WaitEventTimeout(nullptr, kWaitMilliseconds);
        if (is_told_to_quit() && !answer) answer.emplace(std::nullopt);
    }
    g_windows.remove_if([&](const DialogWindow& other) { return &other == window; });
    return *answer;
}

bool DialogWindow_OnEvent(const SDL_Event& event) {
    const auto owner =
        std::ranges::find_if(g_windows, [&](const auto& window) { return window.owns(event); });
    const bool owned = owner != g_windows.end();
    if (owned) owner->handle(event);
    g_windows.remove_if([](const DialogWindow& window) { return window.finished() && !window.modal; });
    return owned;
}

}  // namespace skl
