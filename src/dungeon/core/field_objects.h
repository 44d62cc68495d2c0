// What lies on a floor: items, traps and tips. Discovered ones are hidden while the player is blind.
#pragma once
#include "dungeon/fwd.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "dungeon/view/field_sprites.h"
#include "masterdata/help.h"
#include "masterdata/trap.h"

namespace pelmora {

struct FieldItemContentModel {
    FieldItemContentModel(ItemRef item, pelmora::Loc loc) : Item(std::move(item)), Loc(loc) {}
    // For an item that is dropped or thrown: the player knows of it at once, wherever it lies.
    static FieldItemRef CreateWithDiscovered(ItemRef item, pelmora::Loc loc, bool isPlayerBlind);

    ItemRef Item;
    pelmora::Loc Loc;
    bool Visible = false;
    bool IsDiscovered = false;
    bool IsChecked = false;  // the automatic dash heads for others
    bool IsInFront = false;  // drawn in front of all characters, while it flies
    Vec3 FlightPosition;

    void OnDiscovered(bool isPlayerBlind) {
        IsDiscovered = true;
        Visible |= !isPlayerBlind;
    }
    void ResetDiscovered() { IsDiscovered = Visible = false; }
    void ResetVisible() { Visible = IsDiscovered; }
    ItemInterruptionData ToInterruptionData() const { return Item->ToInterruptionData(Loc, IsDiscovered); }
};

struct FieldTrap {
    FieldTrap(const TrapMaster& master, pelmora::Loc loc, MainSystem& sys);
    const TrapMaster& Master;
    SkillBase Skill;
    const pelmora::Loc Loc;
    bool IsDiscovered = false;
    std::optional<int32_t> LastFiredTurn;
    TrapSprite Sprite;

    bool Is(std::string_view kind) const { return Master.ImageName.starts_with(kind); }  // "spike_large" is a "spike"
    bool RestsOff() const { return Is("spike") || Is("pit"); }  // shown quiet until somebody steps on it
    void SetVisible(bool visible);
    void OnDiscovered(bool isPlayerBlind) {
        IsDiscovered = true;
        if (!isPlayerBlind) SetVisible(true);
    }
    void ResetDiscovered() {
        IsDiscovered = false;
        SetVisible(false);
    }
    void ResetVisible() { SetVisible(IsDiscovered); }
    TrapInterruptionData ToInterruptionData() const { return {Master.Id, Loc.ToInterruptionData(), IsDiscovered}; }
};

struct FieldTips {
    const TipsMaster* Master;
    pelmora::Loc Loc;
    TipsInterruptionData ToInterruptionData() const { return {Master->Id, Loc.ToInterruptionData()}; }
};

}  // namespace pelmora
