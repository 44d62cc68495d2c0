#include "storage/sounds.h"

#include <array>
#include <iostream>
#include <span>

#include "masterdata/floor.h"
#include "storage/musics.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

struct Row {
    int number;
    const char *name, *file;
    float volume = .8f;
    bool isEndless = false;
};

// clang-format off
#define MUSIC(name, file) {int(Musics::name), #name, "Musics/" file, .4f, true}
constexpr Row kMusics[] = {
    MUSIC(BgmNormal, "dungeon_normal"),
    MUSIC(BgmIce, "dungeon_ice"),
    MUSIC(BgmVolcano, "dungeon_volcano"),
    MUSIC(BgmForest, "dungeon_forest"),
    MUSIC(BgmRemains, "dungeon_remains"),
    MUSIC(BgmSatanCastle1, "devil_castle_1"),
    MUSIC(BgmSatanCastle2, "devil_castle_2"),
    MUSIC(BgmBoss, "boss"),
    MUSIC(BgmEnemyHouse, "enemy_house"),
    MUSIC(BgmTitle, "title"),
    MUSIC(BgmHome, "home"),
};

#define EFFECT(name, ...) {int(SoundEffects::name), #name, "SoundEffects/" __VA_ARGS__}
constexpr Row kEffects[] = {
    EFFECT(PlayerDamage, "damage02"),
    EFFECT(PlayerEquipment, "player-equipment"),
    EFFECT(PlayerRemoveEquipment, "player-equipment"),
    EFFECT(PlayerEquipAccessories, "player-equipment"),
    EFFECT(PlayerRemoveAccessories, "player-equipment"),
    EFFECT(PlayerAttackMiss, "miss"),
    EFFECT(PlayerMagicalAttack, "confuse"),
    EFFECT(PlayerPickUpItem, "se_takeitem"),
    EFFECT(PlayerPickUpGold, "se_takeitem"),
    EFFECT(PlayerEating, "player-eating"),
    EFFECT(PlayerThrow, "player-throw"),
    EFFECT(PlayerLevelUp, "levelup"),
    EFFECT(PlayerDie, "player-die"),
    EFFECT(PlayerSwallowing, "swallowing-1"),
    EFFECT(PlayerWand, "magic02"),
    EFFECT(PlayerMagic, "magic02"),
    EFFECT(PlayerHungry, "hungry-1"),
    EFFECT(PlayerShotArrow, "player-shot-arrow"),
    EFFECT(PlayerWeaponSwing, "sword-gesture1"),
    EFFECT(PlayerStepping, "player-stepping", .8f, true),
    EFFECT(PlayerDisplayItemWindow, "ItemWindow"),
    EFFECT(PlayerRevive, "player-revive"),
    EFFECT(PlayerEquipmentCursed, "player-equipment-cursed"),
    EFFECT(PlayerDungeonExit, "player-dungeon-exit"),
    EFFECT(PlayerTrip, "player-trip"),
    EFFECT(PlayerWaveWand, "fairy-skill"),
    EFFECT(CrystalInvoke, "crystal-invoke"),
    EFFECT(CrystalAttackFront3, "crystal-attack-front3"),
    EFFECT(CrystalAttackFront1_3, "crystal-attack-front1-3"),
    EFFECT(EnemyDamage, "damage01"),
    EFFECT(EnemyDie, "enemy-die"),
    EFFECT(EnemyAttackSwing, "sword-gesture1"),
    EFFECT(EnemyBodyAttack, "slime1"),
    EFFECT(EnemyAttackMiss, "miss"),
    EFFECT(EnemyShotArrow, "player-shot-arrow"),
    EFFECT(EnemyFireBreath, "magic-flame1"),
    EFFECT(EnemyGravityAttack, "enemy-gravity-attack"),
    EFFECT(EnemyBeamAttack1, "enemy-beam-attack1"),
    EFFECT(EnemyBeamAttack2, "enemy-beam-attack2"),
    EFFECT(EnemySteal, "enemy-steal"),
    EFFECT(EnemyMimic, "enemy-mimic"),
    EFFECT(EnemyDevilTransform, "devil-transform"),
    EFFECT(EnemyCriticalDamage, "critical-hit"),
    EFFECT(EnemyBabyDragonFireBreath, "baby-dragon-fire-breath"),
    EFFECT(EnemyBabyDragonFireHit, "baby-dragon-fire-hit"),
    EFFECT(EnemyDivide, "enemy-divide"),
    EFFECT(EnemyBossDeath, "boss-death"),
    EFFECT(EnemyDevilAdvent, "devil-advent"),
    EFFECT(EnemyDevilAdventPre, "devil-advent-pre"),
    EFFECT(EnemyFairySkill, "fairy-skill"),
    EFFECT(EnemySuccubusSkill, "succubus-skill"),
    EFFECT(EnemyStatusSkillAttackHit, "confuse"),
    EFFECT(EnemyHealSkill, "effect-heal-enemy"),
    EFFECT(EnemyRustSkill, "rustslime-skill"),
    EFFECT(EnemyDemonLevelDown, "demon-leveldown"),
    EFFECT(EnemySlimeFusion, "slime-fusion"),
    EFFECT(EnemyMagicReflection, "effect-reflection"),
    EFFECT(EffectCure, "effect-cure"),
    EFFECT(EffectWarp, "warp"),
    EFFECT(EffectBlast, "blast"),
    EFFECT(EffectSleep, "effect-sleep"),
    EFFECT(EffectSpike, "spike"),
    EFFECT(EffectPitfall, "fall03"),
    EFFECT(EffectAlert, "effect-alert"),
    EFFECT(EffectSummon, "teleport01"),
    EFFECT(EffectTransformation, "effect-transformation"),
    EFFECT(EffectGoodness, "effect-goodness"),
    EFFECT(EffectGoodness2, "effect-goodness2"),
    EFFECT(EffectEyeWash, "effect-goodness2"),
    EFFECT(EffectRemoveCurse, "effect-goodness2"),
    EFFECT(EffectBadness, "effect-badness"),
    EFFECT(EffectBadness2, "magic03"),
    EFFECT(EffectFire, "fire"),
    EFFECT(EffectLightning, "lightning"),
    EFFECT(EffectAutoEscapeDungeon, "player-dungeon-exit"),
    EFFECT(EffectOpenTreasureBox, "effect-open-treasure"),
    EFFECT(EffectMoneyCheckOut, "money-checkout"),
    EFFECT(EffectEmptyAction, "effect-empty-action"),
    EFFECT(EffectStatusBlindness, "status-effect-blindness"),
    EFFECT(EffectStatusConfusion, "status-effect-confusion"),
    EFFECT(EffectStatusDeepSleep, "status-effect-deepsleep"),
    EFFECT(EffectStatusInvincible, "status-effect-invincible"),
    EFFECT(EffectStatusLower, "status-effect-lower"),
    EFFECT(EffectStatusPoison, "status-effect-poison"),
    EFFECT(EffectStatusRise, "status-effect-rise"),
    EFFECT(EffectStatusSeal, "status-effect-seal"),
    EFFECT(EffectHitPotion, "effect-hit-potion"),
    EFFECT(EffectReplacement, "effect-replacement", .4f),
    EFFECT(EffectExchange, "effect-exchange"),
    EFFECT(EffectIceballHit, "effect-iceball-hit"),
    EFFECT(EffectIceballThrow, "effect-iceball-throw"),
    EFFECT(SystemFloorTransition, "system-floor-transition"),
    EFFECT(SystemSelect, "system_cancel"),
    EFFECT(SystemVictory, "victory"),
    EFFECT(SystemOk, "system_ok"),
    EFFECT(SystemCancel, "system_cancel"),
    EFFECT(SystemOpenDialog, "system-open-dialog"),
    EFFECT(ExpeditionStart, "warp"),
    EFFECT(ExpeditionResultNormal, "victory"),
    EFFECT(ExpeditionResultRare, "victory"),
    EFFECT(DramaPageSend, "page-send"),
    EFFECT(CrystalStairsAppearance, "crystal-stairs-appearance"),
    EFFECT(Cat1, "cat_1"),
    EFFECT(Cat2, "cat_2"),
    EFFECT(Cat3, "cat_3"),
};

// One sound: a second call starts the first one over.
constexpr std::pair<SoundEffects, SoundEffects> kSameAs[] = {
    {SoundEffects::PlayerArrowMiss, SoundEffects::PlayerAttackMiss},
    {SoundEffects::PlayerThrowItemMiss, SoundEffects::PlayerAttackMiss},
    {SoundEffects::EnemyArrowMiss, SoundEffects::PlayerAttackMiss},
    {SoundEffects::EnemyTame, SoundEffects::PlayerRevive},
    {SoundEffects::EffectPersistentPoisonDamage, SoundEffects::EnemyDamage},
    {SoundEffects::EffectPlayerPowerDamage, SoundEffects::EnemyDamage},
    {SoundEffects::EffectResist, SoundEffects::EffectEmptyAction},
    {SoundEffects::EffectAttributeChange, SoundEffects::EffectStatusInvincible},
};
// clang-format on

using PlayLists = std::array<PlayListRef, 256>;
PlayLists MakePlayLists(std::span<const Row> rows, const AudioCategory& category) {
    PlayLists lists;
    for (const auto& row : rows) {
        const auto times = row.isEndless ? LoopCount::Infinity() : LoopCount::Once();
        lists[size_t(row.number)] =
            std::make_shared<PlayList>(PlayList{row.name, category, {{row.file, row.volume, {}, times}}});
    }
    return lists;
}

}  // namespace

PlayListRef GetPlayList(Musics music) {
    static const auto lists = MakePlayLists(kMusics, AudioCategories::Bgm);
    return lists[size_t(music)];
}

PlayListRef GetPlayList(DungeonBgmType floor) {
    using enum DungeonBgmType;
    using enum Musics;
    constexpr std::pair<DungeonBgmType, Musics> ownMusic[] = {{Ice, BgmIce},
                                                              {Volcano, BgmVolcano},
                                                              {Forest, BgmForest},
                                                              {SatanCastle1, BgmSatanCastle1},
                                                              {SatanCastle2, BgmSatanCastle2},
                                                              {Remains, BgmRemains},
                                                              {Boss, BgmBoss}};
    for (const auto& [type, music] : ownMusic)
        if (type == floor) return GetPlayList(music);
    return GetPlayList(BgmNormal);  // in an enemy house, too, until it is entered
}

PlayListRef GetPlayList(SoundEffects effect) {
    static const auto lists = [] {
        auto all = MakePlayLists(kEffects, AudioCategories::SoundEffect);
        for (const auto& [effect, other] : kSameAs) all[size_t(effect)] = all[size_t(other)];
        return all;
    }();
    return lists[size_t(effect)];
}

std::shared_ptr<AudioSequencer> Play(const IAudioConsumer& consumer, PlayListRef list) {
    auto* player = consumer.AudioPlayer();
    if (!list || !player) return nullptr;
    if (list->Category == AudioCategories::Bgm) return player->Play(list, EnsembleMode::IgnoreOrReplaceInCategory);
    if (list->Category == AudioCategories::SoundEffect) return player->Play(list, EnsembleMode::Rewind);
    std::clog << "未対応のオーディオ カテゴリー\n";
    return nullptr;
}

std::shared_ptr<AudioSequencer> PlayExclusive(const IAudioConsumer& consumer, PlayListRef list) {
    if (list) Stop(consumer, list->Category);
    return Play(consumer, list);
}

Task<> FadeOut(const IAudioConsumer& consumer, const AudioCategory& category, TimeSpan duration) {
    auto* player = consumer.AudioPlayer();
    return player ? player->FadeOut(&category, duration) : CompletedTask();
}

void Stop(const IAudioConsumer& consumer, const AudioCategory& category) {
    if (auto* player = consumer.AudioPlayer()) player->Stop(category);
}

void StopAll(const IAudioConsumer& consumer) {
    if (auto* player = consumer.AudioPlayer()) player->StopAll();
}

PlayListRef GetCurrentBgm(const IAudioConsumer& consumer) {
    auto* player = consumer.AudioPlayer();
    if (!player || player->ComingMusic) return player ? player->ComingMusic : nullptr;
    for (const auto& running : player->AudioSequencers())
        if (running->PlayList()->Category == AudioCategories::Bgm) return running->PlayList();
    return nullptr;
}

}  // namespace pelmora
