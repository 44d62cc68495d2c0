#include "rules.h"

#include "masterdata/ability_type.h"
#include "masterdata/enemy_picture.h"
#include "masterdata/game_setting.h"
#include "masterdata/master_repository.h"
#include "masterdata/skill_type.h"
#include "masterdata/strategy_type.h"
#include "savedata/range_check.h"

using namespace pelmora;

namespace {

template <class T>
bool IsOneOf(const T& value, std::initializer_list<T> list) {
    return std::find(list.begin(), list.end(), value) != list.end();
}

struct Rules {
    const MasterTables& tables;
    const MasterRepository& masters;
    const FloorPlans& plans;
    const Scenes& scenes;
    Faults& faults;

    void Need(bool holds, const char* table, int id, const char* field, const std::string& otherwise) const {
        if (!holds) faults.Add(std::string(table) + " " + std::to_string(id) + ", " + field, otherwise);
    }
    void NeedStorable(int32_t value, const char* table, int id, const char* field) const {
        Need(std::abs(int64_t(value)) <= kMostFactor, table, id, field,
             TooLargeForASave(kMostFactor) + ": " + std::to_string(value));
    }
    void NeedStorable(const RewardItem& reward, const char* table, int id, const char* field) const {
        using enum ItemCategoryType;  // gold and medals join a balance, which may be higher
        if (!IsOneOf(masters.GetItem(reward.ItemMasterId)->Type, {Gold, Medal}))
            NeedStorable(reward.Value, table, id, field);
    }

    void Enemies() const;
    void Items() const;
    void Lotteries() const;
    void Floors() const;
    void Dungeons() const;
    void Home() const;
    void Settings() const;
    void Helps() const;  // and who explains things
};

void Rules::Enemies() const {
    const auto& first = masters.Enemies().front();
    Need(!first.IsBoss && !first.IsQuad && FindEnemyPicture(first.ImageId).Trait != EnemyTrait::Ghost, "enemy",
         first.Id, "id", "the first enemy stands in for missing ones: one cell, visible and no boss");
    for (const EnemyMaster& e : masters.Enemies()) {
        const auto need = [&](bool holds, const char* field, const char* otherwise) {
            Need(holds, "enemy", e.Id, field, otherwise);
        };
        using enum StrategyType;
        const auto motion = int(e.AttackMotionId);
        need(e.Id < 256, "id", "must be below 256");
        need(e.StrategyId != Npc, "strategy_id", "is for people");
        const EnemyPicture& picture = FindEnemyPicture(e.ImageId);
        need((picture.Type == EnemyType::None || picture.Type == e.Type) &&
                 (!picture.Strategy || picture.Strategy == e.StrategyId) && !picture.IsShadowShifted,
             "image_id", "has a meaning that does not fit: see masterdata/enemy_picture.cpp");
        need(e.StrategyId != Blast || picture.Trait == EnemyTrait::Bomber, "image_id",
             "must have a fuse: see masterdata/enemy_picture.cpp");
        need(e.IsQuad == picture.IsQuad, "is_quad", "does not fit the picture");
        need(e.IsQuad == IsOneOf(e.StrategyId, {DevilOrDevilDragon, DivisionByPhysicalDamage, BossKnight,
                                                DivisionByPhysicalDamageCrown, AttributeChanger}),
             "strategy_id", "is for one cell only, or for four");
        need(!e.IsQuad || e.IsBoss, "is_quad", "is for bosses");
        need(e.CanCapture() ||
                 std::ranges::count(e.Abilities, AbilityType::NoEffectEnemyCaptureSuccessRateUp, &Ability::Id) > 0,
             "abilities", "must refuse feed (4034), for it never comes home");
        need(e.StrategyId != ArrowAttack || motion == 3, "attack_motion_id", "must be 3 for an archer");
        need(motion != 7 || e.IsQuad, "attack_motion_id", "needs four cells");
        need(e.StrategyId != Blast || e.StrategyValue1 > e.StrategyValue2, "strategy_value1",
             "must be above strategy_value2");
        if (e.StrategyId == AttributeChanger) {
            const auto* other = masters.GetEnemy(e.StrategyValue1);
            need(other && other->StrategyValue1 == e.Id, "strategy_value1",
                 "must name the other half, which names this");
            need(IsOneOf(motion, {0, 2, 4, 5, 9, 10}), "attack_motion_id", "never spends the charge");
        }
        if (e.Skill) {
            const auto skill = int(e.SkillId());
            need((skill >= 4100 && skill < 4500 && e.SkillId() != SkillType::BreadPursuerDispelStatus) ||
                     IsOneOf(skill, {1203, 1300, 1301, 1305, 1307, 1309, 1312, 1316, 1402, 1403, 1406, 1407}),
                 "skill.id", "is none that an enemy can use");
            need(
                e.SkillConditionType != SkillConditionType::None || !IsOneOf(e.StrategyId, {Blast, DevilOrDevilDragon}),
                "skill_condition_type", "is missing: this strategy takes no effect that rides on a blow");
        }
        need(e.SkillConditionType < SkillConditionType::BreadPursuerAndTargetStatusIsInvincible ||
                 e.StrategyId == BreadPursuer,
             "skill_condition_type", "is for bread hounds");

        std::vector<int32_t> becomes;
        if (e.SkillId() == SkillType::SwordSlimeFusion) becomes = e.Skill->Values;
        if (IsOneOf(e.StrategyId, {DivisionByPhysicalDamage, DivisionByPhysicalDamageCrown}))
            for (size_t i = 0; i < e.StrategyRestValues.size(); i += 2) becomes.push_back(e.StrategyRestValues[i]);
        if (IsOneOf(e.StrategyId, {SwordSlimeOriginal, SwordSlimeClone})) {
            becomes.push_back(e.StrategyValue2);
            becomes.insert(becomes.end(), e.StrategyRestValues.begin(), e.StrategyRestValues.end());
        }
        for (const int32_t id : becomes) {
            const auto* other = masters.GetEnemy(id);
            need(other && !other->IsBoss, "strategy_rest_values", "it turns into a boss or into nothing");
        }
        for (const auto& drama : {e.BossEncounterDramaId, e.BossDeathDramaId})
            need(!drama || scenes.contains({int(DramaCategory::Boss), *drama}), "boss_encounter_drama_id",
                 "there is no such scene");
    }
}

void Rules::Items() const {
    const auto need = [&](const ItemMaster& item, bool holds, const char* field, const char* otherwise) {
        Need(holds, "item", item.Id, field, otherwise);
    };
    for (const ItemMaster& item : masters.Items())
        if (item.Type == ItemCategoryType::Gold) {
            need(item, item.Id == 800, "id", "the first gold is what enemies drop, item 800");
            break;
        }
    for (const ItemMaster& item : masters.Items()) {
        using enum SkillType;
        const auto skill = item.SkillId();
        need(item, item.MinUsageCount <= item.MaxUsageCount, "min_usage_count", "is above max_usage_count");
        need(item, !IsOneOf(skill, {IceRod, FireOrDoubleSpeed}) || item.Type == ItemCategoryType::Wand, "skill.id",
             "is for wands");
        need(item,
             !IsOneOf(skill, {AutoEscapeDungeon, LongRangeIceAttack, Stealth, DirectAttackReflection, Awakening,
                              BreadPursuerDispelStatus, SelfDestruction}),
             "skill.id", "is for no item");
        if (skill == RandomPotion)
            need(item, std::count(item.Skill->Values.begin(), item.Skill->Values.end(), item.Id), "skill.values",
                 "must leave out itself");
        if (IsOneOf(skill, {RandomPotion, FireOrDoubleSpeed}))
            for (const int32_t id : item.Skill->Values)
                need(item, masters.GetItem(id), "skill.values", "there is no such item");
        if (skill == CrystalEnemyTransformationToTargetInRoom)
            for (const int32_t id : item.Skill->Values)
                need(item, masters.GetEnemy(id), "skill.values", "there is no such enemy");
        for (const Ability& ability : item.Abilities)
            if (ability.Id >= AbilityType::BeastProtector && ability.Id <= AbilityType::DevilProtector)
                need(item, item.Type == ItemCategoryType::Shield && ability.Value <= 140, "abilities",
                     "protectors are for shields, and 140 at most");
    }
    static const char* const kKnown[] = {"spike",  "mine", "pit",  "alarm",     "sleep",
                                         "hunger", "rust", "mold", "blindness", "shadowbind"};
    std::set<std::string> pictures;
    for (const TrapMaster& trap : masters.Traps()) {
        Need(pictures.insert(trap.ImageName).second, "trap", trap.Id, "image_name", "another trap looks the same");
        Need(trap.Skill.has_value(), "trap", trap.Id, "skill", "is missing");
        const auto value = [&](size_t i) {
            return trap.Skill && i < trap.Skill->Values.size() ? trap.Skill->Values[i] : 0;
        };
        Need(trap.SkillId() != SkillType::SummonEnemyAround || value(0) == 0, "trap", trap.Id, "skill.values",
             "must be 0");
        Need(trap.SkillId() != SkillType::TrapArrow || masters.GetItem(value(2)), "trap", trap.Id, "skill.values",
             "there is no such arrow");
    }
    for (const char* name : kKnown)
        if (!pictures.contains(name)) faults.Add("trap, image_name", std::string("the game looks for a ") + name);
}

// A lottery whose weights add up to nothing draws nothing, or fails.
void Rules::Lotteries() const {
    const auto currency = [&](const ItemMaster* item) {
        using enum ItemCategoryType;
        return IsOneOf(item->Type, {Crystal, ExpeditionTicket, Headgear, Medal, StorehouseExtension});
    };
    for (const auto& row : masters.FloorItems())
        Need(!currency(row.ItemMaster()), "floor_item", row.Id, "item_id", "never lies on a floor");
    for (const auto& row : masters.EnemyDropItems())
        Need(!currency(masters.GetItem(row.ItemId)), "enemy_drop_item", row.Id, "item_id",
             "is never dropped by chance");
    for (const auto& lottery : tables.BonusAbilityLottery) {
        const auto need = [&](bool holds, const char* field, const char* otherwise) {
            Need(holds, "bonus_ability_lottery", int(lottery.Type), field, otherwise);
        };
        need(lottery.LotteryTables.size() == 4, "lottery_tables", "must have the ranks 1 to 4");
        for (int rank = 0; const auto& table : lottery.LotteryTables) {
            int sum = 0;
            std::set<AbilityType> kinds;
            for (const auto& item : table.Items) {
                sum += item.Probability, kinds.insert(item.Ability.Id);
                NeedStorable(item.Ability.Value, "bonus_ability_lottery", int(lottery.Type), "lottery_tables");
            }
            need(table.Rank == ++rank, "lottery_tables", "must have the ranks 1 to 4");
            need(sum <= 10'000, "lottery_tables", "chances add up to more than 10,000");
            need(kinds.size() > 1, "lottery_tables", "a rank needs two kinds of abilities, or nothing can be redrawn");
        }
    }
}

void Rules::Floors() const {
    for (const FloorSettingMaster& s : masters.FloorSettings()) {
        const auto need = [&](bool holds, const char* field, const char* otherwise) {
            Need(holds, "floor_setting", s.Id, field, otherwise);
        };
        for (const auto& [name, min, max] :
             {std::tuple("floor_room_min_count", s.FloorRoomMinCount, s.FloorRoomMaxCount),
              {"place_item_min_count", s.PlaceItemMinCount, s.PlaceItemMaxCount},
              {"place_enemy_min_count", s.PlaceEnemyMinCount, s.PlaceEnemyMaxCount},
              {"place_trap_min_count", s.PlaceTrapMinCount, s.PlaceTrapMaxCount},
              {"m_h_place_item_min_count", s.MHPlaceItemMinCount, s.MHPlaceItemMaxCount},
              {"m_h_place_enemy_min_count", s.MHPlaceEnemyMinCount, s.MHPlaceEnemyMaxCount},
              {"m_h_place_trap_min_count", s.MHPlaceTrapMinCount, s.MHPlaceTrapMaxCount}})
            need(min <= max, name, "is above the maximum");
        if (s.FixedFloorId) continue;
        // Five rows and four columns of wall are put around a random floor; 128 cells are the most that a floor can
        // have.
        need(s.FloorRowSize > 15 && s.FloorRowSize <= 118, "floor_row_size", "must be 16 to 118");
        need(s.FloorColSize > 15 && s.FloorColSize <= 120, "floor_col_size", "must be 16 to 120");
    }
    for (const auto& [id, plan] : plans)
        for (const auto& thing : plan.enemies)
            for (int i = 0; i < 4 && masters.GetEnemy(thing.id)->IsQuad; i++)
                Need(IsOneOf(plan.At(thing.row + i / 2, thing.col + i % 2), {'.', '~'}), "fixed_floor", id,
                     "enemy_data", masters.GetEnemy(thing.id)->Name + " needs four free cells");
}

void Rules::Dungeons() const {
    // The lotteries with something in them.
    std::set<int32_t> items, enemies, traps;
    for (const auto& row : masters.FloorItems())
        if (row.Probability > 0) items.insert(row.SettingId);
    for (const auto& row : masters.FloorEnemies())
        if (row.Probability > 0) enemies.insert(row.SettingId);
    for (const auto& row : masters.FloorTraps())
        if (row.Probability > 0) traps.insert(row.SettingId);

    std::map<DungeonType, int> count;
    for (const DungeonMaster& dungeon : masters.Dungeons()) {
        const auto need = [&](bool holds, const char* field, const std::string& otherwise) {
            Need(holds, "dungeon", dungeon.Id, field, otherwise);
        };
        count[dungeon.DungeonType]++;
        for (int n = 1; n <= dungeon.FloorCount; n++) {
            const auto* floor = masters.GetFloor(dungeon.FloorId + n - 1);
            const auto* setting = floor ? masters.GetFloorSetting(floor->SettingId) : nullptr;
            need(setting, "floor_count", "floor " + std::to_string(n) + " has no row or no setting");
            if (!setting) continue;
            const auto lottery = [&](const std::optional<int32_t>& own) { return own.value_or(floor->SettingId); };
            Need(items.contains(lottery(floor->FloorItemSettingId)), "floor", floor->Id, "floor_item_setting_id",
                 "the lottery is empty");
            Need(traps.contains(lottery(floor->FloorTrapSettingId)), "floor", floor->Id, "floor_trap_setting_id",
                 "the lottery is empty");
            Need(setting->FixedFloorId || enemies.contains(lottery(floor->FloorEnemySettingId)), "floor", floor->Id,
                 "floor_enemy_setting_id", "the lottery is empty");
            if (dungeon.BossFloor != n) continue;
            const auto plan = plans.find(setting->FixedFloorId.value_or(-1));
            const bool hasBoss = plan != plans.end() &&
                                 std::any_of(plan->second.enemies.begin(), plan->second.enemies.end(),
                                             [&](const auto& enemy) { return masters.GetEnemy(enemy.id)->IsBoss; });
            need(hasBoss, "boss_floor", "nobody waits there");
        }
        need(!dungeon.Checkpoint ||
                 (dungeon.Checkpoint->FloorNumber > 0 && dungeon.Checkpoint->FloorNumber <= dungeon.FloorCount),
             "checkpoint.floor_number", "there is no such floor");
        std::set<int32_t> before{dungeon.Id};
        for (const auto* d = &dungeon;
             const auto* condition = dynamic_cast<const UnlockConditionDungeon*>(d->UnlockCondition.get());) {
            d = condition->DungeonMaster();
            need(!before.contains(d->Id), "unlock_condition", "goes in a circle");
            if (!before.insert(d->Id).second) break;
        }
        for (const auto& reward : dungeon.DungeonRewards)
            for (const auto& character : masters.Characters())
                need(reward.GiftMasterId ||
                         std::any_of(reward.GiftForEachCharacters.begin(), reward.GiftForEachCharacters.end(),
                                     [&](const auto& gift) { return gift.CharacterMasterId == character.Id; }),
                     "dungeon_rewards", "there is nothing for " + character.Name);
        for (const auto& band : dungeon.BonusAbilityRankLotteryTables) {
            int sum = 0;
            for (const auto& item : band.Items) sum += item.Probability;
            need(sum <= 100, "bonus_ability_rank_lottery_tables", "chances add up to more than 100");
        }
    }
    if (count[DungeonType::Tutorial] != 1 || count[DungeonType::TimeAttack] != 1)
        faults.Add("dungeon, dungeon_type", "there must be one tutorial and one dungeon against the clock");
    faults.Throw();  // from here on every floor has its setting

    for (const int id : {890, 891})
        Need(!plans.contains(id) || plans.at(id).IsFreeBelow('>', 3), "fixed_floor", id, "map_data",
             "three cells below the stairs must be free for the witch");
    for (const DungeonMaster& dungeon : masters.Dungeons()) {
        if (!dungeon.IsTutorial()) continue;
        const auto id = masters.GetFloorSetting(dungeon.FloorMaster()->SettingId)->FixedFloorId;
        Need(id && plans.at(*id).IsFreeAbove('@', 5) && plans.at(*id).enemies.empty(), "fixed_floor", id.value_or(0),
             "map_data", "the tutorial begins with five free cells north of the start, and with nobody about");
    }
}

void Rules::Home() const {
    using enum ItemCategoryType;
    const auto check = [this](const RewardItem& reward, const char* table, int id, const char* field) {
        const auto type = masters.GetItem(reward.ItemMasterId)->Type;
        Need(reward.Value > 0 || !IsOneOf(type, {Arrow, Wand, ExpeditionTicket, Medal, StorehouseExtension}), table, id,
             field, "an arrow, wand or bundle without a value is empty");
        NeedStorable(reward, table, id, field);
    };
    for (const GiftMaster& gift : tables.Gift)
        for (const RewardItem& item : gift.Items) check(item, "gift", gift.Id, "items");

    std::map<ItemCategoryType, int> onSale;
    for (const auto& row : masters.Shops()) {
        const auto need = [&](bool holds, const char* field, const char* otherwise) {
            Need(holds, "shop", row->Id, field, otherwise);
        };
        check(row->Item, "shop", row->Id, "item.value");
        if (const auto* product = row->GetProductMaster())
            need(product->Price != nullptr, "product_master_id", "has no price");
        if (!row->GetPrice()) continue;
        if (row->Discriminator() == ShopMasterType::Medal) {
            need(row->GetPrice()->Discriminator() == PriceType::Medal, "product_master_id", "must cost medals");
            need(!IsOneOf(row->Item.ItemMaster()->Type, {Weapon, Shield}), "item", "is never sold for medals");
        } else {
            need(row->GetPrice()->Discriminator() == PriceType::Gold, "gold_item", "must cost gold");
            if (!row->UnlockCondition) onSale[row->Item.ItemMaster()->Type]++;
        }
    }
    for (const auto type : {ExpeditionTicket, StorehouseExtension})
        if (!onSale[type]) faults.Add("shop, item", "the yard offers a ticket and a shelf from the start");

    const auto& characters = masters.Characters();
    if (std::all_of(characters.begin(), characters.end(), [](const auto& c) { return c.UnlockCondition != nullptr; }))
        faults.Add("character, unlock_condition", "nobody is there from the start");
    for (const CharacterMaster& character : characters)
        Need(character.ItemMaxCount > 0, "character", character.Id, "item_max_count", "must be above 0");

    for (const ExpeditionMaster& errand : masters.Expeditions()) {
        bool isCommon = false;
        for (const auto& reward : errand.Rewards) {
            isCommon |= reward->Probability > 100;
            Need(reward->GetItemMaster()->Type != Gold, "expedition", errand.Id, "rewards", "must not be gold");
            if (const auto* bundle = dynamic_cast<const ItemLotteryReward*>(reward.get()))
                NeedStorable(bundle->RewardItem, "expedition", errand.Id, "rewards");
        }
        Need(isCommon, "expedition", errand.Id, "rewards", "one needs a weight above 100, or everything is rare");
        Need(errand.RequiredItem->Discriminator() != RequiredItemType::Ticket || errand.RequiredTicketCount() > 0,
             "expedition", errand.Id, "required_item", "must cost a ticket at least");
    }

    std::set<int32_t> enemies, items;
    for (const auto& entry : masters.Galleries()) {
        const auto* enemy = dynamic_cast<const GalleryMasterEnemy*>(entry.get());
        const auto* item = dynamic_cast<const GalleryMasterItem*>(entry.get());
        const auto& ids = enemy  ? enemy->EnemyMasterIds
                          : item ? item->ItemMasterIds
                                 : static_cast<const GalleryMasterEquipment&>(*entry).ItemMasterIds;
        Need(!ids.empty(), "gallery", entry->Id, "id", "shows nothing");
        for (const int32_t id : ids)
            Need((enemy ? enemies : items).insert(id).second, "gallery", entry->Id, "id",
                 std::to_string(id) + " has an entry already");
    }

    const PlayerExpMaster* last = nullptr;
    for (const auto& level : masters.PlayerExps()) {
        Need(level.Level == (last ? last->Level + 1 : 1) && (!last || level.Exp > last->Exp), "player_exp", level.Id,
             "exp", "levels must come one after another, each later than the one before");
        last = &level;
    }
    if (!last || last->Level != 99) faults.Add("player_exp, level", "there must be 99 levels");
    if (masters.Aliass().empty() || masters.Aliass().front().Aliases.empty())
        faults.Add("alias, aliases", "unidentified things need names");
}

void Rules::Settings() const {
    for (const auto& setting : tables.GameSetting)
        Need(setting->Id == setting->Discriminator(), "game_setting", setting->Id, "id",
             "must equal the discriminator");
    for (const int id : {0, 1, 2, 6, 7, 8})
        if (!masters.GetGameSetting(id)) faults.Add("game_setting, id", "there is no setting " + std::to_string(id));
    faults.Throw();

    const auto& dungeon = *masters.DungeonSettingMaster();
    const auto isOfType = [&](std::optional<int32_t> id, ItemCategoryType type) {
        return !id || masters.GetItem(*id)->Type == type;
    };
    Need(isOfType(dungeon.BreadMasterId, ItemCategoryType::Food), "game_setting", 0, "bread_master_id", "is no food");
    Need(isOfType(dungeon.RottenFoodItemMasterId, ItemCategoryType::Food), "game_setting", 0,
         "rotten_food_item_master_id", "is no food");
    Need(isOfType(dungeon.EnemyArrowItemId, ItemCategoryType::Arrow), "game_setting", 0, "enemy_arrow_item_id",
         "is no arrow");

    int privacy = 0;
    for (const auto& entry : masters.OptionMenuSettingMaster()->Items) {
        using enum OptionMenuType;
        const auto type = entry->Discriminator();
        privacy += type == PrivacyPolicy;
        Need(!IsOneOf(type, {Ending, SelectLanguage}), "game_setting", 7, "items",
             "the menu cannot list " + entry->Title);
        Need(!IsOneOf(type, {SocialSignin, Gamepad}) || entry->Title.find("{0}") != std::string::npos, "game_setting",
             7, "items", entry->Title + " must show its state as {0}");
    }
    Need(privacy == 1, "game_setting", 7, "items", "needs one entry for privacy");
}

void Rules::Helps() const {
    for (const HelpMaster& help : masters.Helps()) {
        Need(help.TipsMasterId || help.DramaMasterId, "help", help.Id, "tips_master_id",
             "has neither tips nor a scene");
        Need(!help.DramaMasterId || scenes.contains({int(DramaCategory::Help), *help.DramaMasterId}), "help", help.Id,
             "drama_master_id", "there is no such scene");
    }
    // What the code asks for by its number. 3000 and up are the statuses that can befall the player, by their bit.
    for (const int id : {1,    2000, 2001, 2002, 2003, 2004, 2005, 2006, 2007, 2008, 2010, 2011, 2100, 2101, 3002,
                         3004, 3006, 3008, 3009, 3010, 3011, 3012, 3013, 3014, 3015, 3016, 3020, 3021, 3023, 3024,
                         5002, 5003, 5005, 5013, 5014, 5015, 5016, 5017, 5018, 5900, 7100, 7200, 8000, 8001, 8002})
        if (!masters.GetHelp(id)) faults.Add("help, id", "the game asks for help " + std::to_string(id));

    const auto& actors = masters.DramaSettingMaster()->Actors;
    const auto check = [&](const char* table, int id, const DramaActorDisplay& look) {
        const auto find = [](const auto& list, int32_t wanted) {
            return std::find_if(list.begin(), list.end(), [&](const auto& row) { return row.Id == wanted; });
        };
        const auto actor = find(actors, look.ActorId);
        if (actor == actors.end()) return Need(false, table, id, "actor.actor_id", "there is no such actor");
        const auto portrait = find(actor->Portraits, look.PortraitId.value_or(1));
        if (portrait == actor->Portraits.end()) return Need(false, table, id, "actor.portrait_id", "is not drawn");
        Need(find(portrait->FacialTypes, look.FacialId.value_or(1)) != portrait->FacialTypes.end(), table, id,
             "actor.facial_id", "is not drawn");
    };
    for (const auto& character : masters.Characters()) check("character", character.Id, character.Actor);
    for (const auto& gift : tables.Gift) check("gift", gift.Id, gift.GiftGuideInfo.Actor);
}

// Comes before the repository is made, which must find an owner for every product.
void CheckProducts(const MasterTables& tables, Faults& faults) {
    std::map<int32_t, int> owners;
    const auto count = [&]<class Owner>(const Owner* owner) {
        if (owner) owners[owner->ProductMasterId]++;
    };
    const auto own = [&](const auto& table) {
        for (const auto& row : table) count(dynamic_cast<const UnlockConditionPaid*>(row.UnlockCondition.get()));
    };
    own(tables.Character), own(tables.Dungeon), own(tables.Expedition);
    for (const auto& row : tables.Shop) {
        count(dynamic_cast<const ShopMasterMedal*>(row.get()));
        if (const auto* gold = dynamic_cast<const ShopMasterGold*>(row.get()))
            count(dynamic_cast<const ShopMasterGoldItemProduct*>(gold->GoldItem.get()));
    }
    for (const auto& product : tables.Product)
        if (owners[product.Id] != 1)
            faults.Add("product " + std::to_string(product.Id) + ", id",
                       "must be what one thing, and only one, is bought by");
    faults.Throw();
}

}  // namespace

void CheckRules(const MasterTables& tables, const FloorPlans& plans, const Scenes& scenes, Faults& faults) {
    CheckProducts(tables, faults);
    const MasterRepository masters(tables);
    const Rules rules{tables, masters, plans, scenes, faults};
    rules.Settings();
    rules.Helps();
    rules.Enemies();
    rules.Items();
    rules.Lotteries();
    rules.Floors();
    faults.Throw();
    rules.Dungeons();
    rules.Home();
}
