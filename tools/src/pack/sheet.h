// A contact sheet of what was packed, drawn by the game's own player, so that a look finds what falls out of style.
#pragma once
#include <string>
#include <vector>

void DrawSheet(const std::string& assets, const std::string& file, const std::vector<std::string>& names);
