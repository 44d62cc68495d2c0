#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/key_pad.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "gamemodels/option_model.h"
#include "masterdata/expedition.h"
#include "masterdata/skill_type.h"

namespace pelmora {

Task<> MainSystem::StartDungeonAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token) {
    return Begin(std::move(model), {}, InitializeDungeonIterator(), std::move(token));
}
Task<> MainSystem::ContinueDungeonAsync(std::shared_ptr<DungeonPageModel> model, const PackedInterruptionData& record,
                                        CancellationToken token) {
    const auto& data = record.DungeonInterruptionData.value();
    model->SelectedDungeonMasterId = data.DungeonId;
    model->SelectedCharacterMasterId = data.PlayerCharacterMasterId;
    model->OnBaggageTakenIn();  // the program may have been killed before it emptied the home's baggage
    return Begin(std::move(model), pelmora::ReplayManager(record.DungeonReplayInterruptionData), RestoreFloor(data),
                 std::move(token));
}
Task<> MainSystem::ReplayDungeonAsync(std::shared_ptr<DungeonPageModel> model, pelmora::ReplayManager replay,
                                      CancellationToken token) {
    if (_keyPad->IsDashMode) _keyPad->ToggleDashButton();
    auto start = RestoreFloor(replay.Start());
    return Begin(std::move(model), std::move(replay), std::move(start), std::move(token));
}
Task<> MainSystem::StartExpeditionAsync(std::shared_ptr<DungeonPageModel> model, ExpeditionResult result,
                                        CancellationToken token) {
    return Begin(std::move(model), {}, PresentIterator(MoveExpeditionFloor(std::move(result))), std::move(token));
}
Task<> MainSystem::StartOpeningAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token) {
    return Begin(std::move(model), {}, PresentIterator(MoveOpeningFloor()), std::move(token));
}

Task<> MainSystem::Begin(std::shared_ptr<DungeonPageModel> model, pelmora::ReplayManager replay, Routine start,
                         CancellationToken token) {
    Model = std::move(model);
    ReplayManager = std::move(replay);
    NavigationToken = std::move(token);
    _executeTcs = {};
    _result.reset();
    _subscriptions.Clear();
    _subscriptions += Register(NavigationToken, _executeTcs);
    _subscriptions += engine::Engine::Current().Device().Paused().Subscribe(
        [this](bool isPaused) { isPaused ? _playTimer.Pause() : _playTimer.Continue(); });
    _subscriptions += _keyPad->AiDashModeChanged.Subscribe([this] { SetupAutoDashMode(!_keyPad->IsAIDashMode); });
    if (const auto* options = Model->OptionModel) {
        _subscriptions += options->IsLeftHanded.Subscribe([this](bool is) { _keyPad->SetupKeyPad(is); });
        _subscriptions +=
            options->IsDashModeDisabled.Subscribe([this](bool is) { _keyPad->SetupDashModeDisabled(is); });
    }
    const auto end = RunTask();
    StartCoroutine(std::move(start));
    return end;
}

Routine MainSystem::InitializeDungeonIterator() {
    const auto& masters = _masterGetter->Masters;
    const auto* dungeon = masters.GetDungeon(Model->SelectedDungeonMasterId);
    const auto* character = masters.GetCharacter(Model->SelectedCharacterMasterId);
    if (!dungeon || !character) throw std::invalid_argument("there is no such dungeon or character");
    const auto now = engine::Engine::Current().Now();
    const auto floorSeed = Model->Seed.value_or(uint32_t(now.Ticks / TimeSpan::kTicksPerMillisecond));
    auto run = std::make_unique<pelmora::Dungeon>(
        *dungeon, *character, int32_t(floorSeed),
        Model->Seed ? XorshiftRandom::FromSeed(*Model->Seed) : XorshiftRandom::FromLongSeed(uint64_t(now.Ticks)));
    run->IsStartFromCheckpoint = Model->PlayerLevel != 1 && !run->IsBossRush();
    for (const auto& item : Model->BaggageItems)
        run->InitialItemIdCounter = std::max(run->InitialItemIdCounter, item.Id + 1);
    SetDungeon(std::move(run));

    std::vector<ItemRef> items;
    for (const auto& item : Model->BaggageItems)
        if (const auto* master = masters.GetItem(item.ItemMasterId))
            items.push_back(ItemFactory.CreateFromItem(item, *master));
    SetPlayer(PlayerFactory::Create(*this, *character, Loc::Zero, Model->PlayerLevel, items.empty()));
    _player->SetVisible(false);  // until there is a floor to stand on
    co_await InitializePlayerIterator(items, false);
    for (const auto& item : items) _player->IdentifyItemDirectly(*item);  // items from home are identified

    _playTimer.Reset();
    _playTimer.Start();
    MoveNextFloor(Model->SelectedFloorNumber, {.IsJustArrivedFromHome = true});
}

// An expedition or the opening has a floor and a player, but no dungeon of its own.
Routine MainSystem::PresentIterator(Routine scene) {
    const auto& masters = _masterGetter->Masters;
    const auto now = engine::Engine::Current().Now();
    SetDungeon(std::make_unique<pelmora::Dungeon>(masters.Dungeons().at(0), masters.Characters().at(0),
                                                  int32_t(now.Ticks / TimeSpan::kTicksPerMillisecond),
                                                  XorshiftRandom::FromLongSeed(uint64_t(now.Ticks))));
    SetPlayer(PlayerFactory::Create(*this, masters.Characters()[0], Loc::Zero, 1, false));
    co_await InitializePlayerIterator({}, false);
    co_await scene;
}

Routine MainSystem::InitializePlayerIterator(std::vector<ItemRef> items, bool isFromInterruption) {
    co_await NextFrame();
    _player->ResetEquipment();
    _player->InitItems(items);
    for (const auto& item : items)
        if (item->CanEquip() && std::ranges::count(Model->EquippedItemIds, item->Id)) _player->Equip(item);
    if (Model->EquippedHeadgear) _player->EquipHeadgear(*Model->EquippedHeadgear);
    if (!isFromInterruption) _player->SetupReinforcementByAbility();
    SubscribeHelps();

    SetupAutoDashMode(!Model->OptionModel || Model->OptionModel->DefaultIsAutoDash);
}

// Reserves help when its moment comes.
void MainSystem::SubscribeHelps() {
    const auto onHp = [this] {
        if (_gameState == GameState::Act && _player->IsAlertHp() && _player->FindItem(SkillType::CureHp, true))
            ReserveHelpIf(GameState::TurnEnded, HelpIdGetter::PlayerHpAlert);
    };
    const auto onSatiety = [this] {
        if (_player->IsAlertSatiety() && _player->HasItem(ItemCategoryType::Food))
            ReserveHelpIf(_gameState == GameState::Act ? GameState::Act : GameState::TurnEnded,
                          HelpIdGetter::PlayerSatietyAlert);
    };
    _subscriptions += _player->HpData.Changed().Subscribe([=](const auto&) { onHp(); });
    _subscriptions += _player->SatietyData.Changed().Subscribe([=](const auto&) { onSatiety(); });
    _subscriptions += _player->ObserveItemAdd.Subscribe([=, this](const ItemRef& item) {
        if (_gameState != GameState::Act) return;
        if (item->IsUnidentified())
            ReserveHelpIf(GameState::Act, HelpIdGetter::UnidentifiedItemGot);
        else
            ReserveItemGuideHelp(*item, GameState::Act);
        if (item->HasSkill(SkillType::CureHp)) onHp();
        if (item->IsType(ItemCategoryType::Food)) onSatiety();
    });
}

}  // namespace pelmora
