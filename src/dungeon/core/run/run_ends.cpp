#include "dungeon/core/run/run_ends.h"

#include "drama/help_ids.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/playback.h"
#include "dungeon/core/run/run_records.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/motion.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "gamemodels/dungeon_model.h"
#include "masterdata/gift.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/trap.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"
#include "texts/terms/adventure_result_detail_dialog.h"
#include "texts/terms/continuation.h"

namespace pelmora {

void RunEnds::Begin() {
    _executeTcs = {};
    _result.reset();
    _sys.Subscriptions.Clear();
    _sys.Subscriptions += Register(_sys.NavigationToken, _executeTcs);
}

// ── death

void RunEnds::StartPlayerDeath() {
    const auto potion = _sys.Player().FindItem(SkillType::Revive);
    if (_sys.Dungeon().IsTutorial()) return _sys.StartCoroutine(PlayerDieAndReviveInTutorial());
    if (_sys.Dungeon().IsPuzzle()) return _sys.StartCoroutine(PlayerDieAndRetryInPuzzle());
    if (potion) return _sys.StartCoroutine(PlayerDieAndReviveByPotion(potion));
    if (_sys.Player().ContinueCount < _sys.Dungeon().Master.MaxContinueCount())
        return _sys.StartCoroutine(_sys.IsReplaying() ? _sys.Playback->PlayerDieAndContinueConfirmationInReplay()
                                                      : PlayerDieAndContinueConfirmation());
    GameEnd(DungeonResultType::GameOver);
    _sys.StartCoroutine(PlayerDieIterator(true));
}

Routine RunEnds::DieAction(bool isEnemyHouseVisited) {
    _sys.Player().InitializationAtRevive(isEnemyHouseVisited);
    _sys.Play(SoundEffects::PlayerDie);
    return _sys.Player().ActionDie();
}

Routine RunEnds::PlayerDieAndReviveInTutorial() {
    co_await DieAction(false);
    co_await PlayHelpIf(HelpIdGetter::PlayerDiedAndReviveInTutorial, _sys);
    co_await ReviveInternal();
}
Routine RunEnds::PlayerDieAndReviveByPotion(ItemRef potion) {
    _sys.Player().RemoveItem(*potion);
    co_await DieAction(_sys.Floor().IsEnteredEnemyHouse());
    _sys.Message(RunTexts::PlayerRevivedFormat, potion->DisplayNameWithColor(), _sys.Player().Name());
    co_await ReviveInternal();
}
Routine RunEnds::PlayerDieAndRetryInPuzzle() {
    co_await DieAction(false);
    if (_sys.IsReplaying()) {  // a replay asks nothing
        co_await _sys.Playback->TerminateReplay();
    } else if (co_await _sys.Ask(RunTexts::ConfirmRetryPuzzle)) {
        _sys.MoveNextFloor(_sys.Dungeon().FloorNumber);
    } else {
        GameEnd(DungeonResultType::GiveUpInPuzzle);
        ResultAdventure();
    }
}
Routine RunEnds::PlayerDieAndContinueConfirmation() {
    co_await DieAction(_sys.Floor().IsEnteredEnemyHouse());
    const int32_t left = _sys.Dungeon().Master.MaxContinueCount() - _sys.Player().ContinueCount;
    const std::string question = Format(TermDefinition::Continuation::ConfirmFormat(), left);
    const std::string warning = _sys.Msg().Localize(RunTexts::ConfirmGiveUpAgain, {});
    bool isGoingOn = co_await _sys.ShowBox(question, CommonDialogMode::OkCancel);
    // The key that refuses also sprints: who still presses it when the question comes up hasn't read it.
    while (!isGoingOn && !co_await _sys.ShowBox(warning, CommonDialogMode::DangerCancel)) {
        co_await NextFrame();  // where answers come at once, as in tests, refusing both must not hang the game
        isGoingOn = co_await _sys.ShowBox(question, CommonDialogMode::OkCancel);
    }
    if (isGoingOn) {
        _sys.Player().IncreaseContinueCount();
        _sys.ReplayManager.AddPlayerActRecord({PlayerActType::Continued, Dir::S});
        co_await ReviveInternal();
    } else {
        GameEnd(DungeonResultType::GameOver);
        co_await PlayerDieIterator(false);
    }
}

Routine RunEnds::ReviveInternal() {
    UpdateEnemyVisible(_sys);
    UpdateFieldItemVisible(_sys);
    UpdateFieldTrapVisible(_sys);
    UpdateMinimap(_sys);
    co_await _sys.Player().View().EffectRevive(_sys);
    _sys.Player().Revive();
    SaveInterruptionData(ToInterruptionData(_sys), _sys);
    _sys.Player().PlayWalk();
    _sys.ChangeGameState(GameState::TurnStart);
}

Routine RunEnds::PlayerDieIterator(bool isPlayDieAnimation) {
    _sys.Player().RemoveStatusAll(int32_t(StatusType::RevealEnemy));
    if (isPlayDieAnimation) {
        _sys.Play(SoundEffects::PlayerDie);
        co_await _sys.Player().ActionDie();
    }
    if (_sys.Dungeon().IsTutorial())
        co_await PlayHelpIf(HelpIdGetter::PlayerDiedInTutorial, _sys);
    else if (!_sys.Dungeon().IsBossRush())  // nothing is lost there
        co_await PlayHelpIf(HelpIdGetter::PlayerDied, _sys);
    ResultAdventure();
}

// ── the other ends

Routine RunEnds::CompleteDungeonIterator() {
    GameEnd(DungeonResultType::GameClear);
    if (_sys.Audio) {
        co_await FadeOut(_sys, AudioCategories::Bgm);
        PlayExclusive(_sys, GetPlayList(SoundEffects::SystemVictory));
    }
    co_await _sys.Player().PlayOneShot(Motion::Joy0);
    co_await Seconds(1.9f);
    if (const auto help = _sys.Dungeon().Master.DungeonClearedHelpId)
        co_await PlayHelpIf(*help, _sys, _sys.Dungeon().CharacterMaster.Id);
    _sys.Play(SoundEffects::PlayerDungeonExit);
    co_await _sys.Player().View().EffectExit();
    co_await Seconds(0.3f);
    co_await ShowDungeonRewardIterator(_sys.Dungeon().FloorNumber);
    ResultAdventure();
}
Routine RunEnds::EscapeDungeonIterator(SkillEscapeDungeonType type) {
    using enum DungeonResultType;
    GameEnd(type == SkillEscapeDungeonType::AllItems         ? EscapeWithAllItems
            : type == SkillEscapeDungeonType::OnlyEquipments ? EscapeWithOnlyEquipments
                                                             : EscapeWithOnlyWeaponAndShield);
    ResultAdventure();
    co_return;
}
void RunEnds::GiveUpDungeon() {
    GameEnd(DungeonResultType::GiveUp);
    ResultAdventure();
}
void RunEnds::QuitDungeon(bool isSaveInterruptionData) {
    if (isSaveInterruptionData)
        SaveInterruptionData(ToInterruptionData(_sys), _sys);
    else if (_sys.Model->DungeonModel && !_sys.IsReplaying())
        _sys.Model->DungeonModel->InterruptionManager.Delete();
    ResultAdventure();
}
bool RunEnds::TryStore() {
    switch (_sys.State()) {
        case GameState::WaitInput:
        case GameState::ChangeInDirection:
        case GameState::DisplayMinimap:
        case GameState::DisplayItemWindow:
        case GameState::DisplayFootItemCommandWindow:
        case GameState::DisplayFootTrapCommandWindow:
        case GameState::DisplayDialog:
        case GameState::ConfirmStairsDialog:
            if (!_result) SaveInterruptionData(ToInterruptionData(_sys), _sys);
            return true;
        case GameState::None:
        case GameState::PostTurnEnd:  // a death is stored as it begins
            return true;
        default:  // a replay, a scene and a floor for tests have nothing to store
            return _sys.IsReplaying() || !_sys.Model->SelectedDungeonMasterId || _sys.Dungeon().FloorNumber < 1;
    }
}
void RunEnds::StoreAfterTurn(const std::function<void()>& dismiss) {
    _sys.PlayTimer.Pause();
    if (TryStore()) return;
    constexpr int kMostTicks = 3600;
    auto& engine = engine::Engine::Current();
    const auto run = RunTask();  // has ended before this object goes
    const int32_t turn = _sys.Dungeon().DungeonTurnCount;
    for (int ticks = 0; ticks < kMostTicks; ticks++) {
        const auto state = _sys.State();
        if (dismiss)
            dismiss();
        else if (state != GameState::Act && state != GameState::TurnEnding_WaitForRunningAct &&
                 state != GameState::NextFloorTransition)
            return;
        engine.Tick();
        if (run.IsCompleted()) return;
        // In the background every turn is stored as it ends.
        if ((_sys.Dungeon().DungeonTurnCount != turn && engine.Device().IsPaused()) || TryStore()) return;
    }
}
Routine RunEnds::ShowDungeonRewardIterator(int32_t floorNumber) {
    if (!_sys.Model->DungeonModel || _sys.IsReplaying()) co_return;
    auto& runs = *_sys.Model->DungeonModel;
    const auto* gift = runs.GetDungeonReward(_sys.Dungeon().CharacterMaster.Id, _sys.Dungeon().Master.Id, floorNumber);
    if (!gift) co_return;
    runs.OpenDungeonReward(gift->Id);
    co_await _sys.Dialogs->OneTimeGiftItem(*gift);
}

void RunEnds::ResultAdventure() {
    _sys.StopTurn(GameState::None);
    _executeTcs.TrySetResult();
}
void RunEnds::Fail(std::exception_ptr error) {
    _sys.StopTurn(GameState::None);
    if (!_executeTcs.TrySetException(error)) engine::Engine::Current().ReportUnhandledException(error);
}

// One line about how the run ended.
namespace {
std::string GetAdventureResultContent(DungeonResultType type, const MainSystem& sys) {
    using enum DungeonResultType;
    const auto& masters = sys.MasterGetter().Masters;
    const int32_t source = sys.Player().DeathReason.SourceMasterId;
    using Texts = TermDefinition::AdventureResultDetailDialog;
    const auto describe = [&](const std::string& format, std::string_view culprit = {}) {
        return Format(format, sys.Dungeon().Master.DungeonName, sys.Dungeon().FloorNumber.Value(), culprit);
    };
    const auto nameOf = [](const auto* master) { return master ? std::string_view(master->Name) : std::string_view(); };
    if (type == GameClear) return describe(Texts::ClearDungeonFormat());
    if (type == GiveUp || type == GiveUpInPuzzle) return {};
    if (type != GameOver) return describe(Texts::EscapeDungeonFormat());
    switch (sys.Player().DeathReason.Type) {
        case CauseType::Poison:
            return describe(Texts::PoisonDefeatPlayerFormat());
        case CauseType::PlayerSelfDestruction:
            return describe(Texts::DefeatPlayerFormat(), RunTexts::SelfDestruction());
        case CauseType::Enemy:
            return describe(Texts::EnemyDefeatPlayerFormat(), nameOf(masters.GetEnemy(source)));
        case CauseType::Trap:
            return describe(Texts::TrapDefeatPlayerFormat(), nameOf(masters.GetTrap(source)));
        case CauseType::ItemMagic:
            return describe(Texts::MagicDefeatPlayerFormat(), nameOf(masters.GetItem(source)));
        case CauseType::ItemPotion:
            return describe(Texts::PotionDefeatPlayerFormat(), nameOf(masters.GetItem(source)));
        case CauseType::ItemWand:
            return describe(Texts::WandDefeatPlayerFormat(), nameOf(masters.GetItem(source)));
        case CauseType::ItemFood:
            return describe(Texts::FoodDefeatPlayerFormat(), nameOf(masters.GetItem(source)));
        case CauseType::Hunger:
            return describe(Texts::HungerDefeatPlayerFormat());
        default:
            return describe(Texts::DefeatPlayerFormat());
    }
}
}  // namespace

// The result is stored before the suspended run is deleted, so that one of them exists at every moment.
void RunEnds::GameEnd(DungeonResultType type) {
    if (_sys.IsReplaying()) return;  // a replay stores nothing
    _sys.PlayTimer.Pause();
    _result = DungeonResultData{
        .Version = kRecordVersion,
        .ResultType = type,
        .DungeonId = _sys.Dungeon().Master.Id,
        .DungeonTurnCount = _sys.Dungeon().DungeonTurnCount,
        .FloorTurnCount = _sys.Dungeon().FloorTurnCount,
        .FloorNumber = _sys.Dungeon().FloorNumber,
        .ElapsedTime = _sys.PlayTimer.ElapsedSeconds(),
        .LapRecordsSeconds = _sys.Dungeon().LapRecordsSeconds,
        .IsStartFromCheckpoint = _sys.Dungeon().IsStartFromCheckpoint,
        .ResultOutlineMessage = GetAdventureResultContent(type, _sys),
        .PlayerCharacterMasterId = _sys.Dungeon().CharacterMaster.Id,
        .PlayerInterruptionData = _sys.Player().ToInterruptionData(),
        .GalleryAchievements = _sys.AchievementRecorder.GetGalleryAchievements(),
        .InitialItemIdCounter = _sys.Dungeon().InitialItemIdCounter,
        .DungeonReplayData = _sys.ReplayManager.CreateReplayData(type),
    };
    if (!_sys.Model->DungeonModel) return;
    _sys.Model->DungeonModel->DungeonResultManager.Save(*_result);
    _sys.Model->DungeonModel->InterruptionManager.Delete();
}

}  // namespace pelmora
