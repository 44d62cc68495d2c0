#pragma once
#include "dungeon/actors/character_base.h"
#include "dungeon/skills/items/item_identification.h"
#include "masterdata/character.h"
#include "savedata/interruption.h"

namespace pelmora {

enum class EquipResult : int32_t { Equipped = 0, Removed = 1, EquippedCursed = 2, CannotRemoveForCursed = 3 };
// The outcome of downgrading the player's weapon or shield.
enum class DowngradingEquipmentResultType : int32_t { None = 0, LowerLimit = 1, Guarded = 2, Downgraded = 3 };

// player.cpp: itself and its turns; player_inventory.cpp: what it carries and wears; player_levels.cpp: experience;
// player_record.cpp: the suspended run and the factory.
class Player final : public CharacterBase {
public:
    Player(MainSystem& sys, const CharacterMaster& master, pelmora::Loc loc, pelmora::Dir dir, pelmora::HpData hp);
    ~Player() override;

    const CharacterMaster& Master() const { return _master; }
    std::string Name() const override { return _master.Name; }
    std::string ToString() const override { return "P: Loc:" + Loc().ToString(); }
    int32_t Exp() const override { return _exp; }
    int32_t Offense() const override;
    int32_t Defense() const override;
    std::vector<int32_t> GetAbilityValues(AbilityType type) const override;

    Property<float> ExpGauge;  // of the way to the next level
    DamageCause DeathReason;
    int32_t AttackBaseValue = 0;
    std::optional<int32_t> DoubleSpeedStep;  // odd: the half of a turn that does not count
    bool IsSkinDiving = false;
    SealType Sealing = SealType::All;
    int32_t ContinueCount = 0;
    pelmora::ItemIdentificationManager ItemIdentificationManager;

    bool IsAlertHp() const;
    bool IsAlertSatiety() const;
    bool IsVisibleGhost() const;
    bool IsReachAttack(pelmora::Dir dir) const;

    void OnTurnStart() override;
    void OnTurnEnd(int32_t turnCount, bool isElapseTurn, RandomBase& random) override;
    void DamageHp(int32_t damage, const DamageCause& cause, SkillDamageAttribute attributes,
                  RandomBase& random) override;
    void IncreaseMaxHp(int32_t value) override;
    void HealHpAndMaxHpUp(int32_t heal, int32_t maxHpIncreasingAmount) override;
    void IncreaseMaxPower(int32_t delta) override;
    int32_t MaxHpUpperLimit() const { return _maxHpUpperLimit; }
    void DecreaseMaxHp(int32_t value);
    void UpdateHp(int32_t hp) { SetHp(std::clamp(hp, 0, MaxHp()), MaxHp()); }
    void UpdateLoc(pelmora::Loc loc) override;
    void RestoreStatus(const std::vector<int32_t>& data, std::optional<int32_t> doubleSpeedStep) override;
    void SetupReinforcementByAbility();
    void Revive();
    void InitializationAtRevive(bool isEnemyHouseVisited);
    void Reset();  // for a puzzle's next floor
    void OnFloorMoving();
    void ClearSealing(SealType type) { Sealing = Sealing & ~type; }
    void IncreaseContinueCount();
    void SyncCameraPosition();
    void ShowDirection(pelmora::Dir dir);  // while the user chooses where to look
    void HideDirection();

    // ── what it carries
    const std::vector<ItemRef>& Items() const { return _items; }
    const std::vector<ItemRef>& Crystals() const { return _crystals; }
    Subject<> ItemsChanged;           // the bag, the crystals, the count of a stack or what is worn
    Subject<ItemRef> ObserveItemAdd;  // a crystal, too
    Subject<> ObserveItemSorted;
    Subject<const ItemMaster&> ObserveEquipmentChanged;
    int32_t ItemMaxCount() const { return _master.ItemMaxCount; }
    int32_t CrystalMaxCount() const { return _master.CrystalMaxCount; }
    bool BaggageIsFull() const { return int32_t(_items.size()) >= ItemMaxCount(); }
    void InitItems(const std::vector<ItemRef>& items);
    bool CanAddItem(const DungeonItem& item) const;
    bool AddItem(ItemRef item);
    void RemoveItem(const DungeonItem& item);  // taken off first; nothing when it is not owned any more
    ItemRef TakeOne(const ItemRef& arrows);    // of a stack, which goes with its last one
    ItemRef GetItem(int32_t itemId) const;
    ItemRef FindItem(SkillType skill, bool onlyIdentified = false) const;  // never a crystal
    bool HasItem(ItemCategoryType type) const;
    int32_t CountItem(SkillType skill) const;  // a stack counts once, a crystal never
    void CompactArrows();                      // as few stacks as will do
    void SortItems();

    void IdentifyItemDirectly(DungeonItem& item);
    void IdentifyItemIndirectlyByMasterId(int32_t itemMasterId);

    // ── what it wears; worn items stay in the bag
    ItemRef EquippedWeapon, EquippedShield, EquippedAccessory, EquippedArrow;
    const ItemMaster* Headgear = nullptr;
    std::vector<ItemRef> EquippedItems() const;
    bool IsEquipItem(const DungeonItem& item) const;
    ItemRef GetEquipment(ItemCategoryType type) const;
    EquipResult Equip(const ItemRef& item);  // takes it off when it is worn
    void EquipHeadgear(const ItemMaster& item);
    void RemoveEquipmentIf(const DungeonItem& item);
    bool RemoveEquipmentForce();
    void ResetEquipment();

    // ── what it can lose
    std::vector<ItemRef> CollectLosableItems() const;
    ItemRef TakeAwayRandomStealableItem(RandomBase& random);
    std::vector<ItemRef> Trip(int32_t count, RandomBase& random);
    std::vector<ItemRef> CurseEquipmentCandidates() const;
    DowngradingEquipmentResultType DowngradeEquipment(ItemCategoryType weaponOrShield, int32_t delta,
                                                      RandomBase& random);
    bool DecayBread();

    // ── experience
    void ObtainExp(int32_t exp, RandomBase& random);  // with the level-ups that follow
    void ForceLevelUp(RandomBase& random);
    int32_t ForceLevelDown(RandomBase& random);  // the experience lost
    Routine CelebrateLevel();

    PlayerInterruptionData ToInterruptionData() const;

protected:
    void OnStatusAdded(StatusType type) override;
    void OnStatusRemoved(StatusType type) override;

private:
    ItemRef* Slot(ItemCategoryType type);
    void RemoveEquipment(ItemRef& slot);  // whether cursed or not
    ItemRef FindStackFor(const DungeonItem& arrows) const;
    int CompareInBag(const DungeonItem& a, const DungeonItem& b) const;
    friend struct PlayerFactory;
    const CharacterMaster& _master;
    std::vector<ItemRef> _items, _crystals;
    int32_t _exp = 0;
    int32_t _maxHpUpperLimit, _maxPowerUpperLimit;
    HpNaturalHealingUpdater _healing;
    SatietyUpdater _satietyUpdater;
    std::unique_ptr<DirectionGuideView> _directionGuide;
};

struct PlayerFactory {
    static std::unique_ptr<Player> Create(MainSystem& sys, const CharacterMaster& master, pelmora::Loc loc,
                                          int32_t level, bool isSkinDiving);
    static std::unique_ptr<Player> Create(MainSystem& sys, const PlayerInterruptionData& data,
                                          const CharacterMaster& master);
};

}  // namespace pelmora
