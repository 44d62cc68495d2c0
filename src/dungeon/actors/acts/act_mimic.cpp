#include "dungeon/actors/acts/act_mimic.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/skill_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

// The item's own cell, or a neighbour when the player stands on it.
std::optional<Loc> ActPlayerEncounterMimic::FindMimicPlaceLoc(MainSystem& sys) const {
    const Loc own = _mimic->Loc;
    if (own == Player.Loc()) return ChooseFreeNeighbor(own, sys);
    return CanPlaceCharacter(own, true, sys) ? std::optional(own) : std::nullopt;
}

Routine ActPlayerEncounterMimic::Run(MainSystem& sys) {
    RemoveFieldItem(_mimic, sys);
    const auto loc = FindMimicPlaceLoc(sys);
    if (!loc) co_return sys.Message(RunTexts::ActPlayerEncounterMimic_PlacementFailed);
    const auto* master = sys.MasterGetter().FindEnemyMaster(_mimic->Item->MimicEnemyId.value_or(0));
    if (!master || master->SkillId() != SkillType::Mimic) co_return;
    auto& enemy = sys.AddEnemy(EnemyFactory::Create(sys, *master, *loc));
    sys.Message(RunTexts::ActPlayerEncounterMimic_PlacementSuccessFormat, enemy.Name());
    enemy.OnTurnStart();
    enemy.TurnAround(Player);
    enemy.PlayWalk();
    sys.Play(SoundEffects::EnemyMimic);
    co_await EffectSprite::Play(Effect::Smoke, enemy.ActualPosition(), sys);
}
PlayerActRecord ActPlayerEncounterMimic::ToPlayerActRecord() const {
    return {PlayerActType::EncounterMimic, _dir, _mimic->Item->Id};
}

}  // namespace pelmora
