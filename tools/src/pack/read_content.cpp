#include "read_content.h"

#include "base/date_time.h"
#include "savedata/range_check.h"
#include "spelling.h"

namespace {

struct Names {
    const char* table;
    std::vector<std::string_view> keys;
};
// The table whose rows a field names by id. Every key that ends in "_id" or "_ids" stands here, so that none escapes.
const Names kNames[] = {
    {"character", {"approved_character_ids", "character_master_id", "tutorial_character_master_id"}},
    {"dungeon", {"drop_item_table_dungeon_master_id", "dungeon_master_id", "enemy_drop_item_dungeon_master_id"}},
    {"enemy",
     {"enemy_id", "enemy_master_id", "enemy_master_ids", "extra_enemy_master_ids_for_devil_wand",
      "guardian_enemy_master_id", "second_form_enemy_master_id"}},
    {"expedition", {"expedition_master_id"}},
    {"fixed_floor", {"fixed_floor_id"}},
    {"floor", {"floor_id"}},
    {"gift", {"daily_gift_master_id", "gift_master_id", "one_time_gift_master_ids"}},
    {"help",
     {"dungeon_cleared_help_id", "dungeon_entered_help_id", "entered_help_id", "help_id", "new_addition_help_id"}},
    {"item",
     {"bread_master_id", "enemy_arrow_item_id", "headgear_item_ids", "item_id", "item_master_id", "item_master_ids",
      "rotten_food_item_master_id"}},
    {"product", {"product_master_id"}},
    {"tips", {"tips_master_id"}},
    {"trap", {"trap_id"}},
    // Pictures, and what the rules follow: lotteries, scenes and the looks of actors.
    {nullptr,
     {"image_id", "map_chip_id", "narration_id", "setting_id", "floor_enemy_setting_id", "floor_item_setting_id",
      "floor_popup_enemy_setting_id", "floor_trap_setting_id", "boss_death_drama_id", "boss_encounter_drama_id",
      "drama_master_id", "actor_id", "facial_id", "portrait_id"}},
};

// Fields whose names end like this become somebody's points, an item's value or a status, and so factors in a save.
constexpr std::string_view kFactors[] = {"atk",         "gold_base_value", "hp",     "limit", "power",
                                         "usage_count", "value1",          "value2", "values"};

// "{0:N0} of {1}" uses 0 and 1.
std::set<char> Placeholders(const std::string& text) {
    std::set<char> all;
    for (size_t i = 0; i + 1 < text.size(); i++)
        if (text[i] == '{' && text[i + 1] >= '0' && text[i + 1] <= '9') all.insert(text[i + 1]);
    return all;
}

}  // namespace

void ContentReader::Refuse(const Place& place, std::string what, const Json& value) {
    if (!value.is_null()) what += ": " + value.dump();
    _faults.Add(place.ToString(), what);
}

int32_t ContentReader::ReadInteger(const Json& json, const Place& place) {
    const bool fits = json.is_number_integer() && json.get<int64_t>() == json.get<int32_t>();
    if (!fits) Refuse(place, "is no whole number", json);
    return fits ? json.get<int32_t>() : 0;
}

void ContentReader::Read(const Json& json, std::string& text, const Place& place) {
    if (!_isTranslated) return json.is_string() ? void(text = json) : Refuse(place, "is no text for authors", json);
    for (const char* language : kLanguages) {
        const auto found = json.is_object() ? json.find(language) : json.end();
        if (found == json.end() || !found->is_string() || found->get<std::string>().empty())
            return Refuse(place, "has no text in " + std::string(language), nullptr);
        if (Placeholders(*found) != Placeholders(json[kLanguages[0]]))
            Refuse(place, "has other placeholders in " + std::string(language), *found);
    }
    if (json.size() > kLanguages.size()) Refuse(place, "has a language too many", json);
    if (const auto other = FindOtherSpelling(json["ja"]); !other.empty()) Refuse(place, other, nullptr);
    text = json[_language];
}

void ContentReader::Read(const Json& json, pelmora::DateTime& date, const Place& place) {
    const auto read = json.is_string() ? pelmora::DateTimeParse(json.get<std::string>()) : std::nullopt;
    read ? void(date = *read) : Refuse(place, "is no date", json);
}

void ContentReader::CheckNumbers(const Json& json, const Place& place) {
    const auto check = [&](const Json& value) {
        if (!value.is_number_integer()) return;
        const auto isNamed = [&](std::string_view end) { return place.name.ends_with(end); };
        const auto most = std::ranges::any_of(kFactors, isNamed) ? pelmora::kMostFactor : pelmora::kMostCount;
        if (std::abs(value.get<int64_t>()) > most) Refuse(place, TooLargeForASave(most), value);
        if (place.name.ends_with("probability") && value < 0) Refuse(place, "is below 0", value);
        if (!place.name.ends_with("_id") && !place.name.ends_with("_ids")) return;
        for (const auto& [table, keys] : kNames) {
            if (std::find(keys.begin(), keys.end(), place.name) == keys.end()) continue;
            if (table && !_ids.at(table).contains(value)) Refuse(place, "there is no " + std::string(table), value);
            return;
        }
        throw std::logic_error(place.ToString() + " names something, but the packer doesn't know what");
    };
    if (!json.is_array()) return check(json);
    for (const Json& value : json) check(value);
}
