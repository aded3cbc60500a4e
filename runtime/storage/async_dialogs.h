// Dialogs that stay open while the game runs, one at a time and in the order of asking. Each function gives
// the "id" of the Dialog event that brings the answer; its "status" is 1 for OK and Yes.
#pragma once

#include <string>

namespace skl {

int InputQuery_ShowMessageAsync(const std::string& caption, const std::string& text);
int InputQuery_ShowQuestionAsync(const std::string& caption, const std::string& text);

// The text arrives as "result", and as a number in "value".
int InputQuery_GetStringAsync(const std::string& caption, const std::string& prompt,
                              const std::string& initial);

// They arrive as "username" and "password".
int InputQuery_GetLoginAsync(const std::string& caption, const std::string& user,
                             const std::string& password);

}  // namespace skl
