/*
 * Plays a career of dungeon runs without a screen and reports how each one ended. Play walks
 * through the dungeons in master order and decides which are entered and how often. PlayRun fills
 * a page model, has the baggage prepared and starts the system, while PlayToEnd alternates between
 * ticking and executing the player's commands. Runs that take baggage are stored in the shared
 * game model, so the order of runs matters: each begins with what the earlier ones brought home.
 */
#include "career.h"

#include <unistd.h>

#include "dungeon/view/key_pad.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/home_model.h"
#include "gamemodels/item_model.h"
#include "item_uses.h"
#include "savedata/player_act_type.h"

namespace pelmora::balance {

namespace {

GameModel CreateGame(const std::filesystem::path& folder) {
    const auto storage = std::make_shared<LocalFolderStorage>(folder);
    return GameModel(storage, storage, std::string(32, '0'));
}

// Plays it to its end, and notes what the result does not tell.
void PlayToEnd(MainSystem& sys, const Task<>& end, engine::Engine& engine, SensiblePlayer player, RunReport& report) {
    for (int32_t floor = 0, idleTicks = 0; !end.IsCompleted();) {
        if (sys.State() != GameState::WaitInput) {
            // The count starts again with each command, so this limit is reached only when 600
            // seconds' worth of ticks pass without a request for input.
            if (++idleTicks > 600 * kTicksPerSecond) throw std::runtime_error("the run does not go on");
            engine.Tick();
            sys.Tick();
            continue;
        }
        idleTicks = 0;
        if (std::exchange(floor, sys.Dungeon().FloorNumber) != floor) {
            report.HasMetBoss = std::ranges::any_of(sys.GetEnemies(), &Enemy::IsBoss);
            report.HealsAtBoss = 0;
        }
        if (sys.Dungeon().FloorTurnCount > 5000) throw std::runtime_error("the player finds no way on");
        const auto command = player.Choose(sys);
        // The item has to be looked up before the command is executed, while the player surely
        // still holds it.
        if (command.Type == PlayerActType::UseOwnItem && report.HasMetBoss)
            report.HealsAtBoss += UseOf(*sys.Player().GetItem(command.Arg1)).Use == Use::Heal;
        sys.Execute(command);
    }
    end.Result();  // throws what has ended the run before its time
}

}  // namespace

// The process id keeps the folders of parallel processes apart. The folder is declared before the
// game in the class, since the game is created from it.
Career::Career(std::shared_ptr<const MasterRepository> masters, uint32_t seed, const Person& person)
    : _folder(std::filesystem::temp_directory_path() / ("pelmora-balance-" + std::to_string(getpid()))),
      _game(CreateGame(_folder)),
      _seeds(seed),
      _person(person) {
    _game.SetMasters(std::move(masters));
    for (const auto* gift : _game.HomeModel->OneTimeGifts()) _game.HomeModel->OpenOneTimeGift(gift->Id);
}
Career::~Career() {
    std::filesystem::remove_all(_folder);
}

std::vector<RunReport> Career::Play(std::optional<int32_t> lastDungeonId) {
    std::vector<RunReport> reports;
    // Never reset: one story dungeon left uncleared closes all later ones that take baggage.
    bool isStuck = false;
    for (const auto& dungeon : _game.Masters()->Dungeons()) {
        if (!dungeon.IsTutorial() && !dungeon.IsPuzzle() && !(dungeon.CanBringItem && isStuck)) {
            // Only story dungeons are repeated. Try comes from the stored play count, so the limit
            // relies on PlayRun saving each of these runs: after a failed Try 9 there is another,
            // after Try 10 there is none.
            const bool isStory = dungeon.IsNormal() && dungeon.CanBringItem;
            do reports.push_back(PlayRun(dungeon));
            while (isStory && !reports.back().IsClear() && reports.back().Try < kTries);
            isStuck |= isStory && !reports.back().IsClear();
        }
        // Outside the condition above, so the walk also ends at a dungeon that was itself skipped.
        if (dungeon.Id == lastDungeonId) break;
    }
    return reports;
}

RunReport Career::PlayRun(const DungeonMaster& dungeon) {
    const auto& masters = *_game.Masters();
    auto& dungeons = *_game.DungeonModel;
    const auto model = std::make_shared<DungeonPageModel>();
    model->SelectedDungeonMasterId = dungeon.Id;
    model->SelectedCharacterMasterId = _person.CharacterId;
    model->PlayerLevel = DungeonModel::PlayerInitialLevel(dungeon);
    // A checkpoint replaces both the starting floor and the initial level set just before.
    if (const auto* checkpoint = dungeons.TryStartFromCheckpoint(dungeon.Id)) {
        model->SelectedFloorNumber = checkpoint->FloorNumber;
        model->PlayerLevel = checkpoint->StartPlayerLevel;
    }
    // Every run draws exactly one seed, side trips included, so adding or dropping a run changes
    // the seeds of all that follow.
    model->Seed = uint32_t(_seeds());
    if (dungeon.CanBringItem) {
        // This has to come before the two copies below, because it changes both the baggage and
        // what is worn.
        PrepareBaggage(_game, _person);
        model->BaggageItems = _game.ItemModel->BaggageItems().Items();
        for (const auto& item : _game.ItemModel->EquippedItems()) model->EquippedItemIds.push_back(item.Id);
    }

    auto& stage = _engine.World().AddChild("Dungeon");
    MainSystem sys(masters, nullptr, stage);
    sys.KeyPad().ToggleDashButton();  // fewer ticks a step, under the same rules
    RunReport report{dungeon.Id, dungeons.GetTotalPlayCount(dungeon.Id) + 1};
    PlayToEnd(sys, sys.StartDungeonAsync(model), _engine, SensiblePlayer(_person), report);
    stage.Destroy();

    const auto& data = *sys.Result();
    report.Result = data.ResultType;
    report.Floor = data.FloorNumber, report.Turns = data.DungeonTurnCount, report.Seconds = data.ElapsedTime;
    report.Level = sys.Player().Level, report.Offense = sys.Player().Offense(), report.Defense = sys.Player().Defense();
    report.Cause = sys.Player().DeathReason;
    if (!dungeon.CanBringItem) return report;  // a side trip: the other runs do without its finds

    // The run had no DungeonModel, which would have stored it after every turn.
    model->DungeonModel = _game.DungeonModel;
    const auto result = GetDungeonResult(masters, data, _engine.Date());
    model->SaveAdventureResult(result, data);
    // Rewards are opened from the starting floor up to the last completed one: a start on 1 with 3
    // completed asks for 1, 2 and 3. If no floor was completed, the loop does not run.
    for (int32_t floor = model->SelectedFloorNumber; floor <= result.AdventureResult.CompletedFloorNumber; floor++)
        if (const auto* gift = dungeons.GetDungeonReward(model->SelectedCharacterMasterId, dungeon.Id, floor))
            dungeons.OpenDungeonReward(gift->Id);
    return report;
}

}  // namespace pelmora::balance
