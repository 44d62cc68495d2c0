// A run without a screen: a floor drawn as text, whoever stands on it, and a script of commands.
//     TestRun run({"#######",
//              "#..@s.#",
//              "#######"});
//     run.Play("move W, attack E");
// Cells: # wall  . room  + passage  ~ water  > stairs  @ the player  a letter: the enemy of that letter (Enemies).
#pragma once
#include <algorithm>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/run_records.h"
#include "engine/engine.h"
#include "masterdata/master_tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {

// Rows small enough to know by heart. A test changes what it is about, before it makes its run.
struct TestMasters {
    GameSettingMasterDungeon Setting;
    std::vector<PlayerExpMaster> Exps;
    CharacterMaster Hero;
    DungeonMaster Dungeon;
    std::vector<ItemMaster> Items;
    std::map<char, EnemyMaster> Enemies;
    MasterTables Others;  // the first floor is of setting 1

    TestMasters() {
        Setting.EnemyAttackHitProbability = Setting.EnemyArrowHitProbability = 100;
        Setting.PlayerAttackHitProbability = Setting.PlayerItemHitProbability = Setting.PlayerArrowHitProbability = 100;
        Setting.PlayerCriticalDamageCoefficient = 150;
        Setting.PlayerMaxHp = 999;
        Setting.PlayerMaxPower = 99;
        Setting.PlayerSatietyDecTurns = 10;
        Setting.PlayerHpNaturalHealing = 200;
        Setting.PlayerArrowRange = Setting.PlayerWandRange = Setting.PlayerThrowItemRange = 10;
        Setting.DamageMinCoefficient = Setting.DamageMaxCoefficient = 100;
        Setting.EnemyFloorMaxCount = 20;
        Setting.MessageHistoryCount = 1000;
        for (int level = 1; level <= 20; level++) {
            PlayerExpMaster row;
            row.Level = level;
            row.AttackBaseValue = 4 + level;
            row.Exp = 10 * level * (level - 1);
            Exps.push_back(row);
        }
        Hero.Name = "Rusk";
        Hero.InitialHp = 20;
        Hero.Power = 8;
        Hero.ItemMaxCount = 20;
        Hero.CrystalMaxCount = 5;
        Dungeon.Id = Dungeon.FloorId = 1;
        Dungeon.FloorCount = 3;
        Others.Floor = {{.Id = 1, .SettingId = 1}};
        AddEnemy('s', "Slime", 8, 4, 1);
        AddEnemy('g', "Giant", 60, 12, 3);
    }
    EnemyMaster& AddEnemy(char letter, std::string name, int32_t hp, int32_t atk, int32_t def) {
        auto& row = Enemies[letter];
        row.Id = int32_t(letter);
        row.Name = std::move(name);
        row.Hp = hp;
        row.Atk = atk;
        row.Def = def;
        row.Exp = 5;
        return row;
    }
    ItemMaster& AddItem(int32_t id, std::string name, ItemCategoryType type, std::optional<Skill> skill = {}) {
        auto& row = Items.emplace_back();
        row.Id = id;
        row.Name = std::move(name);
        row.Type = type;
        row.Skill = std::move(skill);
        row.StrengthUpgradeUpperLimit = 10;
        return row;
    }
    std::shared_ptr<const MasterRepository> Build() const {
        MasterTables tables = Others;
        tables.GameSetting = {std::make_shared<GameSettingMasterDungeon>(Setting)};
        tables.PlayerExp = Exps;
        tables.Character = {Hero};
        tables.Dungeon = {Dungeon};
        tables.Item = Items;
        for (const auto& [letter, row] : Enemies) tables.Enemy.push_back(row);
        return std::make_shared<const MasterRepository>(std::move(tables));
    }
};

// Each rectangle of cells that are neither wall nor passage is a room.
inline std::unique_ptr<Floor> ReadFloor(const std::vector<std::string>& text) {
    MapData map;
    map.Data = Grid<char>(int(text.size()), int(text[0].size()), '#');
    for (int row = 0; row < map.Data.Rows(); row++)
        for (int col = 0; col < map.Data.Cols(); col++) {
            const char c = text[std::size_t(row)][std::size_t(col)];
            map.Data(row, col) = c == '#' || c == '+' || c == '~' ? c : '.';
            if (c == '>') map.StairsLoc = {row, col};
        }
    const auto isInside = [&](int row, int col) {
        return map.Data.Get(row, col, '#') == '.' || map.Data.Get(row, col, '#') == '~';
    };
    Grid<char> seen(map.Data.Rows(), map.Data.Cols());
    for (int row = 0; row < map.Data.Rows(); row++)
        for (int col = 0; col < map.Data.Cols(); col++) {
            if (seen(row, col) || !isInside(row, col)) continue;
            int right = col, bottom = row;
            while (isInside(row, right + 1)) right++;
            while (isInside(bottom + 1, col)) bottom++;
            std::vector<Loc> inner, outer;
            for (int r = row; r <= bottom; r++)
                for (int c = col; c <= right; c++) {
                    seen(r, c) = 1;
                    for (const Loc next : Loc{r, c}.NeighborsCross())
                        if (map.Data.Get(next.Row, next.Col, '#') == '+')
                            inner.push_back({r, c}), outer.push_back(next);
                }
            map.Rooms.emplace_back(int32_t(map.Rooms.size()), row, col,
                                   map.Data.PartialCopy(row, col, bottom - row + 1, right - col + 1, '#'), inner,
                                   outer);
        }
    return std::make_unique<Floor>(std::move(map), 0, FloorType::Normal);
}

// The key that a term's function looks up.
inline std::string KeyOf(Term term) {
    struct Echo final : ITermSource {
        mutable std::string Key;
        const std::string& GetTerm(std::string_view key) const override { return Key = key; }
        pelmora::LanguageCode LanguageCode() const override { return {}; }
    } echo;
    const auto* source = std::exchange(TermDefinition::Source, &echo);
    std::string key = term();
    TermDefinition::Source = source;
    return key;
}
inline std::string ShortKeyOf(Term term) {
    auto key = KeyOf(term);
    for (const std::string_view prefix : {"DungeonPage.", "StatusType."})
        if (key.starts_with(prefix)) key.erase(0, prefix.size());
    return key;
}

template <class Run>  // also a WholeRun
void Finish(Run& run, Routine routine) {
    for (int left = 60 * kTicksPerSecond; !routine.Step(); run.Tick())
        if (left-- == 0) throw std::runtime_error("the effect does not end");
}

class TestRun {
public:
    explicit TestRun(const std::vector<std::string>& floor, const TestMasters& masters = {}, uint32_t seed = 1)
        : TestRun(floor, masters.Build(), seed) {}
    TestRun(const std::vector<std::string>& floor, std::shared_ptr<const MasterRepository> masters, uint32_t seed = 1,
            int dungeon = 0, engine::EngineOptions options = {})
        : Engine(std::move(options)),
          Masters(std::move(masters)),
          Sys(*Masters,
              std::make_unique<Dungeon>(Masters->Dungeons()[std::size_t(dungeon)], Masters->Characters()[0], 1,
                                        XorshiftRandom::FromSeed(seed)),
              Engine.World()) {
        // The log tells the term and what fills it, so that no test depends on the wording.
        Sys.Msg().Localize = [](Term term, std::initializer_list<FormatArg> args) {
            auto line = ShortKeyOf(term);
            for (const auto& arg : args) line += " " + engine::WithoutTags(arg.ToString({})).first;
            return line;
        };
        Sys.SetFloor(ReadFloor(floor));
        for (int row = 0; row < int(floor.size()); row++)
            for (int col = 0; col < int(floor[std::size_t(row)].size()); col++) {
                const char c = floor[std::size_t(row)][std::size_t(col)];
                if (c == '@') Sys.SetPlayer(PlayerFactory::Create(Sys, Masters->Characters()[0], {row, col}, 1, false));
            }
        for (int row = 0; row < int(floor.size()); row++)
            for (int col = 0; col < int(floor[std::size_t(row)].size()); col++) {
                const char letter = floor[std::size_t(row)][std::size_t(col)];  // the enemy's id
                if (const auto* enemy = std::isalpha(letter) ? Masters->GetEnemy(letter) : nullptr)
                    Sys.AddEnemy(EnemyFactory::Create(Sys, *enemy, {row, col}));
            }
        SaveSnapshot(Sys, 1000);  // so many acts are recorded
        Sys.ChangeGameState(GameState::TurnStart);
    }

    // "move E, attack, turn N, step": each is played until the player is asked again.
    void Play(const std::string& script) {
        std::stringstream commands(script);
        for (std::string command; std::getline(commands, command, ',');) {
            std::stringstream words(command);
            std::string verb, where;
            words >> verb >> where;
            const Dir dir = where.empty() ? Sys.Player().Dir : ReadDir(where);
            if (verb == "turn")
                Sys.TurnTo(dir);
            else if (verb == "move")
                Sys.Execute({PlayerActType::Move, dir});
            else if (verb == "attack")
                Sys.Execute({PlayerActType::Attack, dir});
            else if (verb == "step")
                Sys.Execute({PlayerActType::Stepping, dir});
            else
                throw std::runtime_error("no such command: " + command);
            Idle();
        }
    }
    void Do(const PlayerActRecord& command) {
        Sys.Execute(command);
        Idle();
    }
    std::vector<PlayerActRecord> Acts() const {
        return ReplayBuffer::ToPlayerActRecords(
            *Sys.ReplayManager.CreateReplayData(DungeonResultType::GameOver)->HistoryData);
    }
    void PlayBack(const TestRun& other) {  // from where this one stands
        Sys.ReplayManager =
            ReplayManager::Replaying(*other.Sys.ReplayManager.CreateReplayData(DungeonResultType::GameOver));
        Sys.ChangeGameState(GameState::TurnStart);
        Idle();
    }
    void Idle() {  // until the player is asked or the run has ended
        const auto isOver = [this] { return Sys.State() == GameState::WaitInput || Sys.RunTask().IsCompleted(); };
        for (int left = 60 * kTicksPerSecond; !isOver(); Tick())
            if (left-- == 0) throw std::runtime_error("it hangs in state " + std::to_string(int(Sys.State())));
    }
    void Tick() {
        Engine.Tick();
        Sys.Tick();
        if (Sys.RunTask().IsFaulted()) Sys.RunTask().Result();  // throws what ended it
    }
    ItemRef Give(int32_t itemId, int32_t value = 1) {  // into the bag
        const auto item = Sys.ItemFactory.CreateWithValue(*Masters->GetItem(itemId), value);
        if (!AddPlayerItem(item, Sys)) throw std::runtime_error("the bag is full");
        return item;
    }
    FieldItemRef Lay(int32_t itemId, Loc loc, int32_t value = 1) {  // on the floor
        const auto item = Sys.ItemFactory.CreateWithValue(*Masters->GetItem(itemId), value);
        return Sys.FieldItems.emplace_back(FieldItemContentModel::CreateWithDiscovered(item, loc, false));
    }
    // The log as players read it. Every text must exist and fit what the game puts into it.
    void UseRealTexts() {
        Sys.Msg().Localize = [this](Term term, std::initializer_list<FormatArg> args) {
            const auto key = KeyOf(term);
            const auto* row = Masters->GetTermDefinition(key);
            if (!row) throw std::runtime_error("no such text: " + key);
            try {
                return FormatAll(row->DisplayTerm, args);
            } catch (const FormatException& error) {
                throw std::runtime_error(key + ": " + error.what());
            }
        };
    }
    // Gives a character an effect as an item would, and waits for its end.
    void Use(CharacterBase& on, SkillType id, std::vector<int32_t> values) {
        const SkillBase skill(id, std::move(values), {});
        Finish(*this, skill.Use(on, Sys));
    }
    // The floor as it stands, in the same letters.
    std::vector<std::string> Draw() {
        const auto& floor = Sys.Floor();
        std::vector<std::string> rows(std::size_t(floor.Rows()), std::string(std::size_t(floor.Cols()), '#'));
        for (int row = 0; row < floor.Rows(); row++)
            for (int col = 0; col < floor.Cols(); col++) {
                auto& c = rows[std::size_t(row)][std::size_t(col)];
                c = floor.GetCell({row, col});
                if (const auto* enemy = FindEnemy({row, col}, Sys)) c = char(enemy->Id());
                if (Sys.Player().Loc() == Loc{row, col}) c = '@';
            }
        return rows;
    }
    Enemy& First() { return *Sys.GetEnemies().front(); }
    std::vector<std::string> Log() {
        const auto& all = Sys.Msg().Messages();
        return {all.begin(), all.end()};
    }

    engine::Engine Engine;
    std::shared_ptr<const MasterRepository> Masters;
    MainSystem Sys;

private:
    static Dir ReadDir(const std::string& name) {
        constexpr std::string_view kNames[] = {"N", "NE", "E", "SE", "S", "SW", "W", "NW"};
        const auto* found = std::find(std::begin(kNames), std::end(kNames), name);
        if (found == std::end(kNames)) throw std::runtime_error("no such direction: " + name);
        return Dir(found - kNames);
    }
};

}  // namespace pelmora
