#include "dungeon/actors/enemy.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

using Flames = std::vector<std::unique_ptr<EffectSpriteObject>>;

Routine GoOutFire(Flames& flames) {
    co_await Seconds(0.3f);
    for (auto& flame : flames) {
        flame.reset();
        co_await Seconds(0.004f);
    }
}

// A trail of flames that grow on their way, until it has passed the victim. Only those near the victim are seen.
Routine LayFlames(Flames& flames, CharacterBase& enemy, CharacterBase& victim, MainSystem& sys) {
    constexpr float c = Config::ActualMapChipSize;
    const Loc way = victim.Loc() - enemy.Loc();
    const float x = float(way.Sign().Col), y = -float(way.Sign().Row);
    const bool isLevel = way.Row == 0, isDiagonal = way.Row != 0 && way.Col != 0, isSouthward = way.Row > 0;
    const Vec3 src = enemy.Loc().ToPosition(), dst = victim.Loc().ToPosition();

    Vec3 pos = enemy.ActualPosition() + Vec3(c * x * (isLevel ? 0.75f : 0.5f), c * y / 3);
    if (isLevel || (isSouthward && isDiagonal)) pos.y += c / 5;
    if (isLevel) pos.z = 1;
    if (way.Row < 0) pos.z += 0.001f;

    float step = c / 5, scale = 0.5f;
    float stride = isSouthward && isDiagonal ? step * 0.8f : step;
    for (int n = 0;; n++) {
        if ((Vec2(dst) - Vec2(pos)).Length() <= GameScreenRadius) {
            auto& flame =
                flames.emplace_back(std::make_unique<EffectSpriteObject>(Effect::FireBreath, pos, sys, pos.z));
            flame->SetScale(scale);
            flame->Play("play", 0);
            co_await Seconds(0.02f);
        }
        const bool isPast = (way.Row != 0 && (dst.y - src.y) * (dst.y - pos.y) < 0) ||
                            (way.Col != 0 && (dst.x - src.x) * (dst.x - pos.x) < 0);
        if (isPast) co_return;
        pos = pos + Vec3(stride * x, stride * y, 0.001f * y);
        if (isLevel ? pos.y > src.y : isSouthward && n <= 2) pos.y -= c / 7;
        scale = std::min(1.f, scale + 0.2f);
        stride = step = std::min(c / 3, step + (isDiagonal ? 0.7f : 2));
    }
}

// Hits the first character in its way, also another enemy. Values: the least and the greatest damage.
Routine FireBreath(const SkillBase& skill, Enemy& sender, CharacterBase&, MainSystem& sys) {
    auto* victim = FindFrontCharacter(sender.Loc(), sender.Dir, INT32_MAX, sys).Target;
    if (!victim || victim == &sender) co_return;  // a large body can meet itself
    sender.Play(Motion::Attack);
    co_await sender.WaitAnimation(6);
    sys.Play(SoundEffects::EnemyFireBreath);
    Flames flames;
    co_await LayFlames(flames, sender, *victim, sys);
    const int32_t damage = skill.DrawDamage(sys);
    co_await Parallel(skill.DamageInternal(*victim, damage, sender, sys), GoOutFire(flames));
    sender.PlayWalk();
}

constexpr SkillKind kAll[] = {
    {.Id = SkillType::FireBreath, .Apply = FireBreath, .DamageAttributes = SkillDamageAttribute::Fire},
};

}  // namespace

const std::span<const SkillKind> kFireBreath = kAll;

}  // namespace pelmora
