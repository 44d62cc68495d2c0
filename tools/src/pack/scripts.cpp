#include "scripts.h"

#include "masterdata/drama.h"
#include "read_file.h"
#include "spelling.h"

using namespace pelmora;

namespace {

const std::map<int, std::string> kKinds{{1, "item-guide"}, {2, "expedition"}, {6, "opening"},  {7, "safeguard"},
                                        {9, "ending"},     {10, "help"},      {11, "trophy"},  {12, "hint"},
                                        {13, "gift"},      {14, "boss"},      {15, "rancher"}, {100, "debug"}};
// There a scene that isn't written yet is left out.
bool IsPlayedInDungeons(int kind) {
    return kind == int(DramaCategory::Opening) || kind == int(DramaCategory::Ending) ||
           kind == int(DramaCategory::Boss);
}
constexpr double kChangeOfPeople = 0.15;  // seconds, before somebody else takes a place

struct Person {
    Json name;
    int actor = 0;                         // 0: has no picture
    std::map<std::string, int> portraits;  // by their names
};
struct Cast {
    std::map<std::string, Person> people;              // by their English names
    std::vector<std::pair<int, std::string>> players;  // characters, and their names there
};

// Who stands in each place, by PortraitAlignment.
struct Figure {
    int actor = 0, face = 0, portrait = 1;  // actor below 0: whoever came in on the way here
    bool operator==(const Figure&) const = default;
};
using Stage = std::array<Figure, 3>;
constexpr Stage kAnybody{Figure{-1, 0}, Figure{-1, 0}, Figure{-1, 0}};

// The line on which each speech begins.
std::vector<int> FindLines(const std::string& text) {
    std::vector<int> lines;
    int line = 1, depth = 0;
    bool isQuoted = false;
    for (size_t i = 0; i < text.size(); i++) {
        const char c = text[i];
        line += c == '\n';
        if (isQuoted && c == '\\') i++;
        if (c == '"') isQuoted = !isQuoted;
        if (isQuoted) continue;
        if (c == '{' && depth == 1) lines.push_back(line);
        depth += c == '{' || c == '[' ? 1 : c == '}' || c == ']' ? -1 : 0;
    }
    return lines;
}

// One way to play a script: with somebody in the hero's place.
class ScriptReader {
public:
    ScriptReader(const std::string& file, const std::vector<int>& lines, const Json& script, const Cast& cast,
                 std::string hero, const ContentReader::Ids& ids, Faults& faults)
        : _file(file),
          _lines(lines),
          _script(script),
          _cast(cast),
          _hero(std::move(hero)),
          _ids(ids),
          _faults(faults) {}

    Json Read() {
        FindJumps();
        for (_at = 0; _at < _script.size(); _at++) {
            _line = _script[_at];
            if (!_line.is_object())
                Refuse("is no line: " + _line.dump());
            else if (!IsLeftOut())
                ReadLine();
            if (!_line.empty() && _line.is_object()) Refuse(_line.begin().key() + " means nothing here");
        }
        End();
        return std::move(_sections);
    }
    bool IsForEverybody() const { return !_namesHero; }

private:
    std::string Place() const {
        return _file + ":" + std::to_string(_lines.empty() ? 1 : _lines[std::min(_at, _lines.size() - 1)]);
    }
    void Refuse(const std::string& what) { _faults.Add(Place(), what); }

    // Takes a word of the line; what is left over in the end has no meaning.
    std::optional<Json> Take(const char* key) {
        const auto found = _line.find(key);
        if (found == _line.end()) return std::nullopt;
        Json value = *found;
        _line.erase(found);
        return value;
    }
    std::string TakeWord(const char* key, const std::string& otherwise = {}) {
        const auto value = Take(key);
        if (value && !value->is_string()) Refuse(std::string(key) + " is no word: " + value->dump());
        return value && value->is_string() ? value->get<std::string>() : otherwise;
    }
    int Choose(const char* key, const std::string& word, const std::vector<std::string_view>& words) {
        const auto found = std::find(words.begin(), words.end(), word);
        if (found == words.end()) Refuse(std::string(key) + " has no such value: " + word);
        return found == words.end() ? 0 : int(found - words.begin());
    }
    Json TakeTexts(Json& from) {
        Json texts;
        for (const char* language : kLanguages)
            if (const auto found = from.find(language); found != from.end()) {
                texts[language] = *found;
                from.erase(found);
            }
        const auto japanese = texts.find("ja");
        if (japanese != texts.end() && japanese->is_string())
            if (const auto other = FindOtherSpelling(*japanese); !other.empty()) Refuse(other);
        return texts;
    }

    // ── where a scene goes

    void FindJumps() {
        std::map<std::string, size_t> sections;
        for (size_t i = 0; i < _script.size(); i++)
            if (_script[i].is_object() && _script[i].contains("section")) sections[_script[i]["section"].dump()] = i;
        const auto jump = [&](size_t from, const Json& to) {
            const auto found = sections.find(to.dump());
            if (found == sections.end())
                _at = from, Refuse("there is no section " + (to.is_string() ? to.get<std::string>() : to.dump()));
            else if (found->second < from)
                _stages[to.dump()] = kAnybody;
        };
        for (size_t i = 0; i < _script.size(); i++) {
            if (!_script[i].is_object()) continue;
            if (_script[i].contains("goto")) jump(i, _script[i]["goto"]);
            if (_script[i].contains("choice"))
                for (const Json& choice : _script[i]["choice"]) jump(i, choice.value("to", Json()));
        }
    }
    void GoTo(const Json& section) {
        const auto [stage, isFirst] = _stages.try_emplace(section.dump(), _stage);
        if (!isFirst && stage->second != _stage) stage->second = kAnybody;
    }
    void End() {
        if (_isOpen) Add(Json::array({Action(20)}));
        _isOpen = false;
    }

    bool IsLeftOut() {
        const auto players = Take("for");
        if (!players) return false;
        _namesHero = true;
        bool isMeant = false;
        for (const Json& player : *players) {
            const auto name = player.is_string() ? player.get<std::string>() : player.dump();
            if (std::none_of(_cast.players.begin(), _cast.players.end(), [&](auto& one) { return one.second == name; }))
                Refuse("nobody plays " + name);
            isMeant |= name == _hero;
        }
        if (!isMeant) _line.clear();
        return !isMeant;
    }

    void ReadLine() {
        if (auto section = Take("section")) {
            End();
            _label = section->is_string() ? section->get<std::string>() : "";
            if (const auto stage = _stages.find(section->dump()); stage != _stages.end()) _stage = stage->second;
            return;
        }
        _isOpen = true;
        if (const auto section = Take("goto")) {
            GoTo(*section);
            Add(Json::array({Action(21, {{"section_identifier", *section}})}));
            _isOpen = false;
        } else if (const auto choices = Take("choice")) {
            Json items = Json::array();
            for (Json choice : *choices) {
                GoTo(choice["to"]);
                items.push_back({{"section_identifier", choice["to"]}, {"description", TakeTexts(choice)}});
            }
            Add(Json::array({Action(22, {{"items", items}})}));
            _isOpen = false;
        } else {
            Play();
        }
    }

    // ── what happens on a line

    static Json Action(int kind, Json values = Json::object()) {
        values["discriminator"] = kind;
        return values;
    }

    void Play() {
        Json actions, talk;
        const auto seconds = Take("seconds");
        const auto act = [&](int kind, Json values = Json::object()) {
            if (seconds) values["duration"] = *seconds;
            actions.push_back(Action(kind, std::move(values)));
        };
        const auto person = [&](const std::string& name) -> const Person& {
            static const Person kNobody;
            if (name == "hero") _namesHero = true;
            const auto found = _cast.people.find(name == "hero" ? _hero : name);
            if (found == _cast.people.end()) Refuse("there is nobody called " + name);
            return found == _cast.people.end() ? kNobody : found->second;
        };

        const auto who = TakeWord("who"), enter = TakeWord("enter"), leave = TakeWord("leave");
        const auto how = TakeWord("how");
        const auto animation =
            how.empty() ? std::nullopt : std::optional(Choose("how", how, {"none", "fade", "slide"}));
        if (!leave.empty())
            for (int slot = 0; slot < 3; slot++)
                if (const int actor = person(leave).actor; actor && _stage[size_t(slot)].actor == actor) {
                    act(2, {{"alignment", slot}});
                    if (animation) actions.back()["animation"] = *animation;
                    _stage[size_t(slot)] = {};
                }
        if (const auto name = who.empty() ? enter : who; !name.empty()) {
            const Person& speaker = person(name);
            if (speaker.actor) {
                const int slot = Show(speaker, animation, actions);
                if (!who.empty()) talk["alignment"] = slot;
            }
            if (!who.empty()) talk["name"] = speaker.name;
        }

        ReadPicture(act);
        ReadSounds(act);

        if (Json text = TakeTexts(_line); !text.is_null()) {
            Json message{{"message", text}};
            if (const auto size = TakeWord("size"); !size.empty())
                message["font_size"] = Choose("size", size, {"small", "normal", "large", "extra-large"});
            talk["messages"].push_back(message);
        } else if (!who.empty()) {
            Refuse(who + " says nothing");
        }
        Add(std::move(actions), std::move(talk));
    }

    // Gives the place where somebody now stands.
    int Show(const Person& person, std::optional<int> animation, Json& actions) {
        const auto here = std::find_if(_stage.begin(), _stage.end(), [&](Figure f) { return f.actor == person.actor; });
        const auto at = TakeWord("at");
        const bool isPlayer = std::any_of(_cast.players.begin(), _cast.players.end(), [&](const auto& player) {
            return _cast.people.at(player.second).actor == person.actor;
        });
        const int slot = !at.empty()            ? Choose("at", at, {"right", "left", "center"})
                         : here != _stage.end() ? int(here - _stage.begin())
                                                : int(isPlayer);
        const auto face = TakeWord("face");
        Figure figure{person.actor, face.empty() ? 0
                                                 : 1 + Choose("face", face,
                                                              {"normal", "smile", "anger", "gag", "cry", "surprise",
                                                               "pain", "puzzle", "happiness"})};
        if (here != _stage.end()) figure.portrait = here->portrait;
        if (const auto portrait = TakeWord("portrait"); !portrait.empty()) {
            const auto found = person.portraits.find(portrait);
            if (found == person.portraits.end())
                Refuse(person.name["en"].get<std::string>() + " has no portrait " + portrait);
            else
                figure.portrait = found->second;
        }
        if (here != _stage.end() && here != _stage.begin() + slot) {
            actions.push_back(Action(2, {{"alignment", int(here - _stage.begin())}}));
            *here = {};
        }
        Figure& place = _stage[size_t(slot)];
        const Json look{
            {"alignment", slot},
            {"actor", {{"actor_id", figure.actor}, {"portrait_id", figure.portrait}, {"facial_id", figure.face}}}};
        if (place.actor != figure.actor) {
            if (place.actor > 0) Add(Json::array({Action(2, {{"alignment", slot}, {"duration", kChangeOfPeople}})}));
            actions.push_back(Action(1, look));
            if (animation) actions.back()["animation"] = *animation;
        } else if (place != figure) {
            actions.push_back(Action(3, look));
        }
        place = figure;
        return slot;
    }

    void ReadPicture(const auto& act) {
        const auto effect = [&](int kind, const char* shake, const char* fade) {
            if (const auto distance = Take(shake))
                act(kind, {{"effect", {{"discriminator", 1}, {"distance", *distance}}}});
            if (const auto mode = TakeWord(fade); !mode.empty())
                act(kind, {{"effect", {{"discriminator", 2}, {"mode", Choose(fade, mode, {"in", "out"})}}}});
        };
        effect(4, "shake", "fade");
        effect(6, "shake_window", "fade_window");
        if (const auto isShown = Take("window")) act(5, {{"visibility", *isShown}});
        if (const auto color = TakeWord("color"); !color.empty()) {
            int r = 0, g = 0, b = 0;
            if (color.size() != 7 || std::sscanf(color.c_str(), "#%2x%2x%2x", &r, &g, &b) != 3)
                Refuse("color is no colour: " + color);
            act(7, {{"color", {{"r", r}, {"g", g}, {"b", b}}}});
        }
        if (const auto image = Take("background")) act(8, *image == 0 ? Json::object() : Json{{"image_id", *image}});
        if (const auto texts = Take("narration")) {
            Json narration;
            for (const Json& text : *texts) narration["messages"].push_back({{"message", text}});
            if (const auto picture = Take("picture")) narration["narration_id"] = *picture;
            act(30, narration);
        }
    }

    void ReadSounds(const auto& act) {
        const auto music = Take("music"), sound = Take("sound");
        Json how;
        if (const auto times = Take("times")) how["loop_count"] = *times;
        if (const auto volume = Take("volume")) how["volume"] = *volume;
        const auto play = [&](int kind, int stop, const Json& name) {
            Json values = how.is_null() ? Json::object() : how;
            values["name"] = name;
            name == "" ? act(stop) : act(kind, values);
        };
        if (music) play(10, 11, *music);
        if (sound) play(12, 14, *sound);
    }

    void Add(Json actions, Json talk = nullptr) {
        Json section{{"identifier", std::exchange(_label, {})}, {"memo", Place()}};
        if (!actions.is_null()) section["actions"] = std::move(actions);
        if (!talk.is_null()) section["talk_actor"] = std::move(talk);
        DramaSection read;  // complains about every value that cannot be
        ContentReader(kLanguages[0], _ids, _faults)
            .Read(section, read, {.name = section["memo"].get_ref<std::string&>()});
        _sections.push_back(std::move(section));
    }

    const std::string& _file;
    const std::vector<int>& _lines;
    const Json& _script;
    const Cast& _cast;
    std::string _hero;
    const ContentReader::Ids& _ids;
    Faults& _faults;

    size_t _at = 0;
    Json _line, _sections = Json::array();
    Stage _stage{};
    std::map<std::string, Stage> _stages;  // at the beginning of sections
    std::string _label;
    bool _isOpen = false, _namesHero = false;
};

// Scenes call people by their English names.
Cast FindCast(const std::map<std::string_view, Json>& tables) {
    Cast cast;
    const auto add = [&](const Json& row, int32_t actor) {
        Person& person = cast.people[row["name"]["en"]];
        person.name = row["name"];
        person.actor = actor;
        for (const Json& portrait : row.value("portraits", Json::array()))
            person.portraits[portrait.value("name", "")] = NumberOf(portrait, "id");
    };
    for (const Json& enemy : tables.at("enemy")) add(enemy, 0);
    for (const Json& settings : tables.at("game_setting"))
        if (settings["id"] == 1)
            for (const Json& actor : settings["actors"]) add(actor, actor["id"]);
    for (const Json& character : tables.at("character")) {
        add(character, character["actor"]["actor_id"]);
        cast.players.emplace_back(character["id"], character["name"]["en"]);
    }
    return cast;
}

}  // namespace

std::string KindOfScene(int category) {
    const auto kind = kKinds.find(category);
    return kind == kKinds.end() ? "" : kind->second;
}

void ReadScripts(const std::filesystem::path& content, std::map<std::string_view, Json>& tables,
                 const ContentReader::Ids& ids, Faults& faults) {
    std::set<std::string> files;
    if (std::filesystem::exists(content / "dramas"))
        for (const auto& entry : std::filesystem::directory_iterator(content / "dramas"))
            if (entry.path().extension() == ".json") files.insert(entry.path().filename());
    if (files.empty()) return;

    const Cast cast = FindCast(tables);
    for (Json& scene : tables["drama"]) {
        const auto kind = kKinds.find(NumberOf(scene, "category"));
        if (kind == kKinds.end()) continue;
        const auto file = kind->second + "-" + std::to_string(NumberOf(scene, "id")) + ".json";
        if (!files.erase(file)) {
            if (!IsPlayedInDungeons(kind->first)) faults.Add(file, "nobody has written this scene");
            continue;
        }
        const auto text = ReadFile(content / "dramas" / file);
        const Json script = Json::parse(text, nullptr, false);
        if (!script.is_array()) {
            faults.Add(file, "is no list of lines");
            continue;
        }
        const auto lines = FindLines(text);
        for (const auto& [character, name] : cast.players) {
            ScriptReader reader(file, lines, script, cast, name, ids, faults);
            Json libretto{{"sections", reader.Read()}};
            // The first one is also for those who don't say who the player is.
            if (!scene["librettos"].is_null()) libretto["character_master_id"] = character;
            scene["librettos"].push_back(std::move(libretto));
            if (reader.IsForEverybody()) break;
        }
    }
    for (const auto& file : files) faults.Add(file, "tables/drama.json has no such scene");
}
