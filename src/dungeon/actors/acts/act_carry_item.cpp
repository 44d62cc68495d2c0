#include "dungeon/actors/acts/act_item.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/run_texts.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {
// Marks the item as checked, so that the automatic dash does not head for it.
void PutUnderfoot(const ItemRef& item, Player& player, MainSystem& sys) {
    sys.FieldItems.push_back(FieldItemContentModel::CreateWithDiscovered(item, player.Loc(), player.IsBlindness()));
    sys.FieldItems.back()->IsChecked = true;
}
SoundEffects GetEquipSound(EquipResult result, bool isAccessory) {
    using enum SoundEffects;
    if (result == EquipResult::Equipped) return isAccessory ? PlayerEquipAccessories : PlayerEquipment;
    if (result == EquipResult::Removed) return isAccessory ? PlayerRemoveAccessories : PlayerRemoveEquipment;
    return PlayerEquipmentCursed;
}
}  // namespace

Routine ActPlayerEquipItem::Run(MainSystem& sys) {
    const auto result = Player.Equip(Item);
    sys.Play(GetEquipSound(result, Item->IsType(ItemCategoryType::Accessory)));
    const bool isWorn = result == EquipResult::Equipped || result == EquipResult::EquippedCursed;
    if (isWorn && Item->IsUnidentified() && !Item->IsArrow() && RevealUnidentifiedItem(sys)) co_await Seconds(0.2f);
    sys.Msg().EquipItem(*Item, result);
    co_await Seconds(0.3f);
}

Routine ActPlayerPutItem::Run(MainSystem& sys) {
    if (IsCursedEquipment()) co_return co_await RefuseCursedEquipment(sys);
    Player.RemoveItem(*Item);
    PutUnderfoot(Item, Player, sys);
    sys.Message(RunTexts::ActPlayerPutItemFormat, Item->DisplayNameWithColor());
    co_await Seconds(0.3f);
}

Routine ActPlayerSwapFootItem::Run(MainSystem& sys) {
    if (IsCursedEquipment()) co_return co_await RefuseCursedEquipment(sys);
    Player.RemoveItem(*Item);
    AddPlayerItem(Foot->Item, sys);
    RemoveFieldItem(Foot, sys);
    PutUnderfoot(Item, Player, sys);
    sys.Message(RunTexts::ActPlayerSwapFootItemFormat, Foot->Item->DisplayNameWithColor(),
                Item->DisplayNameWithColor());
    co_await Seconds(0.5f);
}

void ActPlayerTakeFootItem::OnFinished(MainSystem& sys) {
    ActPlayerItemBase::OnFinished(sys);
    TakeFieldItem(Foot, sys);
}

}  // namespace pelmora
