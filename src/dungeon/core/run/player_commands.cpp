#include "dungeon/core/run/player_commands.h"

#include "dungeon/actors/acts/act_item.h"
#include "dungeon/actors/acts/act_mimic.h"
#include "dungeon/actors/acts/act_player.h"
#include "dungeon/actors/acts/act_trap.h"
#include "dungeon/actors/acts/act_walk.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/lists.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/dungeon_menus.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/key_pad.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

template <class T, class... Args>
void PlayerCommands::Do(Args&&... args) {
    _sys.AddAct(std::make_unique<T>(_sys.Player(), std::forward<Args>(args)...));
    _sys.ChangeGameState(GameState::Act);
}

// A command was refused. The player gives another one; a replay ends there (Playback).
void PlayerCommands::AskAgain() {
    if (!_sys.IsReplaying()) _sys.ChangeGameState(GameState::WaitInput);
}

namespace {
bool IsWaitingForCommand(GameState state) {
    using enum GameState;
    return state == WaitInput || state == ReplayWaiting || state == DisplayItemWindow ||
           state == DisplayFootItemCommandWindow || state == DisplayFootTrapCommandWindow;
}
}  // namespace

void PlayerCommands::Execute(const PlayerActRecord& command) {
    using enum PlayerActType;
    if (!IsWaitingForCommand(_sys.State())) return;
    auto& player = _sys.Player();
    const auto own = [&](int32_t id) { return player.GetItem(id); };
    const auto foot = FindFieldItem(player.Loc(), _sys);
    if (command.Type == Move || command.Type == MoveButShadowbind) return ExecutePlayerMove(command.Dir);

    player.Dir = command.Dir;
    switch (command.Type) {
        case Stepping:
            return ExecutePlayerStepping();
        case Attack:
        case Swing:
            return ExecutePlayerAttack();  // decides again between an attack and a swing
        case None:                         // a talk: all that matters is that its turn passes
            return ExecutePlayerStay();

        // ── these need something that may be gone: then nothing happens
        case UseOwnItem:
        case ApplyOwnItemByOwnItem:
            if (const auto item = own(command.Arg1)) ExecutePlayerUseItem(item, own(command.Arg2));
            return;
        case UseFootItem:
        case ApplyOwnItemByFootItem:
            if (foot) ExecutePlayerUseFootItem(foot, own(command.Arg1));
            return;
        case PutOwnItem:
            if (const auto item = own(command.Arg1)) ExecutePlayerPutItem(item);
            return;
        case ThrowOwnItem:
        case ThrowOwnItem2:
            if (const auto item = own(command.Arg1)) ExecutePlayerThrowItem(item, command.Arg2 != 0);
            return;
        case ThrowFootItem:
        case ThrowFootItem2:
            if (foot) ExecutePlayerThrowFootItem(foot, command.Arg1 != 0);
            return;
        case TakeFootItem:
            if (foot) Do<ActPlayerTakeFootItem>(foot->Item, foot);
            return;
        case SwapFootItem:
            if (const auto item = own(command.Arg1); item && foot) ExecutePlayerSwapItem(item, foot);
            return;
        case ShootArrow:
            if (command.Arg2 == int(ShootArrowCauseType::Equipped)) return ExecutePlayerShoot();
            if (command.Arg2 == int(ShootArrowCauseType::FootPlaced)) {
                if (const auto item = FindFieldItemById(command.Arg1, _sys)) ExecutePlayerThrowFootItem(item, false);
            } else if (command.Arg2 == int(ShootArrowCauseType::Owned)) {
                if (const auto item = own(command.Arg1)) ExecutePlayerThrowItem(item, false);
            }
            return;
        case FireTrapByFootCommand:
            if (const auto trap = FindFieldTrap(player.Loc(), _sys)) Do<ActPlayerFireTrap>(trap, true);
            return;
        case IdentifyOwnItemByOwnItem:
            if (const auto used = own(command.Arg1), target = own(command.Arg2); used && target)
                ExecutePlayerIdentifyItem(used, target, nullptr);
            return;
        case IdentifyOwnItemByFootItem:
            if (const auto target = own(command.Arg1); target && foot)
                ExecutePlayerIdentifyItem(foot->Item, target, foot);
            return;
        case IdentifyFootItemByOwnItem:
            if (const auto used = own(command.Arg1); used && foot) ExecutePlayerIdentifyFootItem(used, foot);
            return;
        case EncounterMimic:  // also by a step, for which a confused player draws the direction
            if (const auto item = FindFieldItemById(command.Arg1, _sys))
                item == foot ? Do<ActPlayerEncounterMimic>(item) : ExecutePlayerMove(command.Dir);
            return;
        default:
            return;
    }
}

// ── walking and striking

void PlayerCommands::ExecutePlayerMove(Dir dir) {
    auto& player = _sys.Player();
    const auto isFree = [&](Dir d) {
        return _sys.Floor().CanAdvance(player.Loc(), d, false) && !FindEnemy(player.Loc().Forward(d), _sys);
    };
    if (player.IsStatus(StatusType::Confusion)) {
        std::vector<Dir> open;
        std::ranges::copy_if(Dirs::All, std::back_inserter(open), isFree);
        if (open.empty()) return;
        dir = ChooseOne(open, _sys.Random());
    }
    if (!isFree(dir)) return player.PlayWalk(dir);  // only turns
    if (player.IsStatus(StatusType::Shadowbind)) return Do<ActPlayerMoveButShadowbind>(dir);

    const Loc next = player.Loc().Forward(dir);
    const auto item = FindFieldItem(next, _sys);
    if (item && item->Item->IsMimic()) {
        player.PlayWalk(dir);
        return Do<ActPlayerEncounterMimic>(item);
    }
    _sys.DashAndStep->OnPlayerMovesTo(next);
    const bool isDash = _sys.KeyPad().IsDashMode && _sys.ReplayManager.IsRecording();
    _sys.Config.WalkingDuration = _sys.Config.GetWalkingDuration(isDash ? WalkingMode::Dash : WalkingMode::Walking);
    _sys.AddAct(std::make_unique<ActPlayerMove>(player, dir, item));

    if (const auto trap = FindFieldTrap(next, _sys)) {
        if (player.Guard(AbilityType::NoEffectTrap, _sys.Random()) || !_sys.IsFire(trap->Master.FireProbability))
            _sys.AddAct(std::make_unique<ActPlayerMissFireTrap>(player, trap));
        else
            _sys.AddAct(std::make_unique<ActPlayerFireTrap>(player, trap, false));
    }
    if (const auto tips = FindFieldTips(next, _sys); tips && _sys.ReplayManager.IsRecording())
        _sys.AddAct(std::make_unique<ActPlayerShowTips>(player, tips));
    _sys.AddEnemyActs(next);  // so that everybody walks at once
    _sys.ChangeGameState(GameState::Act);
}

void PlayerCommands::ExecutePlayerAttack() {
    auto& player = _sys.Player();
    if (player.IsStatus(StatusType::Confusion)) player.Dir = Dirs::RandomDir(_sys.Random());
    auto* enemy = FindEnemy(player.Front(), _sys);
    if (!enemy || !player.IsReachAttack(player.Dir)) return Do<ActPlayerSimple>(SimpleAct::Swing);
    auto* npc = dynamic_cast<Npc*>(enemy);
    if (!npc) return Do<ActPlayerAttack>(*enemy);
    _sys.AddAct(npc->Answer(player));
    _sys.ChangeGameState(GameState::Act);
}

void PlayerCommands::ExecutePlayerStay() {
    Do<ActPlayerSimple>(SimpleAct::Stay);
}
void PlayerCommands::ExecutePlayerSleeping() {
    Do<ActPlayerSimple>(SimpleAct::Sleeping);
}
void PlayerCommands::ExecutePlayerStepping() {
    _sys.Config.WalkingDuration = _sys.Config.GetWalkingDuration(WalkingMode::Stepping);
    Do<ActPlayerSimple>(SimpleAct::Stepping);
}

// ── using items

namespace {
bool ValidateCanUseItem(MainSystem& sys, const DungeonItem& item, bool isFromIdentifyCommand) {
    const auto refuse = [&](Term term, const auto&... args) {
        sys.Message(term, args...);
        return false;
    };
    if (sys.IsReplaying()) return true;
    const bool isMagic = item.IsType(ItemCategoryType::Magic);
    if (isMagic && sys.Player().IsBlindness()) return refuse(RunTexts::CanNotUseMagic);
    if (sys.Player().IsStatus(StatusType::Seal)) {
        if (isMagic && isFromIdentifyCommand) return refuse(RunTexts::CanNotUseMagic);
        constexpr std::pair<ItemCategoryType, Term> kSealed[] = {
            {ItemCategoryType::Food, RunTexts::CanNotUseFoodMessageFormat},
            {ItemCategoryType::Potion, RunTexts::CanNotUsePotionMessageFormat},
            {ItemCategoryType::Crystal, RunTexts::CanNotUseCrystalMessageFormat},
            {ItemCategoryType::Magic, RunTexts::CanNotUseMagicMessageFormat}};
        for (const auto& [type, term] : kSealed)
            if (item.IsType(type)) return refuse(term, item.DisplayNameWithColor());
    }

    const auto& weapon = sys.Player().EquippedWeapon;
    const auto& shield = sys.Player().EquippedShield;
    const auto canUpgrade = [&](const ItemRef& equipment, Term notEquipped) {
        if (!equipment) return item.IsUnidentified() || refuse(notEquipped);
        return equipment->CanUpgradeStrength() ||
               refuse(RunTexts::UpgradeLimitMessageFormat, equipment->DisplayNameWithColor());
    };
    switch (item.Skill().SkillId()) {
        case SkillType::UpgradeEquippedWeapon:
            return canUpgrade(weapon, RunTexts::NotEquippedWeaponMessage);
        case SkillType::UpgradeEquippedSheild:
            return canUpgrade(shield, RunTexts::NotEquippedShieldMessage);
        case SkillType::CrystalNoEffectDowngradeEquippedShield:
            if (!shield) return refuse(RunTexts::NotEquippedShieldMessage);
            return shield->GetAbilitySumValue(AbilityType::NoEffectDowngradeEquippedShield) < 100 ||
                   refuse(RunTexts::OverlappedEffectMessage);
        default:
            return true;
    }
}
}  // namespace

void PlayerCommands::ExecutePlayerUseItem(ItemRef item, ItemRef target) {
    if (!ValidateCanUseItem(_sys, *item, false)) return AskAgain();
    if (item->Skill().Kind().ExecuteType == SkillExecuteType::TargetSelection)
        return UseOnTarget(item, nullptr, target);
    if (item->CanEquip()) return Do<ActPlayerEquipItem>(item);
    if (item->IsWand()) return Do<ActPlayerUseWand>(item);
    Do<ActPlayerUseItem>(item, nullptr, nullptr);
}
void PlayerCommands::ExecutePlayerUseFootItem(FieldItemRef foot, ItemRef target) {
    const auto item = foot->Item;
    if (!ValidateCanUseItem(_sys, *item, false)) return AskAgain();
    if (item->Skill().Kind().ExecuteType == SkillExecuteType::TargetSelection) return UseOnTarget(item, foot, target);
    using enum ItemCategoryType;
    const bool isUsableThere = item->IsTypeAny(Food, Potion, Magic, Wand, Crystal);
    if (!isUsableThere) return AskAgain();  // it has to be picked up first
    AcquiredItem(*item, _sys);
    if (item->IsWand()) return Do<ActPlayerUseWand>(item, foot);
    Do<ActPlayerUseItem>(item, foot, nullptr);
}

// An item that needs a target asks for one, unless the command has named it.
void PlayerCommands::UseOnTarget(ItemRef item, FieldItemRef foot, ItemRef target) {
    if (!target && _sys.IsReplaying()) return;
    if (!target) return _sys.StartCoroutine(_sys.Menus->SelectTargetAndUse(item, foot));
    if (item->HasSkill(SkillType::IdentifyItem)) return ExecutePlayerIdentifyItem(item, target, foot);
    if (foot) AcquiredItem(*item, _sys);
    Do<ActPlayerUseItem>(item, foot, target);
}

void PlayerCommands::ExecutePlayerIdentifyItem(ItemRef used, ItemRef target, FieldItemRef usedFootItem) {
    if (!ValidateCanUseItem(_sys, *used, true)) return AskAgain();
    if (usedFootItem) AcquiredItem(*used, _sys);
    Do<ActPlayerIdentifyItem>(used, usedFootItem, target, false);
}
void PlayerCommands::ExecutePlayerIdentifyFootItem(ItemRef used, FieldItemRef target) {
    if (!ValidateCanUseItem(_sys, *used, true)) return AskAgain();
    Do<ActPlayerIdentifyItem>(used, nullptr, target->Item, true);
}

// ── throwing and shooting

void PlayerCommands::ExecutePlayerThrowItem(ItemRef item, bool isHitFeedInReplay) {
    if (!item->IsArrow()) return Do<ActPlayerThrowItem>(item, nullptr, isHitFeedInReplay);
    const int32_t id = item->Id;
    Do<ActPlayerShoot>(_sys.Player().TakeOne(item), ShootArrowCauseType::Owned, id);
}
void PlayerCommands::ExecutePlayerThrowFootItem(FieldItemRef foot, bool isHitFeedInReplay) {
    const auto item = foot->Item;
    if (!item->IsArrow()) return Do<ActPlayerThrowItem>(item, foot, isHitFeedInReplay);
    const int32_t id = item->Id;
    if (item->Value() == 1) RemoveFieldItem(foot, _sys);
    Do<ActPlayerShoot>(item->Value() == 1 ? item : item->RemoveOne(_sys), ShootArrowCauseType::FootPlaced, id);
}
void PlayerCommands::ExecutePlayerShoot() {
    const auto arrows = _sys.Player().EquippedArrow;
    if (!arrows) {
        _sys.Play(SoundEffects::EffectEmptyAction);
        return _sys.Message(RunTexts::YouAreNotEquippedWithArrows);
    }
    const int32_t id = arrows->Id;
    Do<ActPlayerShoot>(_sys.Player().TakeOne(arrows), ShootArrowCauseType::Equipped, id);
}

// ── between the bag and the floor

void PlayerCommands::ExecutePlayerPutItem(ItemRef item) {
    if (CanPlaceItem(_sys.Player().Loc(), _sys)) return Do<ActPlayerPutItem>(item);
    _sys.Message(RunTexts::CanNotPutItem);
    AskAgain();
}
void PlayerCommands::ExecutePlayerSwapItem(ItemRef item, FieldItemRef foot) {
    if (foot->Item->IsMimic()) return Do<ActPlayerEncounterMimic>(foot);
    if (!foot->Item->IsGold()) return Do<ActPlayerSwapFootItem>(item, foot);
    _sys.Message(RunTexts::CanNotSwapGold);
    AskAgain();
}

}  // namespace pelmora
