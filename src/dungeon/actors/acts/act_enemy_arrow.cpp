#include "dungeon/actors/acts/act_enemy_arrow.h"

#include <limits>

#include "dungeon/core/geometry.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/skills/attacks.h"
#include "dungeon/view/motion.h"
#include "dungeon/view/movements.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// It starts at the bow. Long shots come from just outside of the screen.
Routine Anim_ShootArrow(CharacterBase& sender, Loc target, MainSystem& sys) {
    sender.Play(Motion::Attack);
    co_await sender.WaitAnimation(10);
    constexpr Vec2 kBows[] = {{6, 10}, {18, 9}, {17, -4}, {10, -16}, {-6, -18}, {-17, -11}, {-17, 1}, {-12, 13}};
    const Vec3 start = sender.ActualPosition() + Vec3(Config::Dot2Size(kBows[int(sender.Dir)]));
    const Vec3 end = ProcPlayerShoot::CalcArrowEnd(start, target - sender.Loc());
    co_await CAction::Fly(kArrowFlight, ClampInScreen(end, start), end, sender.Dir, 1, sys);
}

}  // namespace

Routine ActEnemyShootArrowAttack::Run(MainSystem& sys) {
    TurnToEachOther(Enemy, Target, sys);
    auto* first = FindFrontCharacter(Enemy.Loc(), Enemy.Dir, std::numeric_limits<int32_t>::max(), sys).Target;
    auto& target = first ? *first : Target;
    if (&target != &Target) Target.PlayIdle();  // he has turned, and nothing else will move him
    sys.Play(SoundEffects::EnemyShotArrow);
    co_await Anim_ShootArrow(Enemy, target.Loc(), sys);
    if (IsHit()) {
        co_await Parallel(Enemy.WalkAfter(0.3f), HitAttack(target, sys));
    } else {
        DropItemToFloor(sys.DungeonSettingMaster().EnemyArrowItemId, 1, target.Loc(), sys);
        co_await Parallel(Enemy.WalkAfter(0.02f), MissAttack(target, true, sys));
    }
    co_await sys.OnCaptureEnemyIfExists();
}

Routine ActEnemyConfusionSwing::Run(MainSystem& sys) {
    using enum EnemyAttackMotionType;
    const auto& master = Enemy.Master();
    const auto& blow = FindEnemyBlow(master.AttackMotionId);
    if (blow.Type == DarkElf) {
        const auto found = FindFrontCharacter(Enemy.Loc(), _dir, master.StrategyValue1, sys);
        if (found.IsWallCollided()) {
            Enemy.Dir = _dir;
            co_await Anim_ShootArrow(Enemy, found.DestinationLoc, sys);
            DropItemToFloor(sys.DungeonSettingMaster().EnemyArrowItemId, 1, found.FallLoc(), sys);
        }
    } else {
        const bool isTwice = blow.SecondHitFrame && !Enemy.IsStatus(StatusType::Seal);
        Enemy.Dir = _dir;
        if (blow.HasStance) co_await Enemy.PlayOneShot(Motion::Kamae);
        sys.Play(blow.IsBody ? SoundEffects::EnemyBodyAttack : SoundEffects::EnemyAttackSwing);
        Enemy.Play(isTwice ? Motion::Attack : blow.Motion);
        if (isTwice) {
            co_await Enemy.WaitAnimation(blow.SecondHitFrame);
            sys.Play(SoundEffects::EnemyAttackSwing);
        }
        co_await Enemy.WaitAnimation();
    }
    Enemy.PlayWalk();
}

}  // namespace pelmora
