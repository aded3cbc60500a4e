#include "runtime/storage/async_dialogs.h"

#include <cstdlib>
#include <list>

#include "runtime/platform/dialogs.h"
#include "runtime/storage/async.h"

namespace skl {
namespace {

using Ask = DialogRequest::Kind;

std::list<const HTTP_REQ_CONTEXT*> g_waiting;

// Asks its questions in turn, until one is cancelled.
class DIALOG_REQ_CONTEXT final : public HTTP_REQ_CONTEXT {
public:
    explicit DIALOG_REQ_CONTEXT(std::vector<DialogRequest> questions) : questions_(std::move(questions)) {
        g_waiting.push_back(this);
    }

    ~DIALOG_REQ_CONTEXT() override {
        g_waiting.remove(this);
        if (IsOpen()) Dialogs_Get().close();
    }

    bool Poll() override {
        if (g_waiting.front() == this && !IsOpen() && !IsAnswered()) {
            Dialogs_Get().open(questions_[asked_++],
                               [this](const DialogAnswer& answer) { answers_.push_back(answer); });
        }
        return IsAnswered();
    }

    AsyncResult Process() override {
        const bool accepted = answers_.back().has_value();
        const auto text = [&](size_t question) { return accepted ? *answers_[question] : ""; };
        const int map = DS_Map_CreateWithPairs({{"id", id}, {"status", accepted}});
        if (questions_.back().kind == Ask::Password) {
            DS_Map_Add(map, "username", text(0));
            DS_Map_Add(map, "password", text(1));
        } else if (questions_.back().kind == Ask::Text) {
            DS_Map_Add(map, "result", text(0));
            DS_Map_Add(map, "value", std::strtod(text(0).c_str(), nullptr));
        }
        return {kAsyncDialog, map};
    }

private:
    bool IsOpen() const { return asked_ > answers_.size(); }
    bool IsAnswered() const {
        return !answers_.empty() && (answers_.size() == questions_.size() || !answers_.back());
    }

    const std::vector<DialogRequest> questions_;
    std::vector<DialogAnswer> answers_;
    size_t asked_ = 0;
};

int queue(std::vector<DialogRequest> questions) {
    return Async_AddRequest(std::make_unique<DIALOG_REQ_CONTEXT>(std::move(questions)), true);
}

}  // namespace

int InputQuery_ShowMessageAsync(const std::string& caption, const std::string& text) {
    return queue({{Ask::Message, caption, text}});
}

int InputQuery_ShowQuestionAsync(const std::string& caption, const std::string& text) {
    return queue({{Ask::Question, caption, text}});
}

int InputQuery_GetStringAsync(const std::string& caption, const std::string& prompt,
                              const std::string& initial) {
    return queue({{Ask::Text, caption, prompt, initial}});
}

int InputQuery_GetLoginAsync(const std::string& caption, const std::string& user,
                             const std::string& password) {
    return queue({{Ask::Text, caption, "User name", user}, {Ask::Password, caption, "Password", password}});
}

}  // namespace skl
