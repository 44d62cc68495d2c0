#include "dungeon/actors/act_enemy_attack.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/view/c_action.h"

namespace pelmora::CharacterUtils {

float GetAttackPositionZ(const CharacterBase& character) {
    const Loc own = character.IsQuad() ? character.Loc().Forward(Dir::S) : character.Loc();
    const Loc front = own.Forward(character.Dir);
    return Depth::CalcZ(front.Row < own.Row ? front : own) - Depth::ThresholdZ;
}
Vec3 CalcEnemyAttackDstPosition(const Enemy& attacker, const CharacterBase& target) {
    const Vec3 from = attacker.Position(), to = attacker.Loc().Forward(attacker.Toward(target)).ToPosition();
    const float rate = float(FindEnemyBlow(attacker.Master().AttackMotionId).ApproachRate) / 100;
    return {from.x + (to.x - from.x) * rate, from.y + (to.y - from.y) * rate, GetAttackPositionZ(attacker)};
}

Routine MoveDuringDirectAttack(Player& player) {
    const Vec3 from = player.Position(), way = player.Front().ToPosition() - from;
    const float share = IsDiagonal(player.Dir) ? 2.5f : 3;
    return CAction::MoveWithEase(
        player, 0.1f, {from.x + way.x / share, from.y + way.y / share, GetAttackPositionZ(player)}, EaseType::OutExpo);
}
Routine SwingingDownFist(Player& player, Routine atHit) {
    player.Play(Motion::Attack);
    co_await player.WaitAnimation(7);
    co_await Parallel(std::move(atHit), RestoreWalk(player));
}
Routine RestoreWalk(CharacterBase& character) {
    co_await character.WaitAttackAnimation();
    character.SetPosition(character.Loc().ToPosition());
    character.PlayWalk();
}

}  // namespace pelmora::CharacterUtils
