// A run through the game's own dungeons, from the entrance to its end, played by commands alone. Questions are agreed
// to.
//     WholeRun run(Masters(), 2, 5);
//     while (run.IsAsked()) run.Do({PlayerActType::Move, *run.WayTo(run.Sys.Floor().StairsLoc())});
#pragma once
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/fixture.h"
#include "engine/engine.h"
#include "masterdata/skill_type.h"
#include "savedata/player_act_type.h"

namespace pelmora {

class WholeRun {
public:
    WholeRun(const MasterRepository& masters, int32_t dungeonId, uint32_t seed, int32_t floor = 1,
             std::shared_ptr<DungeonModel> files = nullptr, DramaManager* dramas = nullptr)
        : WholeRun(masters) {
        auto model = std::make_shared<DungeonPageModel>();
        model->DungeonModel = std::move(files);
        model->SelectedDungeonMasterId = dungeonId;
        model->SelectedCharacterMasterId = masters.Characters()[0].Id;
        model->SelectedFloorNumber = floor;
        model->Seed = seed;
        model->DramaManager = dramas;
        End = Sys.StartDungeonAsync(model);
        Idle();
    }
    // With the drawings that ship, while the others have none: what is drawn decides nothing.
    WholeRun(const MasterRepository& masters, const PackedInterruptionData& suspended, HelpManager* help = nullptr)
        : WholeRun(masters, {.assetFolder = BINARY_DIR "/assets"}) {
        auto model = std::make_shared<DungeonPageModel>();
        model->HelpManager = help;
        End = Sys.ContinueDungeonAsync(model, suspended);
        Idle();
    }
    // Plays it to its end.
    WholeRun(const MasterRepository& masters, const DungeonReplayData& replay) : WholeRun(masters) {
        End = Sys.ReplayDungeonAsync(std::make_shared<DungeonPageModel>(), ReplayManager::Replaying(replay));
        Idle();
    }

    ~WholeRun() { Engine.MakeCurrent(); }

    bool IsAsked() const { return Sys.State() == GameState::WaitInput; }  // false: the run has ended
    void Do(const PlayerActRecord& command) {
        Engine.MakeCurrent();  // there may be another run
        Sys.Execute(command);
        Idle();
    }
    void Idle() {
        for (int left = 120 * kTicksPerSecond; !End.IsCompleted(); left--) {
            if (IsAsked()) return;
            if (left == 0) throw std::runtime_error("nothing goes on in state " + std::to_string(int(Sys.State())));
            Tick();
        }
        End.Result();  // throws what has ended it before its time
    }
    void Tick() {
        Engine.MakeCurrent();
        Engine.Tick();
        Sys.Tick();
    }

    // The first step towards a cell, whoever stands in the way.
    std::optional<Dir> WayTo(Loc goal) const {
        PathFinderMap map(Sys.Floor());
        const Loc from = Sys.Player().Loc();
        const auto path =
            AStarPathFinder(10000, true).GetReversalPath(from.ToGraphPosition(), goal.ToGraphPosition(), map);
        if (path.size() < 2) return {};
        return from.Toward(Loc::FromGraphPosition(path[path.size() - 2]));
    }

    engine::Engine Engine;
    MainSystem Sys;
    Task<> End;

private:
    explicit WholeRun(const MasterRepository& masters, engine::EngineOptions options = {})
        : Engine(std::move(options)), Sys(masters, nullptr, Engine.World()) {
        Sys.Msg().Localize = [](Term term, std::initializer_list<FormatArg>) { return ShortKeyOf(term); };
    }
};

// Somebody without a plan, who tries whatever is possible.
class Wanderer {
public:
    explicit Wanderer(uint32_t seed) : _random(seed) {}
    PlayerActRecord Choose(const WholeRun& run) {
        const auto& player = run.Sys.Player();
        if (player.Loc() == _goal || Chance(0.02f)) _goal = AnyCell(run);
        if (Chance(0.75f)) {
            const Dir way = run.WayTo(_goal).value_or(AnyDir());
            const bool isBlocked = FindEnemy(player.Loc().Forward(way), run.Sys);
            return {isBlocked ? PlayerActType::Attack : PlayerActType::Move, way};
        }
        using enum PlayerActType;
        constexpr PlayerActType kAll[] = {Move,
                                          Stepping,
                                          Attack,
                                          UseOwnItem,
                                          UseOwnItem,
                                          UseOwnItem,
                                          PutOwnItem,
                                          ThrowOwnItem2,
                                          ThrowOwnItem2,
                                          UseFootItem,
                                          TakeFootItem,
                                          ShootArrow,
                                          ApplyOwnItemByOwnItem,
                                          ThrowFootItem2,
                                          SwapFootItem,
                                          FireTrapByFootCommand};
        const auto type = kAll[_random.Range(0, int32_t(std::size(kAll)))];
        const int32_t first = AnyItem(player), second = AnyItem(player);
        return {type, AnyDir(), first, type == ShootArrow ? int32_t(ShootArrowCauseType::Equipped) : second};
    }

private:
    bool Chance(float p) { return _random.Value() < p; }
    Dir AnyDir() { return Dir(_random.Range(0, 8)); }
    int32_t AnyItem(const Player& player) {
        const auto& items = Chance(0.8f) ? player.Items() : player.Crystals();
        return items.empty() ? 0 : items[std::size_t(_random.Range(0, int32_t(items.size())))]->Id;
    }
    Loc AnyCell(const WholeRun& run) {
        if (Chance(0.1f)) return run.Sys.Floor().StairsLoc();
        const auto cells = run.Sys.Floor().CollectRoomCellLocs();
        return cells[std::size_t(_random.Range(0, int32_t(cells.size())))];
    }
    VisualRandom _random;
    Loc _goal;
};

// Three floors with slimes, a sword and bread; on the last one waits a giant.
inline TestMasters SmallCellar() {
    TestMasters masters;
    masters.Setting.DamageMaxCoefficient = 130;
    masters.Setting.PlayerAttackHitProbability = masters.Setting.EnemyAttackHitProbability = 80;
    masters.Setting.PlayerSatietyDecTurns = 2;
    masters.Hero.InitialHp = 50;
    masters.Enemies['s'].Atk = 3;
    ItemMaster sword, bread;
    sword.Id = 1, sword.Type = ItemCategoryType::Weapon, sword.Strength = 3;
    bread.Id = 2, bread.Type = ItemCategoryType::Food, bread.Skill = Skill{SkillType::Bread, {50}};
    masters.Items = {sword, bread};
    auto& tables = masters.Others;
    tables.Floor.clear();
    for (int32_t id = 1; id <= 3; id++) {
        FloorMaster floor;
        floor.Id = floor.SettingId = id;
        tables.Floor.push_back(floor);
        FloorSettingMaster setting;
        setting.Id = id;
        setting.FloorRowSize = setting.FloorColSize = 28;
        setting.FloorRoomMinCount = 3, setting.FloorRoomMaxCount = 4, setting.DiggingRate = 3, setting.WaterRate = 5;
        setting.PlaceEnemyMinCount = setting.PlaceItemMinCount = 4;
        setting.PlaceEnemyMaxCount = setting.PlaceItemMaxCount = 7;
        tables.FloorSetting.push_back(setting);
        FloorEnemyMaster enemy;
        enemy.SettingId = id, enemy.EnemyId = id < 3 ? 's' : 'g', enemy.Probability = 1;
        tables.FloorEnemy.push_back(enemy);
        for (const int32_t itemId : {1, 2}) {
            FloorItemMaster item;
            item.SettingId = id, item.ItemId = itemId, item.Probability = itemId;
            tables.FloorItem.push_back(item);
        }
    }
    return masters;
}

// Wears and eats what it finds, strikes whoever is near and goes down; on the last floor it waits for its end.
inline PlayerActRecord Script(const WholeRun& run) {
    const auto& player = run.Sys.Player();
    for (const auto& item : player.Items()) {
        const bool isUseful = item->IsType(ItemCategoryType::Weapon) ? !player.EquippedWeapon : player.Satiety() < 60;
        if (isUseful) return {PlayerActType::UseOwnItem, player.Dir, item->Id};
    }
    for (const Dir dir : Dirs::All)
        if (FindEnemy(player.Loc().Forward(dir), run.Sys) && player.IsReachAttack(dir))
            return {PlayerActType::Attack, dir};
    if (run.Sys.Dungeon().IsBottomFloor()) return {PlayerActType::Stepping, player.Dir};
    for (const auto& item : run.Sys.FieldItems)
        if (const auto way = run.WayTo(item->Loc)) return {PlayerActType::Move, *way};
    return {PlayerActType::Move, run.WayTo(run.Sys.Floor().StairsLoc()).value_or(Dir::N)};
}

}  // namespace pelmora
