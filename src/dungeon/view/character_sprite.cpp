#include "dungeon/view/character_sprite.h"

#include "base/enum_members.h"
#include "dungeon/view/bundle_path.h"
#include "dungeon/view/character_status_view.h"
#include "dungeon/view/motion.h"
#include "masterdata/enemy.h"
#include "masterdata/enemy_picture.h"
#include "masterdata/item.h"
#include "masterdata/npc_picture.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"

namespace pelmora {

namespace {

struct MotionRow {
    std::string_view name;  // in the rig
    int times = 1;          // 0: for ever
    bool turns = false;     // it is drawn from every side; others face us
};

constexpr MotionRow kMotions[] = {
    /* None */ {"idle"},
    /* Walk */ {"walk", 0, true},
    /* Attack */ {"attack", 1, true},
    /* Skill */ {"skill", 1, true},
    /* Damage */ {"damage", 1, true},
    /* Eat */ {"eat"},
    /* Sleep */ {"sleep", 0},
    /* Shoot */ {"shoot", 1, true},
    /* Drink */ {"drink"},
    /* Read */ {"read"},
    /* Wand */ {"attack", 1, true},
    /* Throw */ {"attack", 1, true},
    /* Die0 */ {"die"},
    /* Die1 */ {"die_1", 0},
    /* Joy0 */ {"joy_0"},
    /* Joy1 */ {"joy_1"},
    /* Exit */ {"exit"},
    /* Trip */ {"falldown"},
    /* FreezeFalldownLast */ {"falldown"},
    /* Kamae */ {"kamae", 1, true},
    /* Summon0 */ {"summon_0"},
    /* Summon1 */ {"summon_1", 0},
    /* Stop */ {"idle"},
    /* SlashAttack */ {"slash", 1, true},
    /* Scratch */ {"scratch"},
    /* Yawn */ {"yawn"},
    /* ChangeAttribute */ {"change", 1, true},
    /* SleepJustOnce */ {"sleep"},
};
static_assert(std::size(kMotions) == CountMembers<Motion>());

bool IsEnemy(CharacterType type) {
    return type == CharacterType::HomeEnemy || type == CharacterType::Enemy;
}
std::string PathOf(CharacterType type, int32_t imageId) {
    if (type <= CharacterType::Player) return BundlePath::GetPlayerCharacter(imageId);
    return IsEnemy(type) ? BundlePath::GetEnemyCharacter(imageId) : BundlePath::GetNpcCharacter(imageId);
}

}  // namespace

CharacterSprite::Setting CharacterSprite::GetCharacterSetting() const {
    constexpr auto dots = [](float size) { return Config::Dot2Size(size); };
    constexpr float stand = Config::StandOffsetY;
    if (_type == CharacterType::HomePlayer) return {1, 0.25f, 0.25f};
    if (_type == CharacterType::HomeEnemy) return {1, 0, 0};
    if (_type == CharacterType::Enemy)
        return {_picture.ShadowScale, dots(_picture.FigureHeight), dots(_picture.ShadowHeight), _picture.IsQuad};
    if (_type >= CharacterType::HomeNpc) {
        const auto& picture = FindNpcPicture(_imageId);
        const float base = _type == CharacterType::Npc ? stand : 0.25f;
        return {picture.ShadowScale, base + dots(picture.FigureHeight), base + dots(picture.ShadowHeight)};
    }
    return {1, stand, stand};
}

CharacterSprite::CharacterSprite(CharacterType type, int32_t imageId, engine::SceneObject& parent)
    : KinetraObject(PathOf(type, imageId), parent, {}),
      _type(type),
      _imageId(imageId),
      _picture(FindEnemyPicture(IsEnemy(type) ? imageId : 0)),
      _setting(GetCharacterSetting()),
      _shadow(std::make_unique<KinetraObject>(BundlePath::GetMapobjCharShadow, parent, Vec3())),
      _statusView(std::make_unique<CharacterStatusView>(*GameObject())) {
    if (type <= CharacterType::Player) RemoveWeapon();  // players start without a weapon
    PlayWalk(Dir::S);
    _shadow->GameObject()->SetLocalScale({_setting.ShadowScale, _setting.ShadowScale});
    if (type == CharacterType::Enemy && _picture.Trait == EnemyTrait::Ghost) SetAlpha(0);
    if (_picture.Strategy == StrategyType::AttributeChanger) SetAuraVisible(false);
}
CharacterSprite::~CharacterSprite() = default;
void CharacterSprite::Dispose() {
    _statusView->Clear();
    _shadow->Dispose();
    KinetraObject::Dispose();
}

void CharacterSprite::SetVisible(bool visible) {
    if (_visible == visible) return;
    _visible = visible;
    KinetraObject::SetVisible(visible);
    _shadow->SetVisible(visible);
}

void CharacterSprite::UpdatePosition(Vec3 pos) {
    constexpr float half = Config::ActualMapChipSize / 2;
    if (_setting.IsQuad) pos = pos + Vec3(half, -half);
    SetPosition(pos + Vec3(0, _setting.StandOffsetY));
    _shadow->SetPosition({pos.x + _shadowOffsetX, pos.y + _setting.ShadowOffsetY, 0.9999f});
}
void CharacterSprite::SyncShadowPosition(Vec3 pos) {
    _shadow->SetPosition({pos.x, pos.y + _setting.ShadowOffsetY, 0.9999f});
}
void CharacterSprite::UpdateScale(Vec2 scale) {
    if (auto* object = GameObject()) object->SetLocalScale(scale);
    if (auto* object = _shadow->GameObject()) object->SetLocalScale(scale);
}
void CharacterSprite::SetAlpha(float alpha) {
    KinetraObject::SetAlpha(alpha);
    _shadow->SetAlpha(alpha);
}
void CharacterSprite::SetAuraVisible(bool visible) {
    if (auto* root = Root()) root->Show("aura", visible);
}
void CharacterSprite::ShowShadow(bool show) {
    _shadow->SetVisible(show);
}

void CharacterSprite::PlayWalk(Dir dir, float speed, bool dontRestoreEquipment) {
    if (!dontRestoreEquipment) RestoreEquipmentWeapon();
    const bool walks = _state == Motion::Walk;
    if (walks && dir == _dir && speed == _walkingSpeed) return;
    auto* root = Root();
    if (!root) return;
    root->Face(engine::Direction(dir));
    if (!walks || speed != _walkingSpeed) root->Play("walk", 0, speed, walks ? root->Frame() : 0);
    _state = Motion::Walk;
    _dir = dir;
    _walkingSpeed = speed;
    LeanShadow(dir);
}
// Some figures are drawn off their origin. Their shadow follows with the next step or lunge.
void CharacterSprite::LeanShadow(Dir dir) {
    const bool leans = _picture.IsShadowShifted && (dir == Dir::E || dir == Dir::W);
    _shadowOffsetX = leans ? Config::Dot2Size(dir == Dir::E ? 3 : -3) : 0;
}

void CharacterSprite::Play(Motion motion, Dir dir) {
    if (motion == Motion::Walk) return PlayWalk(dir);
    const auto& row = kMotions[int(motion)];
    _state = motion == Motion::SleepJustOnce ? Motion::Sleep : motion;
    auto* root = Root();
    if (!root) return;
    root->Face(engine::Direction(row.turns ? dir : Dir::S));
    if (motion == Motion::Wand) {
        root->Wear("weapon", BundlePath::GetEquipment("rod", 1));
        ShowWeapon(true);
        _restore = Restore::VisibleAndImage;
    } else if (motion == Motion::Throw) {
        HideWeapon();  // the hand is free for what flies
    } else if (motion == Motion::Exit) {
        ShowShadow(false);
    } else if (motion == Motion::Attack) {
        LeanShadow(dir);
    } else if (motion == Motion::Sleep) {
        _shadow->SetPosition(_shadow->Position() - Vec3(std::exchange(_shadowOffsetX, 0), 0));
    }
    if (motion == Motion::FreezeFalldownLast)
        root->Play(row.name, 1, 0, 39);
    else
        root->Play(row.name, row.times);
}
void CharacterSprite::PlayShoot(Dir dir, int32_t arrowImageId) {
    if (auto* root = Root()) root->Wear("arrow", BundlePath::GetEquipment("arrow", arrowImageId));
    Play(Motion::Shoot, dir);
}
bool CharacterSprite::IsAttacking() const {
    return _state == Motion::Attack || _state == Motion::Skill || _state == Motion::SlashAttack;
}
bool CharacterSprite::IsWalking() const {
    return _state == Motion::Walk;
}
void CharacterSprite::StopAnimation() {
    _state = Motion::Stop;
    if (auto* root = Root()) root->Stop();
}
void CharacterSprite::PauseAnimation(bool pause) {
    if (auto* root = Root()) root->Pause(pause);
}

Routine CharacterSprite::WaitAnimation(int frame) const {
    for (int left = 5 * kTicksPerSecond; left > 0 && IsAnimationRunning() && (frame == -1 || Frame() < frame); left--)
        co_await NextFrame();
}
Routine CharacterSprite::WaitAttackAnimation() const {
    while (_state == Motion::Attack && IsAnimationRunning()) co_await NextFrame();
}

void CharacterSprite::Equip(const ItemMaster& item) {
    if (item.Type == ItemCategoryType::Weapon) EquipWeapon(item.ImageId);
    if (item.Type == ItemCategoryType::Shield) EquipShield(item.ImageId);
    if (item.Type == ItemCategoryType::Headgear) EquipHeadgear(item.ImageId);
}
void CharacterSprite::EquipWeapon(int32_t imageId) {
    _weaponImageId = imageId;
    _isEquipWeapon = true;
    if (auto* root = Root()) root->Wear("weapon", BundlePath::GetEquipment("sword", imageId));
    ShowWeapon(true);
}
void CharacterSprite::EquipShield(int32_t imageId) {
    if (auto* root = Root()) root->Wear("shield", BundlePath::GetEquipment("shield", imageId));
}
void CharacterSprite::EquipHeadgear(int32_t imageId) {
    if (auto* root = Root()) root->Wear("headgear", BundlePath::GetEquipment("headgear", imageId));
}
void CharacterSprite::RemoveWeapon() {
    _isEquipWeapon = false;
    ShowWeapon(false);
}
void CharacterSprite::RemoveShield() {
    if (auto* root = Root()) root->Wear("shield", {});
}
void CharacterSprite::RemoveHeadgear() {
    if (auto* root = Root()) root->Wear("headgear", {});
}
void CharacterSprite::HideWeapon() {
    _restore = std::max(_restore, Restore::Visible);
    ShowWeapon(false);
}
void CharacterSprite::RestoreEquipmentWeapon() {
    const auto restore = std::exchange(_restore, Restore::None);
    if (restore == Restore::None) return;
    if (restore == Restore::VisibleAndImage && _isEquipWeapon) return EquipWeapon(_weaponImageId);
    ShowWeapon(_isEquipWeapon);
}
void CharacterSprite::ShowWeapon(bool show) {
    auto* root = Root();
    if (!root) return;
    root->Show("weapon", show);
    root->Show("effect", show);
}

void CharacterSprite::OnStatusAdded(StatusType type) {
    _statusView->Add(type);
}
void CharacterSprite::OnStatusRemoved(StatusType type) {
    const bool wakes = type == StatusType::LightSleep || type == StatusType::DeepSleep || type == StatusType::Sleep;
    if (wakes) ChangeBlastMode(BlastMode::Active);
    _statusView->Remove(type);
}
void CharacterSprite::ActivateStatusIcon() {
    _statusView->Activate();
}
void CharacterSprite::DeactivateStatusIcon() {
    _statusView->Deactivate();
}
void CharacterSprite::ChangeBlastMode(BlastMode mode) {
    auto* root = Root();
    const bool isBomber = _type == CharacterType::Enemy && _picture.Trait == EnemyTrait::Bomber;
    if (!root || !isBomber || (mode == BlastMode::Active && _blastMode == BlastMode::Alert)) return;
    _blastMode = mode;
    root->Show("fuse", mode >= BlastMode::Active);
    root->Blend(engine::Color::Hex(0xe8504a, mode == BlastMode::Alert ? 0.4f : 0));
}

}  // namespace pelmora
