// Whether texts fit where they are shown. A term's memo names its place and what fills {0}, {1} and so on:
// "log: enemy number; a note for translators". Each is tried with the widest that can stand there.
#include "base/format.h"
#include "engine/text.h"
#include "masterdata/skill_type.h"
#include "masterdata/strategy_type.h"
#include "read_file.h"
#include "rules.h"

using namespace pelmora;

namespace {

struct Room {
    float width, size;
    int lines;
};
// A place that isn't listed takes any length.
const std::map<std::string_view, Room> kPlaces{
    {"ability", {600, 28, 1}}, {"button", {224, 28, 1}},  {"choice", {624, 29, 1}}, {"home", {180, 30, 1}},
    {"key", {160, 28, 1}},     {"label", {240, 24, 1}},   {"legend", {100, 22, 1}}, {"line", {600, 28, 2}},
    {"log", {640, 30, 2}},     {"message", {600, 28, 6}}, {"row", {480, 28, 1}},    {"speech", {624, 29, 3}},
    {"tab", {200, 28, 1}},     {"talk", {600, 28, 3}},    {"title", {460, 34, 1}}};

std::string Replace(std::string text, std::string_view what, std::string_view with) {
    for (size_t at = 0; (at = text.find(what, at)) != text.npos; at += with.size()) text.replace(at, what.size(), with);
    return text;
}

class Texts {
public:
    Texts(const MasterTables& tables, std::string_view language, Faults& faults)
        : _tables(tables),
          _isEnglish(language == "en"),
          _isChinese(language == "zht"),
          _language(language),
          _faults(faults) {}
    void CheckNames();
    void CheckLengths();

private:
    float Width(const std::string& text) { return Lay(text, {0, 100, 1}).size.x; }
    engine::TextLayout Lay(const std::string& text, const Room& room) {
        engine::TextStyle style;
        style.size = room.size;
        style.face = _isChinese ? engine::FontFace::TraditionalChinese : engine::FontFace::Japanese;
        return _fonts.Lay(text, style, room.width);
    }
    void Fit(const std::string& text, std::string_view place, const std::string& where) {
        const auto room = kPlaces.find(place);
        if (room != kPlaces.end() && Lay(text, room->second).lines > room->second.lines)
            _faults.Add(where, "too long for a " + std::string(place) + " in " + _language + ": " + text);
    }
    std::string Term(std::string_view key) const;
    void FindWidest();
    void CheckSection(const DramaSection& section);
    void Offer(const std::string& kind, const std::string& text) {
        auto& widest = _widest[kind];
        if (const float width = Width(text); width > widest.first) widest = {width, text};
    }

    const MasterTables& _tables;
    bool _isEnglish, _isChinese;
    std::string _language;
    Faults& _faults;
    engine::Fonts _fonts;
    std::map<std::string, std::pair<float, std::string>> _widest;  // what can fill a placeholder, by kind
};

void Texts::CheckNames() {
    const auto check = [&](const char* table, const auto& rows, float limit) {
        std::set<std::string> seen;
        for (const auto& row : rows) {
            const auto where = std::string(table) + " " + std::to_string(row.Id) + ", ";
            if (!seen.insert(row.Name).second) _faults.Add(where + "name", "there are two of " + row.Name);
            if (Width(row.Name) > limit * 100)
                _faults.Add(where + "name", "too long in " + _language + ": " + row.Name);
            if (Lay(row.Description, {600, 28, 1}).lines > 2)
                _faults.Add(where + "description", "too long in " + _language + ": " + row.Description);
        }
    };
    const float limit = _isEnglish ? 13 : _isChinese ? 9 : 11;  // in widths of a full sign
    check("enemy", _tables.Enemy, limit);
    check("item", _tables.Item, limit);
    check("trap", _tables.Trap, limit);
}

std::string Texts::Term(std::string_view key) const {
    for (const auto& row : _tables.TermDefinition)
        if (row.Key == key) return row.DisplayTerm;
    return {};
}

void Texts::FindWidest() {
    for (const auto& [kind, text] : {std::pair("number", "99"),
                                     {"sum", "999,999"},
                                     {"date", "12/31 23:59"},
                                     {"time", "99:59:59"},
                                     {"text", "123456789012"}})
        Offer(kind, text);
    Offer("player", _tables.Character.front().Name);
    Offer("who", _tables.Character.front().Name);
    for (const EnemyMaster& enemy : _tables.Enemy) {
        Offer("enemy", enemy.Name);
        Offer("who", enemy.Name);
        if (enemy.SkillId() == SkillType::Mimic) Offer("mimic", enemy.Name);
        if (enemy.StrategyId == StrategyType::BreadPursuer) Offer("hound", enemy.Name);
    }
    for (const TrapMaster& trap : _tables.Trap) Offer("trap", trap.Name);
    for (const DungeonMaster& dungeon : _tables.Dungeon) Offer("dungeon", dungeon.DungeonName);
    for (const ExpeditionMaster& errand : _tables.Expedition) Offer("dungeon", errand.Name);
    for (const ItemMaster& item : _tables.Item) {
        using enum ItemCategoryType;
        const bool isGear = item.Type == Weapon || item.Type == Shield;
        const auto name = item.GetDisplayName(isGear ? 12 : item.Type == Arrow ? 99 : 20);
        if (isGear) Offer("gear", name);
        if (item.Type == Food) Offer("food", name);
        if (item.Type == Wand) Offer("wand", name);
        if (item.Type == Crystal) Offer("crystal", name);
        if (item.Type <= Accessory && item.Type != Gold) Offer("item", name);
    }
    for (const auto& row : _tables.TermDefinition) {
        if (row.Key.starts_with("DungeonPage.AliasOf"))
            for (const auto& alias : _tables.Alias.front().Aliases)
                for (const char* kind : {"alias", "item"}) Offer(kind, Replace(row.DisplayTerm, "{0}", alias));
        if (row.Key.find(".StatusType.") != row.Key.npos) Offer("status", row.DisplayTerm);
        if (row.Key.starts_with("Ability.")) Offer("ability", row.DisplayTerm + "(50%)");
    }
    Offer("onoff", Term("Common.On"));
    Offer("onoff", Term("Common.Off"));
    Offer("cause", Term("SkillCrystal.RedrawBonusAbility.GreatSuccess"));
}

void Texts::CheckSection(const DramaSection& section) {
    if (section.TalkActor)
        for (const auto& message : section.TalkActor->Messages) Fit(message.Message, "speech", section.Memo);
    for (const auto& action : section.Actions)
        if (const auto* branch = dynamic_cast<const DramaActionBranchSection*>(action.get()))
            for (const auto& item : branch->Items) Fit(item.Description, "choice", section.Memo);
}

void Texts::CheckLengths() {
    FindWidest();
    for (const auto& row : _tables.TermDefinition) {
        const auto where = "term_definition " + row.Key + ", ";
        const auto memo = std::string_view(row.Memo).substr(0, row.Memo.find(';'));
        const auto colon = std::min(memo.find(": "), memo.size());
        std::string text = row.DisplayTerm;
        if (memo.starts_with("log")) text = Replace(text, "$hero", _widest["player"].second);
        if (text.find('$') != text.npos) _faults.Add(where + "display_term", "only the log replaces $hero");
        std::istringstream kinds{std::string(memo.substr(std::min(colon + 2, memo.size())))};
        std::string kind;
        for (char digit = '0'; kinds >> kind; digit++) {
            if (!_widest.contains(kind)) _faults.Add(where + "memo", "nobody knows what " + kind + " is");
            for (size_t at; (at = text.find(std::string("{") + digit)) != text.npos;)
                text.replace(at, text.find('}', at) + 1 - at, _widest[kind].second);
        }
        if (text.find('{') != text.npos) _faults.Add(where + "memo", "does not say what fills every placeholder");
        Fit(text, memo.substr(0, colon), where + "display_term");
    }
    for (const TipsMaster& tips : _tables.Tips) {
        Fit(tips.Title, "title", "tips " + std::to_string(tips.Id) + ", title");
        std::string text = tips.Description;  // names buttons, the longest as those on the screen
        for (const auto& [place, button] : {std::pair("{0}", "Attack"),
                                            {"{1}", "Basket"},
                                            {"{2}", "Turn"},
                                            {"{3}", "Shoot"},
                                            {"{4}", "Map"},
                                            {"{5}", "Wait"},
                                            {"{6}", "AutoSprint"},
                                            {"{7}", "Sprint"}})
            text = Replace(text, place, Term(Format("DungeonTipsDialog.{0}Button", button)));
        const auto where = "tips " + std::to_string(tips.Id) + ", description";
        if (text.find('{') != text.npos) _faults.Add(where, "only {0} to {7} name buttons");
        Fit(text, "talk", where);
    }
    for (const DramaMaster& scenes : _tables.Drama)
        for (const Drama& scene : scenes.Dramas)
            for (const DramaLibretto& libretto : scene.Librettos)
                for (const DramaSection& section : libretto.Sections) CheckSection(section);
    for (const GiftMaster& gift : _tables.Gift)
        Fit(gift.GiftGuideInfo.Message, "talk", "gift " + std::to_string(gift.Id) + ", gift_guide_info.message");
}

}  // namespace

void CheckTexts(const MasterTables& tables, std::string_view language, Faults& faults) {
    Texts texts(tables, language, faults);
    texts.CheckNames();
    texts.CheckLengths();
}

void CheckPictures(const MasterTables& tables, const std::filesystem::path& art, Faults& faults) {
    const Json figures = Json::parse(ReadFile(art / "actors/cast.json"));
    for (const EnemyMaster& enemy : tables.Enemy)
        if (const auto number = std::to_string(enemy.ImageId); !figures.at("enemy").contains(number))
            faults.Add("enemy " + std::to_string(enemy.Id) + ", image_id", "art/actors/cast.json has no " + number);
    const auto check = [&](const char* table, int id, const std::string& file) {
        if (!exists(art / file)) faults.Add(table + std::to_string(id) + ", image_id", "there is no art/" + file);
    };
    for (const ItemMaster& item : tables.Item) {
        using enum ItemCategoryType;
        const auto file = GetPictureName(item.Type, item.ImageId) + ".svg";
        check("item ", item.Id, "items/" + file);
        if (item.Type == Weapon || item.Type == Shield || item.Type == Arrow || item.Type == Headgear)
            check("item ", item.Id, "equipment/" + file);
    }
    for (const ExpeditionMaster& errand : tables.Expedition)
        check("expedition ", errand.Id, Format("expeditions/{0:D5}.svg", errand.ImageId));
}

void CheckCast(const MasterTables& tables, const std::string& cast, Faults& faults) {
    std::set<int32_t> drawn;  // a form of somebody may share the picture
    for (const EnemyMaster& enemy : tables.Enemy) {
        const auto number = std::to_string(enemy.ImageId);
        if (drawn.insert(enemy.ImageId).second && cast.find("\n| " + number + " | " + enemy.Name + " |") == cast.npos &&
            cast.find("\n| **" + number + "** | " + enemy.Name + " |") == cast.npos)
            faults.Add("enemy " + std::to_string(enemy.Id) + ", image_id",
                       "art/cast.md has no " + number + ", " + enemy.Name);
    }
    const auto signs = cast.substr(std::min(cast.find("objects/trap_"), cast.size()));
    for (const TrapMaster& trap : tables.Trap)
        if (signs.substr(0, signs.find('\n')).find(trap.ImageName) == signs.npos)
            faults.Add("trap " + std::to_string(trap.Id) + ", image_name", "art/cast.md has no " + trap.ImageName);
}
