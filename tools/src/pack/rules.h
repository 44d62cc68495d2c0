// The rules of content/bible.md, as far as the tables can break them.
#pragma once
#include <filesystem>

#include "floor_plans.h"

using Scenes = std::set<std::pair<int, int>>;  // category and id of every scene, written out or not

void CheckRules(const pelmora::MasterTables& tables, const FloorPlans& plans, const Scenes& scenes, Faults& faults);

// Names and lengths, with the widest names that each place can come to show.
void CheckTexts(const pelmora::MasterTables& tables, std::string_view language, Faults& faults);

// Whether art/cast.md, by which everybody is drawn, still knows every enemy and trap under its English name.
void CheckCast(const pelmora::MasterTables& tables, const std::string& cast, Faults& faults);

// Whether everybody and everything is drawn: enemies by art/actors/cast.json, items and errands by files of their own.
void CheckPictures(const pelmora::MasterTables& tables, const std::filesystem::path& art, Faults& faults);
