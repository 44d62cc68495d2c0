// Reads what designers write into the game's records, for one language, and looks at every field on the way: whether it
// exists, whether its value can be, whether its texts are complete and whether what it names by id is there.
#pragma once
#include <array>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "base/enum_members.h"
#include "base/flags.h"
#include "faults.h"
#include "masterdata/ability_type.h"
#include "masterdata/master_tables.h"
#include "masterdata/option_menu.h"
#include "masterdata/skill_type.h"
#include "masterdata/strategy_type.h"

using Json = nlohmann::json;

// A row's number under a key; 0 while nobody has checked that there is one.
inline int NumberOf(const Json& row, const char* key) {
    const auto found = row.find(key);
    return found != row.end() && found->is_number_integer() ? found->get<int>() : 0;
}

constexpr std::array<const char*, 3> kLanguages{"ja", "en", "zht"};

inline std::string TooLargeForASave(int most) {
    return "must be " + std::to_string(most) + " at most, or no save can hold it";
}

// Where a value stands. Names are only put together when there is something to say.
struct Place {
    const Place* outer = nullptr;
    std::string_view name;  // of a field
    int index = -1;         // in a list
    std::string ToString() const {
        if (!outer) return std::string(name);
        if (index >= 0) return outer->ToString() + "[" + std::to_string(index) + "]";
        return outer->ToString() + (outer->outer ? "." : ", ") + std::string(name);
    }
};

class ContentReader {
public:
    using Ids = std::map<std::string_view, std::set<int64_t>>;  // of every table
    ContentReader(const char* language, const Ids& ids, Faults& faults)
        : _language(language), _ids(ids), _faults(faults) {}

    template <class T>
    void Read(const Json& json, T& value, const Place& place) {
        if constexpr (pelmora::Record<T>) {
            ReadRecord(json, value, place);
        } else if constexpr (std::is_same_v<T, bool>) {
            json.is_boolean() ? void(value = json.get<bool>()) : Refuse(place, "is neither true nor false", json);
        } else if constexpr (std::is_enum_v<T>) {
            constexpr bool isLarge = std::is_same_v<T, pelmora::SkillType> || std::is_same_v<T, pelmora::AbilityType>;
            value = T(ReadInteger(json, place));
            if constexpr (!pelmora::Flags<T>)
                if (!IsMember<T, isLarge ? 6500 : 64>(int64_t(value))) Refuse(place, "has no such value", json);
        } else if constexpr (std::is_integral_v<T>) {
            value = ReadInteger(json, place);
        } else if constexpr (std::is_floating_point_v<T>) {
            json.is_number() ? void(value = json.get<T>()) : Refuse(place, "is no number", json);
        }
    }
    void Read(const Json& json, std::string& text, const Place& place);
    void Read(const Json& json, pelmora::DateTime& date, const Place& place);
    template <class T>
    void Read(const Json& json, std::optional<T>& value, const Place& place) {
        Read(json, value.emplace(), place);
    }
    template <class T>
    void Read(const Json& json, std::vector<T>& list, const Place& place) {
        if (!json.is_array()) return Refuse(place, "is no list", json);
        for (const Json& element : json) {
            const Place at{&place, {}, int(list.size())};
            Read(element, list.emplace_back(), at);
        }
    }
    template <class Base>
    void Read(const Json& json, std::shared_ptr<Base>& value, const Place& place) {
        const Place at{&place, "discriminator"};
        if (!json.is_object() || !json.contains(at.name)) return Refuse(at, "is missing", nullptr);
        const Json& discriminator = json[std::string(at.name)];
        const bool known = Base::VisitType(ReadInteger(discriminator, at), [&]<class Member>(Member*) {
            const auto member = std::make_shared<Member>();
            value = member;
            ReadRecord(json, *member, place);
        });
        if (!known) Refuse(at, "has no such value", discriminator);
    }

private:
    template <class T>
    void ReadRecord(const Json& json, T& record, const Place& place) {
        if (!json.is_object()) return Refuse(place, "is no record", json);
        std::set<std::string_view> known{pelmora::FamilyMember<T> ? "discriminator" : ""};
        pelmora::ForEachField(record, [&]<class Field>(size_t i, Field& field) {
            const auto key = pelmora::FieldKey<T>(i);
            known.insert(key);
            const auto found = json.find(key);
            const Place at{&place, key};
            _isTranslated = IsTranslated<T>(key);
            if (found != json.end()) {
                Read(*found, field, at);
                if (IsOneOf<Field, int32_t, std::optional<int32_t>, std::vector<int32_t>,
                            std::optional<std::vector<int32_t>>>)
                    CheckNumbers(*found, at);
            } else if (pelmora::kRequiredFields<T> >> i & 1 || (_isTranslated && IsAlwaysShown<T>(key)) ||
                       (IsOneOf<Field, int32_t> && IsIdentity(key))) {
                Refuse(at, "is missing", nullptr);
            }
        });
        for (const auto& [key, value] : json.items())
            if (!known.contains(key)) Refuse({&place, key}, "is no field of this record", nullptr);
    }

    // What players read stands in three languages, what only authors read in one.
    template <class T>
    static bool IsTranslated(std::string_view key) {
        using namespace pelmora;
        constexpr bool isForAuthors =
            IsOneOf<T, DramaMaster, Drama, DramaActionPlayMusic, DramaActionPlaySoundEffect, DramaActionStopSoundEffect,
                    FacialType, FixedFloorMaster, HelpMaster, LanguageMaster, Portrait>;
        static const std::set<std::string_view> kKeys{"aliases", "description", "display_term",  "dungeon_name",
                                                      "label",   "message",     "name",          "skill_invoke_message",
                                                      "text",    "title",       "unlock_message"};
        return !isForAuthors && kKeys.contains(key);
    }
    template <class T>
    static bool IsAlwaysShown(std::string_view key) {
        return !IsOneOf<T, pelmora::ProductMaster, pelmora::DramaTalk> &&
               (key == "description" || key == "display_term" || key == "dungeon_name" || key == "name" ||
                key == "title");
    }
    // An id must be there even when it is 0; only a picture's may be left out.
    static bool IsIdentity(std::string_view key) {
        return key == "id" || (key.ends_with("_id") && key != "image_id" && key != "map_chip_id");
    }
    template <class T, class... Types>
    static constexpr bool IsOneOf = (std::is_same_v<T, Types> || ...);

    int32_t ReadInteger(const Json& json, const Place& place);
    void CheckNumbers(const Json& json, const Place& place);  // ids, chances and what is saved
    void Refuse(const Place& place, std::string what, const Json& value);

    const char* _language;
    const Ids& _ids;
    Faults& _faults;
    bool _isTranslated = false;
};
