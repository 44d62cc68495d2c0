// The player's acts with items. Most take an item of the baggage or the one underfoot; for the latter, `foot` is its
// field item.
#pragma once
#include "dungeon/actors/acts/act_player.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "savedata/player_act_type.h"

namespace pelmora {

class ActPlayerItemBase : public ActPlayerBase {
public:
    ActPlayerItemBase(pelmora::Player& player, ItemRef item, FieldItemRef foot = nullptr)
        : ActPlayerBase(player), Item(std::move(item)), Foot(std::move(foot)) {}
    PlayerActRecord ToPlayerActRecord() const override {  // of a use
        return Foot ? Record(PlayerActType::UseFootItem) : Record(PlayerActType::UseOwnItem, Item->Id);
    }

protected:
    bool IsCursedEquipment() const { return Item->IsCursed && Player.IsEquipItem(*Item); }
    Routine RefuseCursedEquipment(MainSystem& sys);
    // Identifies the item, with a line in the log unless its kind was known; `oldName` is its name before.
    bool RevealUnidentifiedItem(MainSystem& sys, std::string_view oldName = {});
    Routine AnimUseItem();  // eats, drinks, reads
    Routine ActionUseEnemyCrystal();
    const ItemRef Item;
    const FieldItemRef Foot;
};

// ── act_use_item.cpp: food, drinks, recipes and crystals are gone afterwards

class ActPlayerUseItem final : public ActPlayerItemBase {
public:
    ActPlayerUseItem(pelmora::Player& player, ItemRef item, FieldItemRef foot, ItemRef target);
    Routine Run(MainSystem& sys) override;
    void OnFinished(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override;

private:
    Routine RandomEffect(MainSystem& sys);
    const ItemRef _target;
};

class ActPlayerIdentifyItem final : public ActPlayerItemBase {
public:
    // Of the scroll and of the target only one can lie underfoot.
    ActPlayerIdentifyItem(pelmora::Player& player, ItemRef item, FieldItemRef foot, ItemRef target, bool isTargetFoot);
    Routine Run(MainSystem& sys) override;
    void OnFinished(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override;

private:
    const ItemRef _target;
    const bool _isTargetFoot;
};

class ActPlayerUseWand final : public ActPlayerItemBase {  // act_wand.cpp
public:
    using ActPlayerItemBase::ActPlayerItemBase;
    Routine Run(MainSystem& sys) override;

private:
    Routine RestoreWalk(Vec3 position, bool isFootVisible);
};

// ── act_carry_item.cpp: between the bag, the body and the floor

class ActPlayerEquipItem final : public ActPlayerItemBase {
public:
    using ActPlayerItemBase::ActPlayerItemBase;
    Routine Run(MainSystem& sys) override;
};
class ActPlayerPutItem final : public ActPlayerItemBase {
public:
    using ActPlayerItemBase::ActPlayerItemBase;
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override { return Record(PlayerActType::PutOwnItem, Item->Id); }
};
class ActPlayerSwapFootItem final : public ActPlayerItemBase {
public:
    using ActPlayerItemBase::ActPlayerItemBase;
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override { return Record(PlayerActType::SwapFootItem, Item->Id); }
};
class ActPlayerTakeFootItem final : public ActPlayerItemBase {
public:
    using ActPlayerItemBase::ActPlayerItemBase;
    void OnFinished(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override { return Record(PlayerActType::TakeFootItem); }
};

// ── act_throw_item.cpp

class ActPlayerThrowItem final : public ActPlayerItemBase {
public:
    ActPlayerThrowItem(pelmora::Player& player, ItemRef item, FieldItemRef foot, bool isHitFeedInReplay)
        : ActPlayerItemBase(player, std::move(item), std::move(foot)),
          _isHitFeedInReplay(isHitFeedInReplay),
          _isRefused(IsCursedEquipment()) {}
    Routine Run(MainSystem& sys) override;
    void OnFinished(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override;

private:
    Routine Fly(FieldItemRef flying, Loc landing);
    Routine FeedTarget(FieldItemRef flying, CharacterBase& target, Loc landing, MainSystem& sys);
    Routine HitTarget(CharacterBase& target, MainSystem& sys);
    Routine Damage(CharacterBase& target, int32_t damage, MainSystem& sys);
    const bool _isHitFeedInReplay, _isRefused;
    bool _isHitFeed = false;  // the target accepted the feed
};

// One arrow flies; one that goes through everything hits everybody up to the edge of the floor.
class ActPlayerShoot final : public ActPlayerItemBase {
public:
    ActPlayerShoot(pelmora::Player& player, ItemRef arrow, ShootArrowCauseType cause, int32_t originalArrowItemId)
        : ActPlayerItemBase(player, std::move(arrow)), _cause(cause), _originalArrowItemId(originalArrowItemId) {}
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override {
        return Record(PlayerActType::ShootArrow, _originalArrowItemId, int32_t(_cause));
    }

private:
    Routine ShootThrough(MainSystem& sys);
    bool IsHit(MainSystem& sys) const;
    Routine Hit(CharacterBase& target, MainSystem& sys);
    Routine Miss(CharacterBase& target, MainSystem& sys);
    const ShootArrowCauseType _cause;
    const int32_t _originalArrowItemId;  // of the stack that it came from
};

}  // namespace pelmora
