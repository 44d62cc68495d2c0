#include "dungeon/core/field_objects.h"

namespace pelmora {

FieldItemRef FieldItemContentModel::CreateWithDiscovered(ItemRef item, pelmora::Loc loc, bool isPlayerBlind) {
    auto thing = std::make_shared<FieldItemContentModel>(std::move(item), loc);
    thing->OnDiscovered(isPlayerBlind);
    return thing;
}

FieldTrap::FieldTrap(const TrapMaster& master, pelmora::Loc loc, MainSystem& sys)
    : Master(master),
      Skill(master.Skill, {.Type = SkillOwnerType::Trap, .Trap = &master}),
      Loc(loc),
      Sprite(master.ImageName, loc.ToPosition(), sys) {}
void FieldTrap::SetVisible(bool visible) {
    if (Sprite.Visible() == visible) return;
    Sprite.SetVisible(visible);
    if (visible) RestsOff() ? Sprite.PlayOff() : Sprite.PlayOn();
}

}  // namespace pelmora
