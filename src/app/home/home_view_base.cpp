#include "app/home/home_view_base.h"

#include "app/home/dialogs/selection_results.h"
#include "app/shell/change_music.h"
#include "app/shell/credit_title_dialog.h"
#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "app/shell/option_menu_dialog.h"
#include "app/shell/replay_check.h"
#include "app/shell/social_controller.h"
#include "app/storehouse/gift_dialogs.h"
#include "app/storehouse/memories/memories_dialog.h"
#include "app/storehouse/shop_navigation_type.h"
#include "drama/drama_manager.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "gamemodels/character_model.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/home_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/read_models.h"
#include "masterdata/character.h"
#include "masterdata/drama.h"
#include "masterdata/game_setting.h"
#include "platform/analytics.h"
#include "storage/musics.h"
#include "tasks/combinators.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_confirmation_dialog.h"
#include "texts/terms/expedition_detail_dialog.h"
#include "texts/terms/home_page.h"
#include "texts/terms/shop_dialog.h"

namespace pelmora {

Task<DungeonGroupModelParameter> HomeViewBase::AwaitClickDungeonButton(CancellationToken token) const {
    return ToFirstTask(_dungeonButtonClicked, token);
}
Task<ExpeditionResult> HomeViewBase::AwaitExpeditionFinished(CancellationToken token) const {
    return ToFirstTask(_expeditionButtonClicked, token);
}

const DialogModelFactory& HomeViewBase::Dialogs() const {
    return GetDialogModels(*this);
}

// Without an id there is nothing to play.
Task<> HomeViewBase::PlayDramaAsync(DramaCategory category, std::optional<int32_t> id) {
    return id ? PlayDrama(*this, *GetDataBagValue<DramaManager>(*this), category, *id, {}, {}) : CompletedTask();
}

Routine HomeViewBase::GoToRanchIterator() {
    _clickRanchTcs.TrySetResult();
    co_return;
}

// ── characters

Routine HomeViewBase::CharacterSelectionIterator(std::optional<int32_t> dungeonId, std::optional<int32_t> selectedId) {
    using enum CharacterSelectionNavigationType;
    auto& characters = *Game().CharacterModel;
    const int32_t baseId = characters.LatestSelectedCharacterId();
    while (true) {
        const auto result = co_await ShowAsync<CharacterSelectionResult>(
            GetDialogGroup(), Dialogs().CreateCharacterSelection(dungeonId, baseId, selectedId.value_or(baseId)));
        if (result.NavigationType == Changed) characters.SetLatestSelectedCharacterId(result.CharacterId);
        if (result.NavigationType != Medal) break;
        selectedId = result.CharacterId;
        co_await ShowAsync(GetDialogGroup(), Dialogs().CreateHeadgearSelection(result.CharacterId));
    }
    OnCharacterSelected();
}

Routine HomeViewBase::ShowNewCharacterIterator(int32_t characterId) {
    if (co_await ShowAsync(GetDialogGroup(), TermDefinition::HomePage::NewCharacter(), CommonDialogMode::OkCancel))
        co_await CharacterSelectionIterator({}, characterId);
    co_await GetDataBagValue<HelpManager>(*this)->PlayHelpAsync(HelpIdGetter::HomePageCharacterChangeGuide);
}

// ── baggage, dungeons and expeditions

Routine HomeViewBase::ShowItemSelectionDialogIterator(ItemStorageType type) {
    co_await ShowAsync(GetDialogGroup(), Dialogs().CreateHomeItemSelection(type));
}

Routine HomeViewBase::ShowDungeonSelectionDialogIterator() {
    while (true) {
        const auto* dungeon =
            co_await ShowAsync<const DungeonMaster*>(GetDialogGroup(), Dialogs().CreateDungeonSelection());
        if (!dungeon) co_return;
        if (co_await ConfirmDungeonIterator(*dungeon)) co_return;
    }
}

// A puzzle dungeon has its floor selection in place of the confirmation, and is always played by the tutorial's
// character at level 1.
RoutineOf<bool> HomeViewBase::ConfirmDungeonIterator(const DungeonMaster& dungeon) {
    const bool isPuzzle = dungeon.IsPuzzle();
    while (true) {
        const int32_t characterId = isPuzzle ? Game().Masters()->DungeonSettingMaster()->TutorialCharacterMasterId
                                             : ViewModel()->LatestSelectedCharacterMaster().Id;
        const auto dialog = isPuzzle ? Dialogs().CreatePuzzleFloorSelection(dungeon.Id)
                                     : Dialogs().CreateDungeonConfirmation(dungeon.Id, characterId);
        const auto result = co_await ShowAsync<DungeonSelectionResult>(GetDialogGroup(), dialog);
        switch (result.NavigationType) {
            case SelectDungeonNavigationType::Back:
                co_return false;
            case SelectDungeonNavigationType::GoForward:
                _dungeonButtonClicked.OnNext(DungeonGroupModelParameter(dungeon.Id, characterId, result.FloorNumber,
                                                                        isPuzzle ? 1 : result.PlayerLevel));
                co_return true;
            case SelectDungeonNavigationType::StoreHouse:
                co_await ShowItemSelectionDialogIterator(ItemStorageType::Storehouse);
                break;
            case SelectDungeonNavigationType::MyBag:
                co_await ShowItemSelectionDialogIterator(ItemStorageType::Baggage);
                break;
            case SelectDungeonNavigationType::CharacterSelection:
                co_await CharacterSelectionIterator(dungeon.Id);
        }
    }
}

Routine HomeViewBase::ShowExpeditionSelectionDialogIterator() {
    while (!ViewModel()->StorehouseIsFull()) {
        const auto choice =
            co_await ShowAsync<ExpeditionSelectionResult>(GetDialogGroup(), Dialogs().CreateExpeditionSelection());
        if (choice.ExpeditionCount == 0) co_return;
        const auto& master = *choice.ExpeditionMaster;
        if (const auto result = Game().ExpeditionModel->ExecExpedition(master, choice.ExpeditionCount)) {
            GetDataBagValue<IAnalytics>(*this)->CustomEvent("FinishExpedition", master.Id);
            _expeditionButtonClicked.OnNext(*result);
            co_return;
        }
        co_await LackTicketIterator(master);
    }
    if (co_await ShowAsync(GetDialogGroup(), TermDefinition::HomePage::ExpeditionStorehouseIsFull(),
                           CommonDialogMode::OkCancel,
                           {TermDefinition::Common::Close(), TermDefinition::DungeonConfirmationDialog::SortItems()}))
        co_await ShowItemSelectionDialogIterator(ItemStorageType::Storehouse);
}

Routine HomeViewBase::LackTicketIterator(const ExpeditionMaster& master) {
    if (master.RequiredItem->Discriminator() != RequiredItemType::Ticket) {
        co_await ShowAsync(GetDialogGroup(), TermDefinition::ExpeditionDetailDialog::ExceededDailyLimitCount());
        co_return;
    }
    const auto message = Format(TermDefinition::HomePage::LackTicketFormat(),
                                Game().ExpeditionModel->ExpeditionTickets().Item(), master.RequiredTicketCount());
    if (co_await ShowAsync(GetDialogGroup(), message, CommonDialogMode::OkCancel,
                           {TermDefinition::Common::Close(), TermDefinition::Common::BuyInAppPurchases()}))
        co_await ShowShopsIterator();
}

// ── shops and gifts

Routine HomeViewBase::ShowShopDialogIterator() {
    co_await ShowShopsIterator();
    co_await ShowGalleryRewardIterator();
}

// The gold shop, and the medal shop or the baggage when it closes with one of their buttons.
Routine HomeViewBase::ShowShopsIterator() {
    auto next = co_await ShowAsync<ShopNavigationType>(GetDialogGroup(), Dialogs().CreateShop());
    if (next == ShopNavigationType::MedalShop)
        next = co_await ShowAsync<ShopNavigationType>(GetDialogGroup(), Dialogs().CreateMedalShop());
    if (next == ShopNavigationType::MyBag) co_await ShowItemSelectionDialogIterator(ItemStorageType::Baggage);
}

Routine HomeViewBase::ShowGalleryRewardIterator() {
    auto& gallery = *Game().GalleryModel;
    for (const auto* reward : gallery.GetGalleryRewards()) {
        co_await ShowAsync(GetDialogGroup(), std::make_shared<OneTimeGiftItemDialogModel>(*reward->GiftMaster()));
        gallery.OpenGalleryReward(reward->GiftMasterId);
    }
}

// The fairy gives a hint, or the bread when it is due.
Routine HomeViewBase::ShowAcquiredBreadDialogIterator() {
    const auto& model = *ViewModel();
    auto& help = *GetDataBagValue<HelpManager>(*this);
    if (!model.CanAcquisitionBread)
        co_await PlayDramaAsync(DramaCategory::Hint, Game().HomeModel->NextHintDramaId());
    else if (help.ExistsHelp(HelpIdGetter::HomePageFairyTapped))
        co_await help.PlayHelpAsync(HelpIdGetter::HomePageFairyTapped);
    else
        co_await PlayDramaAsync(DramaCategory::GiftFromFairy, Game().HomeModel->NextGiftFromFairyDramaId());

    if (!model.CanAcquisitionBread) co_return;
    if (!Game().ItemModel->AddBread(model.LatestSelectedCharacterMaster().Id)) {
        co_await ShowAsync(GetDialogGroup(), TermDefinition::ShopDialog::BaggageIsFull());
        co_return;
    }
    const auto& bread = *Game().Masters()->DungeonSettingMaster()->BreadItemMaster();
    co_await ShowAsync(GetDialogGroup(), std::make_shared<GotBreadDialogModel>(bread));
    co_await ShowGalleryRewardIterator();
}

// ── memories, options and the trophy

Routine HomeViewBase::ShowMemoriesDialogIterator() {
    const auto group = GetDialogGroup();
    const auto choice = co_await ShowAsync<MemoriesDialogResult>(group, Dialogs().CreateMemories());
    switch (choice) {
        case MemoriesDialogResult::Ranking:
            while (true) {
                const auto id = co_await ShowAsync<std::optional<int32_t>>(group, Dialogs().CreateRankingSelection());
                if (!id) co_return;
                if (co_await ShowRankingSelectionDialogIterator(Dialogs().CreateAdventureResultSelection(*id)))
                    co_return;
            }
        case MemoriesDialogResult::History:
            co_await ShowRankingSelectionDialogIterator(Dialogs().CreateAdventureResultSelection());
            break;
        case MemoriesDialogResult::EnemyGallery:
            co_await ShowAsync(group, Dialogs().CreateGallerySelection(GalleryMasterType::Enemy));
            break;
        case MemoriesDialogResult::ItemGallery:
            co_await ShowAsync(group, Dialogs().CreateGallerySelection(GalleryMasterType::Item));
            break;
        case MemoriesDialogResult::EquipmentGallery:
            co_await ShowAsync(group, Dialogs().CreateGallerySelection(GalleryMasterType::Equipment));
            break;
        case MemoriesDialogResult::Achievements:
            GetDataBagValue<SocialController>(*this)->ShowAchievementsUI();
            break;
        case MemoriesDialogResult::Leaderboards:
            GetDataBagValue<SocialController>(*this)->ShowLeaderboardUI();
            break;
        case MemoriesDialogResult::BattleRecord:
            co_await ShowAsync(group, Dialogs().CreatePlayRecord());
            break;
        case MemoriesDialogResult::Cancel:
            break;
    }
}

RoutineOf<bool> HomeViewBase::ShowRankingSelectionDialogIterator(AnyModel list) {
    const auto result = co_await ShowAsync<std::optional<AdventureResult>>(GetDialogGroup(), list);
    if (!result) co_return false;
    const auto replay = ValidateReplayDataFile(*result, *Game().DungeonModel);
    if (replay.Ok)
        _dungeonButtonClicked.OnNext(DungeonGroupModelParameter(*result));
    else
        co_await ShowAsync(GetDialogGroup(), replay.ErrorMessage);
    co_return replay.Ok;
}

Routine HomeViewBase::ShowOptionMenuDialogIterator() {
    const auto choice = co_await ShowAsync<OptionMenuDialogResult>(GetDialogGroup(), Dialogs().CreateOptionMenu());
    if (choice == OptionMenuDialogResult::Opening)
        _dungeonButtonClicked.OnNext(DungeonGroupModelParameter(DungeonGroupModel::ExecMode::Opening));
    if (choice == OptionMenuDialogResult::BackStartup) _startUpTcs.TrySetResult();
}

// The credits roll before the scene, the first time only.
Routine HomeViewBase::ShowTrophyIterator() {
    constexpr int32_t dramaId = 1, anyCharacter = 0;
    ChangeMusic(*this, GetPlayList(Musics::BgmTitle), TimeSpan::FromMilliseconds(500));
    if (Game().ReadDramaModel->IsUnread(DramaCategory::Trophy, dramaId, anyCharacter)) {
        co_await ShowAsync(GetDialogGroup(), std::make_shared<CreditTitleDialogModel>(true));
        Game().ReadDramaModel->SetDramaAsRead(DramaCategory::Trophy, dramaId, anyCharacter);
    }
    co_await PlayDramaAsync(DramaCategory::Trophy, dramaId);
    ChangeMusic(*this, GetPlayList(Musics::BgmHome));
}

}  // namespace pelmora
