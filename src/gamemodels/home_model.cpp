#include "gamemodels/home_model.h"

#include <algorithm>

#include "base/random.h"
#include "engine/engine.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/drama.h"
#include "masterdata/dungeon.h"
#include "masterdata/game_setting.h"
#include "masterdata/gift.h"
#include "savedata/sync_repository.h"
#include "savedata/time_service.h"

namespace pelmora {

// ── gifts

std::vector<const GiftMaster*> HomeModel::OneTimeGifts() const {
    std::vector<const GiftMaster*> gifts;
    const auto now = engine::Engine::Current().Date();
    for (const auto* gift : Masters().GiftSettingMaster()->StartingGiftMaster())
        if (!Repository().OpenedOneTimeGiftIds.TryGetItem(gift->Id) && gift->ExpiredDate() > now) gifts.push_back(gift);
    return gifts;
}
void HomeModel::OpenOneTimeGift(int32_t giftMasterId) {
    const auto* gift = Masters().GetGift(giftMasterId);
    if (!gift || Repository().OpenedOneTimeGiftIds.TryGetItem(giftMasterId)) return;
    Parent.ItemModel->AddStorehouseItems(
        gift->Items, {SyncDifferenceItem::Add(&SyncRepository::OpenedOneTimeGiftIds, Id{giftMasterId})});
}

std::optional<HomeModel::DailyGift> HomeModel::TryGetDailyGift() const {
    const auto* gift = Masters().GiftSettingMaster()->DailyGiftMaster();
    const auto now = gift ? Parent.TimeService->GetNtpTime() : std::nullopt;
    const auto opened = Repository().OpenedDailyGiftDateTime.Item();
    if (!now || (!opened.IsNever() && LocalDay(*now) <= LocalDay(opened))) return {};
    return DailyGift{gift, *now};
}
void HomeModel::OpenDailyGift(DateTime dateTime) {
    if (const auto* gift = Masters().GiftSettingMaster()->DailyGiftMaster())
        Parent.ItemModel->AddStorehouseItems(
            gift->Items, {SyncDifferenceItem::Update(&SyncRepository::OpenedDailyGiftDateTime, dateTime)});
}

// ── after a cleared dungeon

bool HomeModel::IsShowReviewRequest(const DungeonMaster& dungeonMaster) const {
    return !Repository().IsReviewed.Item() && dungeonMaster.IsReviewRequest.value_or(false) &&
           Parent.DungeonModel->GetAchievedCount(dungeonMaster.Id) == 1;
}
void HomeModel::SetReviewed() {
    Change({SyncDifferenceItem::Update(&SyncRepository::IsReviewed, true)});
}

const ItemHolder<bool>& HomeModel::IsAcquiredTrophy() const {
    return Repository().IsAcquiredTrophy;
}
bool HomeModel::CanAcquireTrophy() const {
    return !IsAcquiredTrophy().Item() && std::ranges::any_of(Masters().Dungeons(), [&](const DungeonMaster& dungeon) {
        return dungeon.CanAcquireTrophy.value_or(false) && Parent.DungeonModel->GetAchievedCount(dungeon.Id) > 0;
    });
}
void HomeModel::SetAcquireTrophy() {
    Change({SyncDifferenceItem::Update(&SyncRepository::IsAcquiredTrophy, true)});
}

// ── scenes

std::optional<int32_t> HomeModel::NextHintDramaId() {
    return NextDramaId(DramaCategory::Hint);
}
std::optional<int32_t> HomeModel::NextGiftFromFairyDramaId() {
    return NextDramaId(DramaCategory::GiftFromFairy);
}
std::optional<int32_t> HomeModel::NextRancherDramaId() {
    return NextDramaId(DramaCategory::Rancher);
}
std::optional<int32_t> HomeModel::NextDramaId(DramaCategory category) {
    auto& ids = _dramaIds[category];
    const auto* master = Masters().GetDrama(int32_t(category));
    if (ids.empty() && master) {
        for (const auto& drama : master->Dramas) ids.push_back(drama.Id);
        auto random = XorshiftRandom::FromLongSeed(uint64_t(engine::Engine::Current().Now().Ticks));
        Shuffle(ids, random);
    }
    if (ids.empty()) return {};
    const int32_t next = ids.back();
    ids.pop_back();
    return next;
}

}  // namespace pelmora
