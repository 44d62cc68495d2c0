#include <cmath>
#include <numbers>

#include "dungeon/actors/enemy.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/lists.h"
#include "dungeon/core/locatable_object_finder.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// Values of all: the least and the greatest damage. Protection from devils reduces it.
int32_t DrawBossDamage(const SkillBase& skill, const CharacterBase& target, MainSystem& sys) {
    const auto damage = float(skill.DrawDamage(sys));
    const float protection = target.GetAbilityProductValue(AbilityType::DevilProtector).value_or(1);
    return std::max(0, int32_t((1 - protection) * damage + damage));
}

// ── a ball of gravity

Routine Crush(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    co_await skill.DamageInternal(target, DrawBossDamage(skill, target, sys), sender, sys);
}
Routine BossSkillAttack(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sender.TurnAround(target);
    sender.Play(Motion::Skill);
    co_await sender.WaitAnimation(20);
    co_await Parallel(WeighDown(target, 1, Crush(skill, sender, target, sys), sys), sender.RestoreWalkAnimation());
}

// ── the dragon's beam, from the edge of its body to the first wall

struct Beam {
    std::vector<CharacterBase*> Targets;
    int Length = 0;  // in cells, with the one in the wall
};
Beam AimBeam(const Enemy& sender, CharacterBase& target, const MainSystem& sys) {
    Beam beam{{&target}};
    const auto enemies = CreateEnemyFinder(sys);
    const auto isWall = [&](Loc loc) { return sys.Floor().IsWallCell(loc); };
    auto front = CalcFrontQuad(sender.Loc(), target.Loc());
    for (; std::ranges::none_of(front.Cells, isWall); beam.Length++)
        for (int i = 0; i < front.Cells.count; i++) {
            Loc& cell = front.Cells.cells[std::size_t(i)];
            cell = cell.Forward(front.Dir);
            if (auto* enemy = enemies.Find(cell)) beam.Targets.push_back(enemy);
        }
    beam.Targets = Distinct(beam.Targets);
    return beam;
}

// How the beam is drawn, by the dragon's direction: mouth and margin in dots.
struct BeamPicture {
    Vec2 Mouth;
    float HitMargin, Stretch;  // where it meets the wall; cells more than the length
};
constexpr BeamPicture kBeams[] = {
    {{0, 27}, 18, 0.3f},     // N
    {{30, 23}, 2, 0.8f},     // NE
    {{45, -6}, 28, -0.1f},   // E
    {{30, -23}, 2, 0.8f},    // SE
    {{0, -27}, 13, 0.4f},    // S
    {{-30, -23}, 2, 0.8f},   // SW
    {{-45, -6}, 28, -0.1f},  // W
    {{-30, 23}, 2, 0.8f},    // NW
};
constexpr float kBeamDepth = 0.000001f;

class BeamPiece {
public:
    BeamPiece(std::string_view motion, Vec2 place, Dir dir, MainSystem& sys)
        : _effect(Effect::MaoubeamBeam, Vec3(place), sys, kBeamDepth) {
        _effect.Play(motion, 0);
        auto& object = *_effect.GameObject();
        object.SetRotation(180 - 45 * float(dir));  // it is drawn pointing south
        _scale = object.LocalScale();
    }
    void SetScale(float x, float y) { _effect.GameObject()->SetLocalScale({_scale.x * x, _scale.y * y}); }
    void Hide() { _effect.SetVisible(false); }

private:
    EffectSpriteObject _effect;
    Vec2 _scale;
};

// It swells, holds and thins out with the frames of the dragon's motion.
float CalcBeamWidth(int frame) {
    if (frame <= 52) return 1 + float(frame - 50) * 0.1f;
    if (frame <= 56) return 1.2f - float(frame - 52) * 0.05f;
    return frame <= 80 ? 1 : 1 - 0.9f * float(std::min(frame, 90) - 80) / 11;
}
Routine ShowBeam(Enemy& sender, Vec2 mouth, int length, MainSystem& sys) {
    co_await sender.WaitAnimation(50);
    const auto& picture = kBeams[int(sender.Dir)];
    const Loc step = Delta(sender.Dir);
    const auto at = [&](float distance) { return mouth + Vec2(float(step.Col), float(-step.Row)) * distance; };
    const float cells = float(length - 1) * (IsDiagonal(sender.Dir) ? std::numbers::sqrt2_v<float> : 1);
    BeamPiece ball("ball", mouth, sender.Dir, sys);
    BeamPiece bar("bar", at(Config::Dot2Size(14)), sender.Dir, sys);
    BeamPiece hit("hit", at(float(length) * Config::ActualMapChipSize - Config::Dot2Size(picture.HitMargin)),
                  sender.Dir, sys);
    Stop(sys, AudioCategories::SoundEffect);
    sys.Play(SoundEffects::EnemyBeamAttack2);
    for (int frame; sender.View().IsAnimationRunning() && (frame = sender.View().Frame()) < 100;) {
        const float width = CalcBeamWidth(frame);
        const bool isFading = frame > 80;
        ball.SetScale(width, isFading ? 1 : width);
        bar.SetScale(width, cells + picture.Stretch);
        if (isFading) hit.SetScale(width, width);
        if (frame >= 94)
            for (auto* piece : {&ball, &bar, &hit}) piece->Hide();
        co_await NextFrame();
    }
    sender.PlayWalk();
    sender.UpdateLoc(sender.Loc());  // back among the others
}

Routine DamageTargets(const SkillBase& skill, Enemy& sender, std::vector<CharacterBase*> targets, MainSystem& sys) {
    co_await sender.WaitAnimation(70);
    std::vector<Routine> all;
    for (auto* target : targets)
        all.push_back(skill.DamageInternal(*target, DrawBossDamage(skill, *target, sys), sender, sys));
    co_await Parallel(std::move(all));
}

Routine BossDragonBeam(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sender.Play(Motion::Skill);
    co_await sender.WaitAnimation(10);
    const auto beam = AimBeam(sender, target, sys);
    const Vec2 mouth = Vec2(sender.ActualPosition()) + Config::Dot2Size(kBeams[int(sender.Dir)].Mouth);
    if (Delta(sender.Dir).Row < 0) sender.View().BringToFront();
    sys.Play(SoundEffects::EnemyBeamAttack1);
    co_await Parallel(EffectSprite::Play(Effect::MaoubeamCharge, Vec3(mouth), sys, kBeamDepth),
                      ShowBeam(sender, mouth, beam.Length, sys), DamageTargets(skill, sender, beam.Targets, sys));
}

constexpr SkillKind kBossSkillKinds[] = {
    {.Id = SkillType::BossSkillAttack, .Apply = BossSkillAttack},
    {.Id = SkillType::BossDragonBeam, .Apply = BossDragonBeam},
};

}  // namespace

const std::span<const SkillKind> kBossSkills = kBossSkillKinds;

}  // namespace pelmora
