// What lies on a floor: items, traps and tips. The player's blindness hides what it has discovered.
#pragma once
#include "dungeon/fwd.h"
#include "dungeon/skills/dungeon_item.h"
#include "dungeon/view/field_sprites.h"
#include "masterdata/help.h"
#include "masterdata/trap.h"

namespace pelmora {

struct FieldItemContentModel {
    FieldItemContentModel(ItemRef item, pelmora::Loc loc) : Item(std::move(item)), Loc(loc) {}
    ItemRef Item;
    Property<pelmora::Loc> Loc;
    Property<bool> Visible;
    Property<bool> IsInFront;
    Property<Vec3> FlightPosition;  // while it is thrown
    bool IsDiscovered = false;
    bool IsChecked = false;  // the automatic dash heads for others

    void OnDiscovered(bool isPlayerBlind) {
        IsDiscovered = true;
        if (!isPlayerBlind) Visible = true;
    }
    void ResetVisible() { Visible = IsDiscovered; }
};

struct FieldTrap {
    FieldTrap(const TrapMaster& master, pelmora::Loc loc, MainSystem& sys);
    const TrapMaster& Master;
    SkillBase Skill;
    const pelmora::Loc Loc;
    bool IsDiscovered = false;
    std::optional<int32_t> LastFiredTurn;
    TrapSprite Sprite;

    bool Is(std::string_view imageName) const { return Master.ImageName == imageName; }
    bool RestsOff() const { return Is("spike") || Is("pit"); }  // shown quiet until somebody steps on it
    void SetVisible(bool visible);
    void OnDiscovered(bool isPlayerBlind) {
        IsDiscovered = true;
        if (!isPlayerBlind) SetVisible(true);
    }
    void ResetVisible() { SetVisible(IsDiscovered); }
};

struct FieldTips {
    const TipsMaster* Master;
    pelmora::Loc Loc;
};

}  // namespace pelmora
