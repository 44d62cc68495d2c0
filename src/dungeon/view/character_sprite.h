#pragma once
#include <memory>

#include "dungeon/actors/status.h"
#include "dungeon/fwd.h"
#include "dungeon/view/kinetra_object.h"

namespace pelmora {

class CharacterStatusView;
struct EnemyPicture;
struct ItemMaster;

enum class EaseType : int32_t;
enum class Motion : uint8_t;  // motion.h
enum class CharacterType : int32_t { HomePlayer = 0, Player = 1, HomeEnemy = 2, Enemy = 3, HomeNpc = 4, Npc = 5 };

// The fuse of a bomber.
enum class BlastMode : int32_t { None = 0, Silent = 1, Active = 2, Alert = 3 };

// A figure in the dungeon or at home, with its shadow, its equipment and its status marks. It decides nothing.
class CharacterSprite final : public KinetraObject {
public:
    static std::unique_ptr<CharacterSprite> Create(CharacterType type, int32_t imageId, engine::SceneObject& parent) {
        return std::make_unique<CharacterSprite>(type, imageId, parent);
    }
    CharacterSprite(CharacterType type, int32_t imageId, engine::SceneObject& parent);
    ~CharacterSprite() override;
    void Dispose();

    bool Visible() const override { return _visible; }
    void SetVisible(bool visible) override;
    Property<bool> HpGaugeVisible{true};

    // ── place: pos is the middle of its cell
    void UpdatePosition(Vec3 pos);
    void SyncShadowPosition(Vec3 pos);
    void UpdateScale(Vec2 scale);
    void SetAlpha(float alpha);
    void SetAuraVisible(bool visible);
    void ShowShadow(bool show);

    // ── motions
    void Play(Motion motion, Dir dir);
    void PlayWalk(Dir dir, float speed = 1, bool dontRestoreEquipment = false);  // the idle state of everybody
    void PlayShoot(Dir dir, int32_t arrowImageId);
    void StopAnimation();
    void PauseAnimation(bool pause);
    Motion State() const { return _state; }
    bool IsAttacking() const;
    bool IsWalking() const;
    bool IsAnimationRunning() const { return _visible && IsPlaying(); }
    Routine WaitAnimation(int frame = -1) const;  // for 5 seconds at most; a hidden figure does not wait
    Routine WaitAttackAnimation() const;

    // ── equipment; what a motion borrows comes back with the next walk
    void Equip(const ItemMaster& item);
    void EquipWeapon(int32_t imageId);
    void EquipShield(int32_t imageId);
    void EquipHeadgear(int32_t imageId);
    void RemoveWeapon();
    void RemoveShield();
    void RemoveHeadgear();
    void HideWeapon();
    void RestoreEquipmentWeapon();

    // ── statuses
    void OnStatusAdded(StatusType type);
    void OnStatusRemoved(StatusType type);
    void ActivateStatusIcon();
    void DeactivateStatusIcon();
    void ChangeBlastMode(BlastMode mode);

    // ── tints and staged effects (character_sprite_effects.cpp)
    void SetMorphSpeed(float speed) { _morphSpeed = speed; }
    Routine Morph();  // never ends by itself
    Routine DevilAppear();
    Routine FadeAlpha(float duration, float from, float to);
    Routine FadeAlpha(EaseType ease, float duration, float from, float to);
    Routine Fade(float duration, engine::Color color, float from, float to);
    Routine FadeEase(EaseType ease, float duration, engine::Color color, float from, float to);
    Routine FadeWhite(float duration, float from, float to);
    Routine EffectExit();
    Routine EffectRevive(MainSystem& sys);
    Routine EnemyCrystal(int32_t enemyImageId, Dir playerDir, Vec3 position, bool isHideWeaponTrail);
    void ReleaseColorBlendOverwrite();

private:
    struct Setting {
        float ShadowScale, StandOffsetY, ShadowOffsetY;
        bool IsQuad = false;
    };
    Setting GetCharacterSetting() const;
    void LeanShadow(Dir dir);
    void ShowWeapon(bool show);
    void Blend(engine::Color color);
    Routine EffectEscapeSub();

    const CharacterType _type;
    const int32_t _imageId;
    const EnemyPicture& _picture;  // a plain one for everybody else
    const Setting _setting;
    std::unique_ptr<KinetraObject> _shadow;
    std::unique_ptr<CharacterStatusView> _statusView;
    Motion _state{};
    Dir _dir = Dir::S;  // of the last walk
    float _walkingSpeed = 1, _shadowOffsetX = 0, _morphSpeed = 30, _morphAlpha = 0;
    bool _visible = true, _isEquipWeapon = true;
    enum class Restore : uint8_t { None, Visible, VisibleAndImage } _restore{};  // of the weapon, with the next walk
    int32_t _weaponImageId = 0;
    BlastMode _blastMode = BlastMode::None;
};

}  // namespace pelmora
