// Reads a script, one command a line, and has the player do it. Another command is another row of the table.
#include "drive.h"

#include <unistd.h>

#include <charconv>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <sstream>

#include "debug/debug_overlay.h"
#include "debug/debug_progress.h"
#include "engine/device.h"
#include "gamemodels/character_model.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "player.h"
#include "progress.h"

namespace {

using namespace pelmora;
using drive::Player;
using engine::Vec2;

struct BadLine : std::runtime_error {
    using runtime_error::runtime_error;
};

// The words of a line; a quoted one may hold spaces, and \" and \n.
class Words {
public:
    explicit Words(std::string_view line) {
        for (std::size_t i = 0; i < line.size();) {
            if (std::isspace((unsigned char)line[i])) {
                i++;
                continue;
            }
            if (line[i] == '#') break;
            auto& word = _all.emplace_back();
            if (line[i] != '"') {
                while (i < line.size() && !std::isspace((unsigned char)line[i])) word += line[i++];
                continue;
            }
            for (i++; i < line.size() && line[i] != '"'; i++) {
                if (line[i] == '\\' && i + 1 < line.size())
                    word += line[++i] == 'n' ? '\n' : line[i];
                else
                    word += line[i];
            }
            if (i++ == line.size()) throw BadLine("a quotation mark is missing");
        }
    }
    std::size_t Count() const { return _all.size(); }
    const std::string& operator[](std::size_t i) const { return _all[i]; }
    int Number(std::size_t i, int otherwise = 0) const {
        const int value = i < Count() ? Integer(i) : otherwise;
        if (value < 0) throw BadLine("\"" + _all[i] + "\" is below 0");
        return value;
    }
    int Integer(std::size_t i) const {
        int value = 0;
        const auto& word = _all[i];
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
        if (error != std::errc() || end != word.data() + word.size()) throw BadLine("\"" + word + "\" is no number");
        return value;
    }
    // From the upper left corner of the canvas, as in the drawings.
    Vec2 Place(std::size_t i) const {
        return {float(Number(i)) - engine::kCanvasSize.x / 2, engine::kCanvasSize.y / 2 - float(Number(i + 1))};
    }

private:
    std::vector<std::string> _all;
};

engine::Control Known(engine::Control control, const std::string& name) {
    if (control == engine::Control::None) throw BadLine("there is no key or button " + name);
    return control;
}

template <ItemStorageType place>
void Give(Player& p, const Words& w) {
    drive::GiveItems(p.Progress(), place, w.Number(1), w.Count() > 2 ? w.Integer(2) : 0, w.Number(3, 1));
}

constexpr std::size_t kAnyCount = 1000;
struct Command {
    std::string_view name, arguments;
    std::size_t least, most;
    void (*run)(Player&, const Words&);
};
constexpr Command kCommands[] = {
    {"language", "ja|en|zht|ask", 1, 1, [](Player& p, const Words& w) { p.SetLanguage(w[1]); }},
    {"seed", "N", 1, 1, [](Player& p, const Words& w) { p.SetSeed(uint32_t(w.Number(1))); }},
    {"advice", "on|off", 1, 1,
     [](Player& p, const Words& w) {
         if (w[1] != "on" && w[1] != "off") throw BadLine("advice is on or off");
         p.SetIsWatched(w[1] == "on");
     }},
    {"debug", "on", 1, 1,
     [](Player& p, const Words& w) {
         if (w[1] != "on") throw BadLine("the debug overlay can only be switched on");
         p.Progress();
         CreateDebugButton(p.Game());
         p.Wait(2);
     }},
    {"enter", "DUNGEON [CHARACTER [FLOOR]]", 1, 3,
     [](Player& p, const Words& w) {
         p.Enter(w.Number(1), w.Count() > 2 ? std::optional(w.Number(2)) : std::nullopt, w.Number(3, 1));
     }},
    {"home", "", 0, 0, [](Player& p, const Words&) { p.GoHome(); }},
    {"arrive", "", 0, 0, [](Player& p, const Words&) { p.Arrive(); }},
    {"gold", "N", 1, 1, [](Player& p, const Words& w) { p.Progress().ItemModel->AddGold(w.Integer(1)); }},
    {"medals", "N", 1, 1, [](Player& p, const Words& w) { p.Progress().ItemModel->AddMedal(w.Integer(1)); }},
    {"tickets", "N", 1, 1,
     [](Player& p, const Words& w) { p.Progress().ExpeditionModel->AddExpeditionTicket(w.Integer(1)); }},
    {"baggage", "ITEM [VALUE [COUNT]]", 1, 3, Give<ItemStorageType::Baggage>},
    {"storehouse", "ITEM [VALUE [COUNT]]", 1, 3, Give<ItemStorageType::Storehouse>},
    {"clear", "DUNGEON...", 1, kAnyCount,
     [](Player& p, const Words& w) {
         for (std::size_t i = 1; i < w.Count(); i++) drive::ClearDungeon(p.Progress(), w.Number(i));
     }},
    {"tame", "all | ENEMY...", 1, kAnyCount,
     [](Player& p, const Words& w) {
         if (w[1] == "all") return DebugProgress(p.Progress()).DebugUnlockAllEnemyAchievements(true, true);
         for (std::size_t i = 1; i < w.Count(); i++) drive::TameEnemy(p.Progress(), w.Number(i));
     }},
    {"unlock", "CHARACTER", 1, 1,
     [](Player& p, const Words& w) { p.Progress().CharacterModel->UnlockCharacter(w.Number(1)); }},
    {"window", "WIDTH HEIGHT", 2, 2,
     [](Player& p, const Words& w) { p.Game().Engine().Device().ScreenSize = {w.Number(1), w.Number(2)}; }},
    {"wait", "N", 1, 1, [](Player& p, const Words& w) { p.Wait(w.Number(1)); }},
    {"wait-for", "\"text\" [N]", 1, 2, [](Player& p, const Words& w) { p.WaitFor(w[1], w.Number(2, 600)); }},
    {"calendar", "HOURS", 1, 1, [](Player& p, const Words& w) { p.MoveCalendar(w.Integer(1)); }},
    {"tap", "X Y | \"text or part name\"", 1, 2,
     [](Player& p, const Words& w) { w.Count() == 3 ? p.Touch(w.Place(1), w.Place(1), 2) : p.Tap(w[1]); }},
    {"hold", "X Y N", 3, 3, [](Player& p, const Words& w) { p.Touch(w.Place(1), w.Place(1), w.Number(3)); }},
    {"drag", "X Y X Y N", 5, 5, [](Player& p, const Words& w) { p.Touch(w.Place(1), w.Place(3), w.Number(5)); }},
    {"mouse", "X Y", 2, 2, [](Player& p, const Words& w) { p.MoveMouse(w.Place(1)); }},
    {"key", "NAME [N]", 1, 2,
     [](Player& p, const Words& w) { p.Hold(Known(engine::KeyNamed(w[1]), w[1]), w.Number(2, 1)); }},
    {"pad", "BUTTON [N]", 1, 2,
     [](Player& p, const Words& w) { p.Hold(Known(engine::PadControlNamed(w[1]), w[1]), w.Number(2, 1)); }},
    {"type", "\"text\"", 1, 1, [](Player& p, const Words& w) { p.Type(w[1]); }},
    {"see", "\"text\"", 1, 1, [](Player& p, const Words& w) { p.See(w[1], true); }},
    {"not-see", "\"text\"", 1, 1, [](Player& p, const Words& w) { p.See(w[1], false); }},
    {"expect", "NAME N", 2, 2, [](Player& p, const Words& w) { p.Expect(w[1], w.Integer(2)); }},
    {"shot", "NAME", 1, 1, [](Player& p, const Words& w) { p.Shot(w[1]); }},
    {"floor", "DUNGEON NUMBER FLOORSEED STATE", 4, 4,
     [](Player& p, const Words& w) {
         std::cout << p.Floor(w.Integer(1), w.Integer(2), w.Integer(3), w[4]) << std::flush;
     }},
    {"map", "", 0, 0, [](Player& p, const Words&) { std::cout << p.Map() << std::flush; }},
    {"state", "", 0, 0, [](Player& p, const Words&) { std::cout << p.State() << std::endl; }},
    {"restart", "", 0, 0, [](Player& p, const Words&) { p.Restart(); }},
    {"kill", "", 0, 0, [](Player& p, const Words&) { p.Kill(); }},
};

void Obey(Player& player, const std::string& line) {
    const Words words(line);
    if (words.Count() == 0) return;
    for (const auto& command : kCommands) {
        if (command.name != words[0]) continue;
        const auto given = words.Count() - 1;
        if (given < command.least || given > command.most)
            throw BadLine("it is written: " + std::string(command.name) + " " + std::string(command.arguments));
        return command.run(player, words);
    }
    throw BadLine("there is no command " + words[0]);
}

int Help() {
    std::cerr << "drive [--shots DIR] [--data DIR] [--page GROUP] [FILE]: plays the game from a script, one command a "
                 "line.\n";
    for (const auto& command : kCommands) std::cerr << "  " << command.name << " " << command.arguments << "\n";
    return 2;
}

}  // namespace

void pelmora::drive::Play(Player& player, const std::string& script) {
    std::istringstream lines(script);
    for (std::string line; std::getline(lines, line);) Obey(player, line);
}

int pelmora::drive::Drive(int count, char** arguments, ProgramOptions options) {
    std::string file, shots = ".", data;
    for (int i = 1; i < count; i++) {
        const std::string_view word = arguments[i];
        if (word == "--shots" && i + 1 < count)
            shots = arguments[++i];
        else if (word == "--data" && i + 1 < count)
            data = arguments[++i];
        else if (word == "--page" && i + 1 < count)
            options.pageGroup = arguments[++i];
        else if (word.starts_with("-") || !file.empty())
            return Help();
        else
            file = word;
    }
    std::ifstream script(file);
    if (!file.empty() && !script) return std::cerr << "There is no script " << file << "\n", 2;

    const bool temporary = data.empty();
    if (temporary) {
        auto pattern = (std::filesystem::temp_directory_path() / "pelmora-XXXXXX").string();
        if (!mkdtemp(pattern.data()))
            return std::cerr << "No folder for the game's data: " << std::strerror(errno) << "\n", 2;
        data = pattern;
    }

    int result = 0, number = 0;
    try {
        Player player(options, data, shots.empty() ? ShotFolder() : shots);
        for (std::string line; std::getline(file.empty() ? std::cin : script, line);) {
            number++;
            Obey(player, line);
        }
    } catch (const std::exception& e) {
        std::cerr << (file.empty() ? "line " : file + ":") << number << ": " << e.what() << "\n";
        result = 1;
    }
    if (temporary) std::filesystem::remove_all(data);
    return result;
}
