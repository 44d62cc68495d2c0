// What people say (content/dramas) becomes the sections that the game plays.
#pragma once
#include <filesystem>

#include "read_content.h"

std::string KindOfScene(int category);  // "boss", as their files begin

// Gives every listed scene that is written out its "librettos". A section's memo says where it stands, for later
// checks.
void ReadScripts(const std::filesystem::path& content, std::map<std::string_view, Json>& tables,
                 const ContentReader::Ids& ids, Faults& faults);
