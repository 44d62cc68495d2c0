#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/motion.h"
#include "gamemodels/dungeon_model.h"
#include "masterdata/expedition.h"
#include "masterdata/gift.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/trap.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"
#include "texts/terms/adventure_result_detail_dialog.h"
#include "texts/terms/continuation.h"

namespace pelmora {

// ── death

void MainSystem::StartPlayerDeath() {
    const auto potion = _player->FindItem(SkillType::Revive);
    if (_dungeon->IsTutorial()) return StartCoroutine(PlayerDieAndReviveInTutorial());
    if (_dungeon->IsPuzzle()) return StartCoroutine(PlayerDieAndRetryInPuzzle());
    if (potion) return StartCoroutine(PlayerDieAndReviveByPotion(potion));
    if (_player->ContinueCount < _dungeon->Master.MaxContinueCount())
        return StartCoroutine(IsReplaying() ? PlayerDieAndContinueConfirmationInReplay()
                                            : PlayerDieAndContinueConfirmation());
    GameEnd(DungeonResultType::GameOver);
    StartCoroutine(PlayerDieIterator(true));
}

Routine MainSystem::DieAction(bool isEnemyHouseVisited) {
    _player->InitializationAtRevive(isEnemyHouseVisited);
    Play(SoundEffects::PlayerDie);
    return _player->ActionDie();
}

Routine MainSystem::PlayerDieAndReviveInTutorial() {
    co_await DieAction(false);
    co_await PlayHelpIf(HelpIdGetter::PlayerDiedAndReviveInTutorial);
    co_await ReviveInternal();
}
Routine MainSystem::PlayerDieAndReviveByPotion(ItemRef potion) {
    _player->RemoveItem(*potion);
    co_await DieAction(_floor->IsEnteredEnemyHouse());
    Message(RunTexts::PlayerRevivedFormat, potion->DisplayNameWithColor(), _player->Name());
    co_await ReviveInternal();
}
Routine MainSystem::PlayerDieAndRetryInPuzzle() {
    co_await DieAction(false);
    if (IsReplaying()) {  // a replay asks nothing
        co_await TerminateReplay();
    } else if (co_await Ask(RunTexts::ConfirmRetryPuzzle)) {
        MoveNextFloor(_dungeon->FloorNumber);
    } else {
        GameEnd(DungeonResultType::GiveUpInPuzzle);
        ResultAdventure();
    }
}
Routine MainSystem::PlayerDieAndContinueConfirmation() {
    co_await DieAction(_floor->IsEnteredEnemyHouse());
    const int32_t left = _dungeon->Master.MaxContinueCount() - _player->ContinueCount;
    if (co_await ShowBox(Format(TermDefinition::Continuation::ConfirmFormat(), left), CommonDialogMode::OkCancel)) {
        _player->IncreaseContinueCount();
        ReplayManager.AddPlayerActRecord({PlayerActType::Continued, Dir::S});
        co_await ReviveInternal();
    } else {
        GameEnd(DungeonResultType::GameOver);
        co_await PlayerDieIterator(false);
    }
}

Routine MainSystem::ReviveInternal() {
    UpdateEnemyVisible();
    UpdateFieldItemVisible();
    UpdateFieldTrapVisible();
    UpdateMinimap();
    co_await _player->View().EffectRevive(*this);
    _player->Revive();
    SaveInterruptionData(ToInterruptionData());
    _player->PlayWalk();
    ChangeGameState(GameState::TurnStart);
}

Routine MainSystem::PlayerDieIterator(bool isPlayDieAnimation) {
    _player->RemoveStatusAll(int32_t(StatusType::RevealEnemy));
    if (isPlayDieAnimation) {
        Play(SoundEffects::PlayerDie);
        co_await _player->ActionDie();
    }
    co_await PlayHelpIf(_dungeon->IsTutorial() ? HelpIdGetter::PlayerDiedInTutorial : HelpIdGetter::PlayerDied);
    ResultAdventure();
}

// ── the other ends

Routine MainSystem::CompleteDungeonIterator() {
    GameEnd(DungeonResultType::GameClear);
    if (Audio) {
        co_await FadeOut(*this, AudioCategories::Bgm);
        PlayExclusive(*this, GetPlayList(SoundEffects::SystemVictory));
    }
    co_await _player->PlayOneShot(Motion::Joy0);
    co_await Seconds(1.9f);
    if (const auto help = _dungeon->Master.DungeonClearedHelpId)
        co_await PlayHelpIf(*help, _dungeon->CharacterMaster.Id);
    Play(SoundEffects::PlayerDungeonExit);
    co_await _player->View().EffectExit();
    co_await Seconds(0.3f);
    co_await ShowDungeonRewardIterator(_dungeon->FloorNumber);
    ResultAdventure();
}
Routine MainSystem::EscapeDungeonIterator(SkillEscapeDungeonType type) {
    using enum DungeonResultType;
    GameEnd(type == SkillEscapeDungeonType::AllItems         ? EscapeWithAllItems
            : type == SkillEscapeDungeonType::OnlyEquipments ? EscapeWithOnlyEquipments
                                                             : EscapeWithOnlyWeaponAndShield);
    ResultAdventure();
    co_return;
}
void MainSystem::GiveUpDungeon() {
    GameEnd(DungeonResultType::GiveUp);
    ResultAdventure();
}
void MainSystem::QuitDungeon(bool isSaveInterruptionData) {
    if (isSaveInterruptionData)
        SaveInterruptionData(ToInterruptionData());
    else if (Model->DungeonModel && !IsReplaying())
        Model->DungeonModel->InterruptionManager.Delete();
    ResultAdventure();
}
Routine MainSystem::ShowDungeonRewardIterator(int32_t floorNumber) {
    if (!Model->DungeonModel || IsReplaying()) co_return;
    auto& runs = *Model->DungeonModel;
    const auto* gift = runs.GetDungeonReward(_dungeon->CharacterMaster.Id, _dungeon->Master.Id, floorNumber);
    if (!gift) co_return;
    runs.OpenDungeonReward(gift->Id);
    co_await Dialogs->OneTimeGiftItem(*gift);
}
Routine MainSystem::ShowExpeditionResultDialogIterator(std::vector<ExpeditionReward> rewards) {
    co_await Dialogs->ExpeditionResult(std::move(rewards));
}

void MainSystem::ResultAdventure() {
    _actUpdater->Clear();
    _gameState = GameState::None;
    _executeTcs.TrySetResult();
}

// The result is stored before the suspended run is deleted, so that one of them exists at every moment.
void MainSystem::GameEnd(DungeonResultType type) {
    if (IsReplaying()) return;  // a replay stores nothing
    _playTimer.Pause();
    _result = DungeonResultData{
        .Version = kRecordVersion,
        .ResultType = type,
        .DungeonId = _dungeon->Master.Id,
        .DungeonTurnCount = _dungeon->DungeonTurnCount,
        .FloorTurnCount = _dungeon->FloorTurnCount,
        .FloorNumber = _dungeon->FloorNumber,
        .ElapsedTime = _playTimer.ElapsedSeconds(),
        .LapRecordsSeconds = _dungeon->LapRecordsSeconds,
        .IsStartFromCheckpoint = _dungeon->IsStartFromCheckpoint,
        .ResultOutlineMessage = GetAdventureResultContent(type),
        .PlayerCharacterMasterId = _dungeon->CharacterMaster.Id,
        .PlayerInterruptionData = _player->ToInterruptionData(),
        .GalleryAchievements = AchievementRecorder.GetGalleryAchievements(),
        .InitialItemIdCounter = _dungeon->InitialItemIdCounter,
        .DungeonReplayData = ReplayManager.CreateReplayData(type),
    };
    if (!Model->DungeonModel) return;
    Model->DungeonModel->DungeonResultManager.Save(*_result);
    Model->DungeonModel->InterruptionManager.Delete();
}

std::string MainSystem::GetAdventureResultContent(DungeonResultType type) const {
    using enum DungeonResultType;
    const auto& masters = _masterGetter->Masters;
    const int32_t source = _player->DeathReason.SourceMasterId;
    using Texts = TermDefinition::AdventureResultDetailDialog;
    const auto describe = [&](const std::string& format, std::string_view culprit = {}) {
        return Format(format, _dungeon->Master.DungeonName, _dungeon->FloorNumber.Value(), culprit);
    };
    const auto nameOf = [](const auto* master) { return master ? std::string_view(master->Name) : std::string_view(); };
    if (type == GameClear) return describe(Texts::ClearDungeonFormat());
    if (type == GiveUp || type == GiveUpInPuzzle) return {};
    if (type != GameOver) return describe(Texts::EscapeDungeonFormat());
    switch (_player->DeathReason.Type) {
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

}  // namespace pelmora
