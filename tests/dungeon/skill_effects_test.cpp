// What every effect in the game's tables comes to, with the values of whoever carries it.
#include <gtest/gtest.h>

#include <bit>
#include <set>

#include "dungeon/core/floor.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/fixture.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/tables.h"

namespace pelmora {
namespace {

// What it does when the player uses it, steps on it or is attacked with it; and when it hits an enemy.
// "their" are the enemies'. + is more than before, - is less.
struct Expected {
    SkillType Id;
    std::string_view Used, Thrown = "";
};
using enum SkillType;
constexpr std::string_view kAny = "anything";
constexpr Expected kExpected[] = {
    // clang-format off
    {CureHp, "hp+", "their hp+"},
    {Bread, "satiety+"},
    {MoldyBread, "power- satiety+"},
    {RecoverPower, "power+"},
    {RecoverPersistentPoison, "PersistentPoison-"},
    {Elixir, "PersistentPoison- power+"},
    {CureHpAndHunger, "hp+ satiety-", "their hp+"},
    {SimpleCureHp, "hp+"},

    {SimpleDamage, "hp-"},
    {FrontLineDamage, "their hp-", "their hp-"},
    {Thrust, "gone+ hp-"},
    {Thrust, "bag- gone+ hp- seen items+"},  // with a fall
    {IceRod, "", "their hp-"},

    {DeepSleep, "DeepSleep+", "their DeepSleep+"},
    {Confusion, "Confusion+", "their Confusion+"},
    {Eyewash, "Eyewash+"},
    {OffenseUp, "OffenseUp+"},
    {DefenseUp, "DefenseUp+"},
    {DoubleSpeed, "DoubleSpeed+", "their DoubleSpeed+"},
    {Blind, "Blindness+", "their Blindness+"},
    {HalfSpeed, "HalfSpeed+", "their HalfSpeed+"},
    {Invincible, "Invincible+"},
    {PersistentPoison, "PersistentPoison+", "their PersistentPoison+"},
    {PromiseCrystalDrop, "", "their PromiseDrop+"},
    {Shadowbind, "Shadowbind+", "their Shadowbind+"},
    {TimeBomb, "TimeBomb+", "their TimeBomb+"},
    {Adversity, "Adversity+", "their Adversity+"},
    {EnemyCaptureSuccessRateUp, "", "their CaptureRate+"},
    {EnemyCaptureSuccessPromise, "", "their CaptureSure+"},
    {Seal, "Seal+", "their Seal+"},

    {Warp, "gone+ known map+", "they gone+"},
    {SwapLoc, "", "gone+ they gone+"},
    {DowngradeEquippedWeapon, "strength-"},
    {DowngradeEquippedShield, "strength-"},
    {DecreaseSatiety, "satiety-"},
    {MoveNextFloor, "hidden+ and down"},
    {DowngradeEquippedWeaponOrShield, "strength-"},

    {DamageInRoom, "their hp-"},
    {IdentifyItem, ""},  // by an act of its own
    {EnemyTransformation, "", "strangers+ their hp-"},
    {DisplayMinimap, "known map+"},
    {UpgradeEquippedWeapon, "curses- strength+"},
    {UpgradeEquippedSheild, "strength+"},
    {RevealFloorItemAll, "seen items+"},
    {RevealFloorEnemyAll, "RevealEnemy+"},
    {EnemyDivision, "", "enemies+ strangers+ their hp+"},
    {MaxHpUp, "hp+ max hp+", "their hp+"},
    {MaxPowerUp, "max power+ power+", "their offense+"},
    {MaxSatietyUp, "max satiety+"},
    {LevelUp, "hp+ level+ max hp+"},
    {EscapeDungeon, "and out"},
    {RemoveCurse, "curses-"},
    {Revive, ""},  // for those who die with it in the bag
    {SwapHp, "", "hp+ their hp-"},
    {HalveHp, "", "their hp-"},
    {DeepSleepInRoom, "their DeepSleep+"},
    {ForgetMinimapAndIncreaseSatiety, "known map- satiety+"},
    {RouletteEnemyTransformation, "", "strangers+ their hp-"},
    {RepairEquipment, "strength+"},
    {BlindnessInRoom, "their Blindness+"},
    {FireOrDoubleSpeed, "", "their DoubleSpeed+"},
    {RandomPotion, kAny, kAny},

    {TrapArrow, "hp-"},
    {SummonEnemyAround, "enemies+ strangers+ their hp+"},
    {Blast, "enemies- hp- seen items- their hp-"},
    {Alert, "their LightSleep-"},
    {DecayBread, "mold+"},
    {Trip, "bag- seen items+"},
    {RemoveEquipment, "worn-"},
    {TrapCurse, "curses+"},

    {HealEnemy, "their hp+"},
    {FireBreath, "hp-"},
    {BossSkillAttack, "hp-"},
    {BossDragonBeam, "hp-"},
    {BabyDragonFireBreath, "hp-"},
    {BlockerAttack, "hp-"},
    {ShamanAttack, "hp-"},
    {SideEffectCurseEquipment, "curses+"},
    {ReflectorIceAttack, "hp-"},
    {BreadPursuerLongDistanceAttack, "hp-"},
    {SideEffectPoison, "PersistentPoison+"},
    {PinkQueenSlime, "HalfSpeed+"},
    {Mimic, ""},  // until the player takes it for an item
    {StealGold, "gold- they gone+"},
    {StealItem, "bag- they gone+"},
    {SwordSlimeFusion, "enemies- strangers+ their hp-"},
    {DowngradeShieldAttack, "strength-"},
    {AdditionalDowngradeShieldAttack, "strength-"},
    {AdditionalPersistentPoison, "PersistentPoison+"},
    {RaccoonTransformation, "strangers+ their hp-"},
    {LevelDown, "level- max hp-"},
    {AdditionalCurseEquipment, "curses+"},
    {AdditionalDowngradeEquippedWeaponOrShield, "strength-"},
    {KingSlimeSkill, "hp-"},
    {MotherSlimeSkill, "hp-"},
    {AttributeChange, "strangers+ their ChangeCountdown+ their hp-"},
    {ChargePower, "their PowerCharged+"},

    {CrystalHeal, "hp+"},
    {CrystalHealAndCurePoison, "PersistentPoison- hp+"},
    {CrystalSatisfiedAndElixir, "power+ satiety+"},
    {CrystalHealHpAndSatiety, "hp+ satiety+"},
    {CrystalHealAndWarp, "gone+ hp+ known map+"},
    {CrystalHealHpAndElixir, "hp+ power+"},
    {CrystalHealHpAndMaxHpUp, "hp+ max hp+"},
    {CrystalAttackFront1, "their hp-"},
    {CrystalAttackFront3, "their hp-"},
    {CrystalSuccessiveAttack, "their hp-"},
    {CrystalAttackAndWarp, "gone+ known map+ their hp-"},
    {CrystalDestruct, "hp- seen items- their hp-"},
    {CrystalDestructAndHalfSpeed, "hp- seen items- their HalfSpeed+ their hp-"},
    {CrystalShoot3, "their hp-"},
    {CrystalThroughShoot3, "their hp-"},
    {CrystalAttackFrontForCriticalHit, "their hp-"},
    {CrystalAttackFront, "their hp-"},
    {CrystalFireballThrough, "their hp-"},
    {CrystalFireballFront3, "their hp-"},
    {CrystalThrust, "their hp- they gone+"},
    {CrystalIceFront, "their hp-"},
    {CrystalPercentageDamageInFloor, "their hp-"},
    {CrystalAttackFront3AndItemDropProbabilityBonus, "their ItemBonus+ their hp-"},
    {CrystalAttackAndHalfSpeed, "their HalfSpeed+ their hp-"},
    {CrystalAroundDamage, "their hp-"},
    {CrystalLightningRange, "their hp-"},
    {CrystalConfusionInRoom, "their Confusion+"},
    {CrystalHalfSpeedInRoom, "their HalfSpeed+"},
    {CrystalPersistentPoisonInRoom, "their PersistentPoison+"},
    {CrystalDeepSleepInRoom, "their DeepSleep+"},
    {CrystalShadowbindInRoom, "their Shadowbind+"},
    {CrystalDirectAttackReflection, "Reflection+"},
    {CrystalStealItemAndWarp, "bag+ gone+ known map+"},
    {CrystalWarpStairsRoom, "gone+ known map+"},
    {CrystalEnemyTransformationInRoom, "strangers+ their hp-"},
    {CrystalEnemyTransformationToTargetInRoom, "strangers+ their hp-"},
    {CrystalRedrawBonusAbility, "other abilities+"},
    {CrystalNoEffectDowngradeEquippedShield, "other abilities+"},
    {CrystalAttackAndStealItemAndWarp, "bag+ gone+ known map+ their hp-"},
    {CrystalIncreaseUsageCountForWand, "charges+"},
    {CrystalStealth, "Stealth+"},
    {CrystalSpark, "their hp-"},
    {CrystalBreakTrap, "traps-"},
    {CrystalExpBonus, "ExpBonus+"},
    // clang-format on
};

constexpr std::string_view kStatusNames[] = {  // by bit
    "",
    "LightSleep",
    "DeepSleep",
    "Sleep",
    "Blindness",
    "",
    "Eyewash",
    "RevealEnemy",
    "Confusion",
    "OffenseUp",
    "DefenseUp",
    "DoubleSpeed",
    "HalfSpeed",
    "Seal",
    "Invincible",
    "PersistentPoison",
    "Stealth",
    "PromiseDrop",
    "ItemBonus",
    "ExpBonus",
    "Shadowbind",
    "Reflection",
    "Awakening",
    "TimeBomb",
    "Adversity",
    "CaptureRate",
    "CaptureSure",
    "ChangeCountdown",
    "PowerCharged"};

using Facts = std::map<std::string, int32_t>;

// A player in the middle of his adventures, face to face with an enemy that has a wounded friend behind it.
class Scene : public TestRun {
public:
    Scene(SkillType skill, uint32_t seed, int32_t enemyId)
        : TestRun({"##################", "#...........######", "#...........++...#", "#...@.......##.>.#",
                   "#...........##...#", "#...........######", "##################"},
                  {std::shared_ptr<void>(), &pelmora::Masters()}, seed, 5),
          Player(Sys.Player()),
          It(Place(enemyId, {3, 5})),
          Friend(Place(enemyId, {2, 6})) {
        UseRealTexts();
        Player.ObtainExp(100, Sys.Random());
        Player.IncreaseMaxHp(500);
        Player.UpdateHp(300);
        Player.DamagePower(1);
        Player.DecreaseSatiety(50);
        Player.Gold = 100;
        Player.Dir = Dir::E;
        constexpr int32_t kPin = 100, kLid = 200, kBun = 400, kWand = 700;
        Weapon = Give(kPin, -1);
        Weapon->IsCursed = true;
        Weapon->BonusAbility = kOldAbility;
        Player.Equip(Weapon);
        Player.Equip(Give(kLid, -1));
        Wand = Give(kWand);
        Give(kBun);
        Lay(kBun, {4, 3});
        Lay(kBun, {2, 12})->ResetDiscovered();
        Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(Masters->Traps()[0], Loc{5, 9}, Sys));
        auto& map = *Sys.Floor().MappingModel;
        map.VisitRoom(*Sys.Floor().FindRoom(Player.Loc()), false);

        if (skill == RecoverPersistentPoison || skill == Elixir || skill == CrystalHealAndCurePoison)
            Player.ApplyStatus(StatusType::PersistentPoison, {9});
        if (skill == ForgetMinimapAndIncreaseSatiety) map.VisitAll();
        if (skill == Alert) It.ApplyStatus(StatusType::LightSleep);
    }

    template <class Effect>
    std::string Tell(Effect effect) {
        auto before = Look();
        Finish(*this, effect());
        std::string changes;
        for (const auto& [name, value] : Look())
            if (value != before[name])
                changes += (changes.empty() ? "" : " ") + name + (value > before[name] ? "+" : "-");
        return changes;
    }

    pelmora::Player& Player;
    Enemy &It, &Friend;
    ItemRef Weapon, Wand;

private:
    static constexpr BonusAbility kOldAbility = {1, Ability{AbilityType::SlimeKiller, 1}};

    Enemy& Place(int32_t id, Loc loc) {
        auto& enemy = *PlaceEnemy(id, loc, Dir::W, false, Sys);
        enemy.RemoveStatusAll();
        enemy.IncreaseMaxHp(1000);
        enemy.DamageHp(100, {}, {}, Sys.Random());
        return enemy;
    }
    Facts Look() {
        Facts facts = {{"hp", Player.Hp()},
                       {"max hp", Player.MaxHp()},
                       {"satiety", Player.Satiety()},
                       {"max satiety", Player.MaxSatiety()},
                       {"power", Player.Power},
                       {"max power", Player.MaxPower},
                       {"level", Player.LevelValue()},
                       {"gold", Player.Gold},
                       {"hidden", !Player.Visible()},
                       {"gone", Player.Loc() != Loc{3, 4}},
                       {"bag", int32_t(Player.Items().size())},
                       {"worn", int32_t(Player.EquippedItems().size())},
                       {"charges", Wand->Value()},
                       {"enemies", int32_t(Sys.GetEnemies().size())},
                       {"traps", int32_t(Sys.FieldTraps.size())}};
        for (const auto& item : Player.Items()) {
            if (item->CanEquip()) facts["strength"] += item->Value();
            facts["curses"] += item->IsCursed;
            facts["mold"] += item->HasSkill(MoldyBread);
            facts["other abilities"] += item->TemporaryAbility || (item == Weapon && item->BonusAbility != kOldAbility);
        }
        for (const auto& item : Sys.FieldItems) facts["seen items"] += item->IsDiscovered;
        for (const int32_t bits : Sys.Floor().MappingModel->ToInterruptionData())
            facts["known map"] += std::popcount(uint32_t(bits));
        for (const auto* enemy : Sys.GetEnemies()) {
            facts["their hp"] += enemy->Hp();
            facts["their offense"] += enemy->OffenseCorrection;
            facts["strangers"] += enemy != &It && enemy != &Friend;
            facts["they gone"] += (enemy == &It && enemy->Loc() != Loc{3, 5});
        }
        for (std::size_t bit = 1; bit < std::size(kStatusNames); bit++) {
            const std::string name(kStatusNames[bit]);
            facts[name] = Player.IsStatus(StatusType(1 << bit));
            for (const auto* enemy : Sys.GetEnemies()) facts["their " + name] += enemy->IsStatus(StatusType(1 << bit));
        }
        return facts;
    }
};

Routine RideOnBlow(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    const auto& kind = skill.Kind();
    const auto effect = kind.DecideSideEffect(target, sys.Random());
    if (!effect) co_return;
    co_await kind.PlaySideEffect(*effect, target, sys);
    co_await kind.ApplySideEffect(skill, *effect, target, sys);
}
std::string Use(const Skill& record, const SkillOwner& owner, uint32_t seed) {
    Scene scene(record.Id, seed, owner.Enemy ? owner.Enemy->Id : 1);
    const SkillBase skill(record, owner);
    auto changes = scene.Tell([&] {
        if (skill.IsSideEffect()) return RideOnBlow(skill, scene.Player, scene.Sys);
        if (record.Id == HealEnemy || record.Id == SwordSlimeFusion)
            return skill.Apply(scene.It, scene.Friend, scene.Sys);
        if (owner.Enemy) return skill.Apply(scene.It, scene.Player, scene.Sys);
        if (skill.Kind().UseOn)
            return skill.Use(scene.Player, record.Id == CrystalIncreaseUsageCountForWand ? scene.Wand : scene.Weapon,
                             scene.Sys);
        return skill.Use(scene.Player, scene.Sys);
    });
    if (skill.Kind().IsMoveNextFloorRequested) changes += " and down";
    if (skill.Kind().IsEscape) changes += "and out";
    return changes;
}
std::string Throw(const Skill& record, const SkillOwner& owner, uint32_t seed) {
    Scene scene(record.Id, seed, 1);
    const SkillBase skill(record, owner);
    return scene.Tell([&] { return skill.Hit(scene.Player, scene.It, scene.Sys); });
}

// With some luck: many have their chances.
template <class Way>
void Check(Way way, std::string_view Expected::* expected, const Skill& skill, const SkillOwner& owner) {
    std::string changes;
    const auto isExpected = [&](const Expected& row) {
        return row.Id == skill.Id && (row.*expected == changes || (row.*expected == kAny && !changes.empty()));
    };
    for (uint32_t seed = 1; seed <= 20; seed++) {
        changes = way(skill, owner, seed);
        if (std::ranges::any_of(kExpected, isExpected)) return;
    }
    ADD_FAILURE() << "skill " << int(skill.Id) << " of cause " << int(owner.CauseType()) << ", "
                  << owner.SourceMasterId() << ": " << changes;
}

TEST(SkillEffects, AreWhatTheyShouldBe) {
    const auto check = [](const auto& carriers, auto ownerOf) {
        for (const auto& carrier : carriers) {
            if (!carrier.Skill) continue;
            Check(Use, &Expected::Used, *carrier.Skill, ownerOf(carrier));
            if (ownerOf(carrier).Item) Check(Throw, &Expected::Thrown, *carrier.Skill, ownerOf(carrier));
        }
    };
    const auto& masters = pelmora::Masters();
    check(masters.Items(), [](auto& item) { return SkillOwner{.Type = SkillOwnerType::Item, .Item = &item}; });
    check(masters.Traps(), [](auto& trap) { return SkillOwner{.Type = SkillOwnerType::Trap, .Trap = &trap}; });
    check(masters.Enemies(), [](auto& enemy) { return SkillOwner{.Type = SkillOwnerType::Enemy, .Enemy = &enemy}; });
}

}  // namespace
}  // namespace pelmora
