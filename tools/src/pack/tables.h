// Packs content/tables: every table in every language, checked before anything is written.
#pragma once
#include <filesystem>

#include "bundle.h"

void PackTables(const std::filesystem::path& content, Bundle& bundle);
