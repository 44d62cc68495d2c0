#pragma once
#include "base/date_time.h"
#include "base/record.h"
#include "masterdata/condition.h"
#include "masterdata/drama_actor.h"

namespace pelmora {

// Who brings a gift, and with which words.
struct GiftGuideInfo {
    DramaActorDisplay Actor;
    std::string Message;
    FIELDS(Actor, Message)
    REQUIRED(Actor)
};

struct GiftMaster {
    int32_t Id = 0;
    std::string Name;
    std::vector<RewardItem> Items;
    std::optional<DateTime> ExpiredDateInternal;
    pelmora::GiftGuideInfo GiftGuideInfo;
    std::string Memo;
    FIELDS(Id, Name, Items, ExpiredDateInternal, GiftGuideInfo, Memo)
    REQUIRED(Items, GiftGuideInfo)
    DateTime ExpiredDate() const { return ExpiredDateInternal.value_or(DateTime::Latest); }
};

// The gift for those who play this character.
struct GiftForEachCharacter {
    int32_t CharacterMasterId = 0;
    int32_t GiftMasterId = 0;
    FIELDS(CharacterMasterId, GiftMasterId)
    MASTERS
    const pelmora::GiftMaster* GiftMaster() const;
};

}  // namespace pelmora
