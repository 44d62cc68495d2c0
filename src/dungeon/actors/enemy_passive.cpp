#include "dungeon/actors/enemy.h"

namespace pelmora {

bool Enemy::ApplyStatus(StatusType type, StatusParams params) {
    return CharacterBase::ApplyStatus(type, std::move(params));
}
void Enemy::DamageHp(int32_t damage, const DamageCause& cause, SkillDamageAttribute attributes, RandomBase& random) {
    CharacterBase::DamageHp(damage, cause, attributes, random);
    if (Hp() > 0) DoPassive(cause, attributes, random);
}
void Enemy::DoPassive(const DamageCause&, SkillDamageAttribute, RandomBase&) {}
Routine Enemy::AwakeByEatingBread(DungeonItem&) {
    return {};
}

}  // namespace pelmora
