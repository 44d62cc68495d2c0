// The lists of the dungeon's debug menu that edit and add items, and place traps and enemies. A list that is built
// again after a change keeps its scroll position.
#include "base/enum_members.h"
#include "debug/debug_dungeon_dialog.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/occupants.h"
#include "engine/task_helper.h"
#include "masterdata/ability_type.h"
#include "masterdata/gallery.h"
#include "masterdata/master_repository.h"
#include "masterdata/skill_type.h"
#include "tasks/combinators.h"
#include "texts/colors.h"
#include "texts/item_texts.h"

namespace pelmora {

namespace {

const char* Outcome(bool isDone) {
    return isDone ? "しました" : "できませんでした";
}

// Of arrows the first stack, of gold the amount.
int32_t CountOwned(const Player& player, const ItemMaster& master) {
    if (master.Type == ItemCategoryType::Gold) return player.Gold;
    int32_t count = 0;
    for (const auto& item : master.Type == ItemCategoryType::Crystal ? player.Crystals() : player.Items()) {
        if (item->MasterId() != master.Id) continue;
        if (item->IsArrow()) return item->Value();
        count++;
    }
    return count;
}

ItemRef CreateDebugItem(const ItemMaster& master, MainSystem& sys) {
    for (const auto& enemy : sys.MasterGetter().Masters.Enemies())
        if (master.Type == ItemCategoryType::Crystal && enemy.DropCrystal &&
            enemy.DropCrystal->ItemMasterId == master.Id)
            return sys.ItemFactory.CreateWithValue(master, enemy.ImageId);
    return sys.ItemFactory.Create(master, {}, sys.Random());
}

}  // namespace

void DebugDungeonDialog::BeginList(bool resetScrollPosition, std::function<void()> back) {
    _closeButton->SetLabel(back ? "戻る" : "閉じる");
    _back = std::move(back);
    _list->Clear(resetScrollPosition);
}

// ── the baggage

void DebugDungeonDialog::SetBaggageItemList(DebugItemType type, bool resetScrollPosition) {
    BeginList(resetScrollPosition);
    for (const auto& item : Sys().Player().Items()) {
        auto title = item->DisplayNameWithColor();
        if (type == DebugItemType::BonusAbility) {
            if (const auto& bonus = item->BonusAbility; bonus && bonus->Ability)
                title +=
                    "\n" + ToRichText(Debug_GetAbilityText(&*bonus->Ability, true), ColorConstants::BonusAbilityColor);
            _list->Add({title, [this, item] { SetBonusAbilityList(item, true); }});
            continue;
        }
        const bool isCurse = type == DebugItemType::ToCursed;
        const auto toggle = [=, this] {
            if (isCurse)
                item->IsCursed = !item->IsCursed;
            else if (item->IsUnidentified())
                item->IdentifyDirectly();
            else
                item->SetUnidentified(ItemIdentificationState::Unidentified, Sys().ItemFactory.Aliases);
            SetBaggageItemList(type, false);
        };
        const char* mark = isCurse ? (item->IsCursed ? "[呪] " : "") : (item->IsUnidentified() ? "[未鑑定] " : "");
        _list->Add({mark + title, toggle});
    }
}

void DebugDungeonDialog::SetBonusAbilityList(ItemRef item, bool resetScrollPosition) {
    constexpr int kAbilityTypeLimit = 5000;
    BeginList(resetScrollPosition, [this] { SetBaggageItemList(DebugItemType::BonusAbility, false); });
    const Ability current = item->BonusAbility ? item->BonusAbility->Ability.value_or(Ability{}) : Ability{};
    for (int32_t type = 0; type < kAbilityTypeLimit; type++) {
        if (!IsMember<AbilityType, kAbilityTypeLimit>(type)) continue;
        const bool isCurrent = AbilityType(type) == current.Id;
        const Ability ability = isCurrent ? current : Ability{AbilityType(type), 0};
        const auto choose = [=, this] {
            const auto showAgain = WhileExists(Object(), [=, this] { SetBonusAbilityList(item, false); });
            if (ability.Id == AbilityType::None) {
                item->BonusAbility.reset();
                return SetBonusAbilityList(item, false);
            }
            item->BonusAbility = {1, ability};
            const RangedValue value{"補正値:", ability.Value, -999, 999,
                                    [item](int32_t now) { item->BonusAbility->Ability->Value = now; }};
            OnSuccess(ShowRangeEditor(GetAbilityText(ability, false), "範囲:-999～+999", {value}), showAgain)
                .FireAndForget();
        };
        const auto text = Debug_GetAbilityText(&ability, isCurrent);
        _list->Add({isCurrent ? "[" + text + "]" : text, choose});
    }
}

// ── new items

void DebugDungeonDialog::SetPlaceItemList(bool toBaggage, bool resetScrollPosition) {
    using enum ItemCategoryType;
    using Category = std::pair<const char*, ItemCategoryType>;
    constexpr Category kCategories[] = {
        {"武器", Weapon},       {"盾", Shield},          {"矢", Arrow}, {"パン", Food},
        {"ポーション", Potion}, {"巻物", Magic},         {"杖", Wand},  {"ゴールド", Gold},
        {"アクセ", Accessory},  {"クリスタル", Crystal}, {"肉", Feed}};
    BeginList(resetScrollPosition);
    for (const Category& category : kCategories)
        _list->Add(
            {Format("<{0}>", category.first), [=, this] { SetCategoryItemList(category.second, toBaggage, true); }});
    for (const auto& enemy : Masters().Enemies()) {
        const auto placeMimic = [this, &enemy] {
            const auto item = Sys().ItemFactory.Create(Masters().Items().front(), {}, Sys().Random());
            item->MimicEnemyId = enemy.Id;
            PlaceItem(item, enemy.Name);
        };
        if (enemy.SkillId() == SkillType::Mimic) _list->Add({enemy.Name, placeMimic, kCloses});
    }
}

void DebugDungeonDialog::SetCategoryItemList(ItemCategoryType category, bool toBaggage, bool resetScrollPosition) {
    BeginList(resetScrollPosition, [=, this] { SetPlaceItemList(toBaggage, false); });
    for (const auto& master : Masters().Items()) {
        if (master.Type != category) continue;
        const auto add = [=, this, &master] {
            const auto item = CreateDebugItem(master, Sys());
            if (!toBaggage) return PlaceItem(item, master.Name);
            Sys().Msg().Message(Format("{0}をバッグに追加{1}", master.Name, Outcome(AddPlayerItem(item, Sys()))));
            Hooks().SaveSnapshot();
            SetCategoryItemList(category, true, false);
        };
        const int32_t count = toBaggage ? CountOwned(Sys().Player(), master) : 0;
        _list->Add({count > 0 ? Format("{0} ({1})", master.Name, count) : master.Name, add});
    }
}

void DebugDungeonDialog::PlaceItem(ItemRef item, const std::string& name) const {
    const bool isDropped = DropItemToFloor(std::move(item), Sys().Player().Loc(), Sys());
    Sys().Msg().Message(Format("{0}を配置{1}", name, Outcome(isDropped)));
    Hooks().SaveSnapshot();
}

// ── traps and enemies

void DebugDungeonDialog::SetTrapList() {
    BeginList(true);
    for (const auto& trap : Masters().Traps()) {
        const auto place = [&sys = Sys(), &trap] {
            const Loc loc = sys.Player().Loc();
            if (FindFieldTrap(loc, sys) || FindFieldItem(loc, sys))
                return sys.Msg().Message("この場所にはワナを配置できません");
            sys.FieldTraps.push_back(std::make_shared<FieldTrap>(trap, loc, sys));
            sys.Msg().Message(Format("{0}を配置{1}", trap.Name, Outcome(true)));
        };
        _list->Add({trap.Name, place, kCloses});
    }
}

void DebugDungeonDialog::SetPlaceEnemyList() {
    BeginList(true);
    for (const auto& enemy : Masters().Enemies()) {
        const auto place = [&sys = Sys(), &enemy] {
            for (const Loc loc : sys.Player().Loc().Neighbors()) {
                if (!CanPlaceCharacter(loc, true, sys)) continue;
                sys.Msg().Message(Format("{0}を配置しました", enemy.Name));
                PlaceEnemy(enemy.Id, loc, Dir::S, true, sys);
                return;
            }
            sys.Msg().Message("モンスターを配置できませんでした");
        };
        if (!enemy.IsBoss && !enemy.IsQuad) _list->Add({enemy.Name, place, kCloses});
    }
}

void DebugDungeonDialog::SetEnemyList(bool resetScrollPosition) {
    BeginList(resetScrollPosition);
    auto& recorder = Sys().AchievementRecorder;
    for (const auto& row : Masters().Galleries()) {
        const auto* entry = dynamic_cast<const GalleryMasterEnemy*>(row.get());
        const auto* enemy = entry ? entry->EnemyMasters().front() : nullptr;
        if (!enemy || enemy->IsBoss) continue;
        const bool isTamed = Sys().Model->IsTamedEnemy(enemy->Id) || recorder.IsTamed(enemy->Id);
        const auto capture = [=, this, &recorder] {
            recorder.IncreaseKilledCount(enemy->Id);
            if (!isTamed) recorder.SetTamed(enemy->Id);
            SetEnemyList(false);
        };
        _list->Add({(isTamed ? "[済] " : "") + enemy->Name, capture});
    }
}

}  // namespace pelmora
