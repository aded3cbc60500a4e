// The table of the ten best scores, kept in the save area.
#pragma once

#include <string>
#include <string_view>

namespace skl {

inline constexpr int kHighScorePlaces = 10;

// Fills the table with "<nobody>" and 0. A script's clear counts as a change; the one at start-up does not.
void HighScore_Clear(bool counts_as_change = false);

// A score equal to a listed one goes below it.
void HighScore_Add(std::string_view name, int score);

// Places count from 1; any other gives the empty text and 0.
std::string HighScore_GetName(int place);
int HighScore_GetValue(int place);

void HighScore_Load();
// Only when the table has changed.
void HighScore_Save();

}  // namespace skl
