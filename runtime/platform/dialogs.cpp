#include "runtime/platform/dialogs.h"

#include <SDL.h>

#include <cstdio>
#include <filesystem>

#include "runtime/base/scope.h"
#include "runtime/platform/dialog_window.h"
#include "runtime/platform/process.h"
#include "runtime/platform/sdl_window.h"
#include "runtime/platform/window.h"

namespace skl {
namespace {

using Kind = DialogRequest::Kind;

bool g_headless = false;

// A message box needs no window of ours, so it can report a start-up that failed early.
bool can_show_message_box() {
    if (g_headless) return false;
    if (SDL_WasInit(SDL_INIT_VIDEO)) return Video_HasDesktop();
    return !Support_GetEnv("DISPLAY").value_or("").empty() ||
           !Support_GetEnv("WAYLAND_DISPLAY").value_or("").empty();
}

DialogAnswer answer_unseen(const DialogRequest& request) {
    // An error is on standard error by now.
    if (request.kind != Kind::Error)
        std::fprintf(stderr, "%s: %s\n", request.caption.c_str(), request.text.c_str());
    return std::nullopt;
}

// Not SDL's message boxes, which need an outside program or the X server's bitmap fonts, and do not heed a
// request to quit.
DialogAnswer show_message_box(const DialogRequest& request) {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return answer_unseen(request);
    const ScopeExit stop_video([] { SDL_QuitSubSystem(SDL_INIT_VIDEO); });
    return Video_HasDesktop() ? DialogWindow_Ask(request) : answer_unseen(request);
}

class SystemDialogs final : public Dialogs {
public:
    DialogAnswer ask(const DialogRequest& request) override {
        const Kind kind = request.kind;
        if (kind == Kind::Message || kind == Kind::Error || kind == Kind::Question) {
            return can_show_message_box() ? show_message_box(request) : answer_unseen(request);
        }
        return can_open_window() ? DialogWindow_Ask(request) : answer_unseen(request);
    }

    void open(const DialogRequest& request, const Callback& done) override {
        if (can_open_window()) return DialogWindow_Open(request, done);
        done(answer_unseen(request));
    }

    void close() override { DialogWindow_Close(); }

private:
    static bool can_open_window() { return !g_headless && Video_HasDesktop(); }
};

SystemDialogs g_system_dialogs;
Dialogs* g_dialogs = &g_system_dialogs;

std::string ask_for_file(Kind kind, const std::string& filter, const std::string& name,
                         const std::string& folder, const std::string& title) {
    namespace fs = std::filesystem;
    std::error_code ignored;
    const fs::path start = folder.empty() ? fs::current_path(ignored) : fs::path(folder);
    const std::string caption = !title.empty() ? title : kind == Kind::OpenFile ? "Open" : "Save As";
    const DialogAnswer answer = g_dialogs->ask({kind, caption, filter, start / name});
    return answer && !answer->empty() ? (start / *answer).lexically_normal() : "";
}

}  // namespace

void Dialogs_Set(Dialogs* dialogs) { g_dialogs = dialogs ? dialogs : &g_system_dialogs; }
Dialogs& Dialogs_Get() { return *g_dialogs; }
void Dialogs_SetHeadless(bool headless) { g_headless = headless; }

void Common_MessageBox(const std::string& text) {
    g_dialogs->ask({Kind::Message, Window_GetCaption(), text});
}

bool InputQuery_ShowQuestion(const std::string& caption, const std::string& text) {
    return g_dialogs->ask({Kind::Question, caption, text}).has_value();
}

DialogAnswer InputQuery_GetString(const std::string& caption, const std::string& prompt,
                                  const std::string& initial) {
    return g_dialogs->ask({Kind::Text, caption, prompt, initial});
}

std::string InputQuery_GetOpenFileName(const std::string& filter, const std::string& name,
                                       const std::string& folder, const std::string& title) {
    return ask_for_file(Kind::OpenFile, filter, name, folder, title);
}

std::string InputQuery_GetSaveFileName(const std::string& filter, const std::string& name,
                                       const std::string& folder, const std::string& title) {
    return ask_for_file(Kind::SaveFile, filter, name, folder, title);
}

}  // namespace skl
