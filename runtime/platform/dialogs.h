// Messages, questions and text entry. The system's dialogs can be replaced, as a test does. Main thread only.
#pragma once

#include <functional>
#include <optional>
#include <string>

namespace skl {

struct DialogRequest {
    enum class Kind { Message, Error, Question, Text, Password, OpenFile, SaveFile };

    Kind kind = Kind::Message;
    std::string caption;
    std::string text;          // the message or the prompt; a file dialog's filter
    std::string initial = "";  // what the entry field starts with
};

// The entered text, which is empty for OK and Yes; nothing for Cancel and No.
using DialogAnswer = std::optional<std::string>;

class Dialogs {
public:
    using Callback = std::function<void(const DialogAnswer&)>;

    virtual ~Dialogs() = default;

    // Waits for the answer.
    virtual DialogAnswer ask(const DialogRequest& request) = 0;

    // Lets the game go on; `done` runs now or from a later ProcessMessages. One dialog is open at a time.
    virtual void open(const DialogRequest& request, const Callback& done) { done(ask(request)); }

    // Drops the open dialog without an answer.
    virtual void close() {}
};

// Null restores the system's. Without a desktop, those write to standard error and answer with Cancel.
void Dialogs_Set(Dialogs* dialogs);
Dialogs& Dialogs_Get();

// Keeps the system's dialogs off the desktop even when there is one.
void Dialogs_SetHeadless(bool headless);

// Under the window's caption.
void Common_MessageBox(const std::string& text);

bool InputQuery_ShowQuestion(const std::string& caption, const std::string& text);
DialogAnswer InputQuery_GetString(const std::string& caption, const std::string& prompt,
                                  const std::string& initial);

// The filter holds names and patterns, separated by bars. The result is empty after Cancel.
std::string InputQuery_GetOpenFileName(const std::string& filter, const std::string& name,
                                       const std::string& folder = "", const std::string& title = "");
std::string InputQuery_GetSaveFileName(const std::string& filter, const std::string& name,
                                       const std::string& folder = "", const std::string& title = "");

}  // namespace skl
