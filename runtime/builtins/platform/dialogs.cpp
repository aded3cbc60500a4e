// The built-ins that talk to the user: messages, questions, text entry, file names and the high-score table.
#include "runtime/platform/dialogs.h"

#include <cstdlib>

#include "runtime/builtins/builtins.h"
#include "runtime/data/debug_message.h"
#include "runtime/data/game_data.h"
#include "runtime/debug/link/link.h"
#include "runtime/draw/text.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/storage/async_dialogs.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/highscore.h"

namespace skl {
namespace {

const std::string& caption() { return g_GameData.header.display_name; }

// The debugger may look at values while a dialog is open, so this thread must be done with them by then.
auto serving_debugger(auto dialog) {
    const DebuggerKeepAlive keep_alive;
    return dialog();
}

std::string announced_text(const Args& args) {
    if (Debug_IsConnected()) Debug_QueueMessage(DebugMessageKind::Script, "Show modal dialog");
    return RValue_ToText(args[0]);
}

// The keys and clicks that close a dialog must not reach the game, so each built-in ends with IO_Clear.
DialogAnswer ask_for_text(const Args& args) {
    const std::string prompt = args.string(0), proposal = RValue_ToText(args[1]);
    const DialogAnswer answer =
        serving_debugger([&] { return InputQuery_GetString(caption(), prompt, proposal); });
    IO_Clear();
    return answer;
}

// The user's choice grants the file, wherever it is.
template <auto Ask, AllowList List, bool WithFolderAndTitle>
void ask_for_file(SKL_NATIVE_PARAMETERS) {
    const auto extra = [&](int i) { return WithFolderAndTitle ? args.string(i) : ""; };
    const std::string path = Ask(args.string(0), args.string(1), extra(2), extra(3));
    if (!path.empty()) LoadSave_AddAllowedPath(List, path, false);
    IO_Clear();
    result = path;
}

}  // namespace

SKL_BUILTIN(show_message, 1) {
    serving_debugger([text = announced_text(args)] { Common_MessageBox(text); });
    IO_Clear();
}

SKL_BUILTIN(show_question, 1) {
    result =
        serving_debugger([text = announced_text(args)] { return InputQuery_ShowQuestion(caption(), text); });
    IO_Clear();
}

SKL_BUILTIN(show_message_async, 1) {
    result = InputQuery_ShowMessageAsync(caption(), RValue_ToText(args[0]));
    IO_Clear();
}

SKL_BUILTIN(show_question_async, 1) {
    result = InputQuery_ShowQuestionAsync(caption(), RValue_ToText(args[0]));
    IO_Clear();
}

// Every error ends the game, whatever the second argument asks for.
SKL_BUILTIN(show_error, 2) {
    args.boolean(1);
    Error_Raise("%s", args.string(0).c_str());
    Debug_QueueMessage(DebugMessageKind::Script, "Show error");
}

SKL_BUILTIN(show_info, 0) {
    g_DebugConsole.Output("show_info(str) not supported\n");
    IO_Clear();
}

SKL_BUILTIN(load_info, 1) {
    g_DebugConsole.Output("load_info(str) not supported\n");
    result = 0;
}

SKL_BUILTIN(get_string, 2) { result = ask_for_text(args).value_or(""); }

SKL_BUILTIN(get_integer, 2) {
    if (const DialogAnswer answer = ask_for_text(args)) result = std::strtod(answer->c_str(), nullptr);
}

SKL_BUILTIN(get_string_async, 2) {
    result = InputQuery_GetStringAsync(caption(), args.string(0), RValue_ToText(args[1]));
}
SKL_BUILTIN_ALIAS(get_integer_async, get_string_async, 2);
SKL_BUILTIN(get_login_async, 2) {
    result = InputQuery_GetLoginAsync(caption(), args.string(0), args.string(1));
}

SKL_BUILTIN_GROUP(FileDialogs) {
    Code_Function_Register("get_open_filename",
                           ask_for_file<InputQuery_GetOpenFileName, AllowList::Read, false>, 2);
    Code_Function_Register("get_open_filename_ext",
                           ask_for_file<InputQuery_GetOpenFileName, AllowList::Read, true>, 4);
    Code_Function_Register("get_save_filename",
                           ask_for_file<InputQuery_GetSaveFileName, AllowList::Write, false>, 2);
    Code_Function_Register("get_save_filename_ext",
                           ask_for_file<InputQuery_GetSaveFileName, AllowList::Write, true>, 4);
}

SKL_BUILTIN(draw_highscore, 4) {
    const int64_t left = args.int32(0);
    const int64_t top = args.int32(1);
    const int64_t right = args.int32(2);
    const int64_t spacing = (args.int32(3) - top) / kHighScorePlaces;
    for (int place = 1; place <= kHighScorePlaces; ++place) {
        const int64_t y = top + (place - 1) * spacing;
        const std::string score = std::to_string(HighScore_GetValue(place));
        Text_Draw(left, y, HighScore_GetName(place));
        Text_Draw(right - Text_Width(score), y, score);
    }
}

}  // namespace skl
