#include "masterdata/item.h"

#include <unicode/coll.h>

#include <algorithm>

#include "base/enum_members.h"
#include "base/format.h"
#include "masterdata/language.h"
#include "masterdata/lottery.h"
#include "masterdata/skill_type.h"

namespace pelmora {

int CompareTexts(std::string_view a, std::string_view b, LanguageCode language) {
    const auto open = [](const char* locale) {
        UErrorCode error = U_ZERO_ERROR;
        return std::unique_ptr<const icu::Collator>(icu::Collator::createInstance(locale, error));
    };
    static const auto kJapanese = open("ja"), kChinese = open("zh_Hant"), kOther = open("root");
    const auto& collator = language == LanguageCode::Ja ? kJapanese : language == LanguageCode::Zht ? kChinese : kOther;
    UErrorCode error = U_ZERO_ERROR;
    return collator->compareUTF8({a.data(), int32_t(a.size())}, {b.data(), int32_t(b.size())}, error);
}

bool CanEquip(ItemCategoryType category) {
    using enum ItemCategoryType;
    return category == Weapon || category == Shield || category == Arrow || category == Accessory;
}

SealType ToSealType(ItemCategoryType category) {
    switch (category) {
        case ItemCategoryType::Weapon:
            return SealType::Weapon;
        case ItemCategoryType::Shield:
            return SealType::Shield;
        case ItemCategoryType::Food:
            return SealType::Food;
        case ItemCategoryType::Potion:
            return SealType::Potion;
        case ItemCategoryType::Magic:
            return SealType::Magic;
        case ItemCategoryType::Wand:
            return SealType::Wand;
        case ItemCategoryType::Crystal:
            return SealType::Crystal;
        default:
            return SealType::None;
    }
}

ItemSortingOrder ConvertItemCategorySortingOrder(ItemCategoryType category) {
    switch (category) {
        case ItemCategoryType::Shield:
            return ItemSortingOrder::Shield;
        case ItemCategoryType::Arrow:
            return ItemSortingOrder::Arrow;
        case ItemCategoryType::Food:
            return ItemSortingOrder::Food;
        case ItemCategoryType::Potion:
            return ItemSortingOrder::Potion;
        case ItemCategoryType::Magic:
            return ItemSortingOrder::Magic;
        case ItemCategoryType::Wand:
            return ItemSortingOrder::Wand;
        case ItemCategoryType::Gold:
            return ItemSortingOrder::Gold;
        case ItemCategoryType::Accessory:
            return ItemSortingOrder::Accessory;
        case ItemCategoryType::Feed:
            return ItemSortingOrder::Feed;
        case ItemCategoryType::Medal:
            return ItemSortingOrder::Medal;
        default:
            return ItemSortingOrder::Weapon;
    }
}

ItemSortingOrder ConvertEquipmentSortingOrder(ItemCategoryType category) {
    switch (category) {
        case ItemCategoryType::Shield:
            return ItemSortingOrder::EquippedShield;
        case ItemCategoryType::Arrow:
            return ItemSortingOrder::EquippedArrow;
        case ItemCategoryType::Accessory:
            return ItemSortingOrder::EquippedAccessory;
        default:
            return ItemSortingOrder::EquippedWeapon;
    }
}

int CompareItemMaster(const ItemMaster& a, const ItemMaster& b, LanguageCode language) {
    const auto key = [](const ItemMaster& item) {
        return std::pair(ConvertItemCategorySortingOrder(item.Type), item.Order());
    };
    if (key(a) != key(b)) return key(a) < key(b) ? -1 : 1;
    return CompareTexts(a.Name, b.Name, language);
}

std::string GetPictureName(ItemCategoryType category, int32_t imageId) {
    struct Picture {
        std::string_view name;
        bool isShared;
    };
    static constexpr Picture kPictures[] = {
        {"sword", false},  {"shield", false},   {"arrow", false}, {"bread", true},  {"potion", true},
        {"scroll", true},  {"rod", true},       {"gold", false},  {"ring", true},   {"crystal", true},
        {"ticket", false}, {"headgear", false}, {"meat", false},  {"medal", false}, {"storehouse", false}};
    static_assert(std::size(kPictures) == CountMembers<ItemCategoryType, 1>());
    const auto index = size_t(category) - 1;
    if (index >= std::size(kPictures)) return {};
    return Format("{0}_{1:D2}", kPictures[index].name, kPictures[index].isShared ? 0 : imageId);
}

bool ItemMaster::HasDungeonEscapeSkill() const {
    return SkillId() == SkillType::EscapeDungeon || SkillId() == SkillType::AutoEscapeDungeon;
}

int32_t ItemMaster::GetSellingPrice(int32_t value) const {
    switch (Type) {
        case ItemCategoryType::Weapon:
        case ItemCategoryType::Shield:
        case ItemCategoryType::Arrow:
        case ItemCategoryType::Wand:  // wraps around; only a forged save gets there
            return std::max(0,
                            int32_t(uint32_t(BaseSellingPrice) + uint32_t(value) * uint32_t(CorrectionSellingPrice)));
        case ItemCategoryType::Gold:
            return value;
        default:
            return std::max(0, BaseSellingPrice);
    }
}

int32_t ItemMaster::CalcItemValue(int32_t additionalValue, RandomBase& random) const {
    switch (Type) {
        case ItemCategoryType::Weapon:
        case ItemCategoryType::Shield: {
            static constexpr int32_t kWeights[] = {3, 12, 70, 12, 3};  // of -2 to +2
            return additionalValue + ChooseWithProbability(kWeights, random) - 2;
        }
        case ItemCategoryType::Arrow:
        case ItemCategoryType::Wand:
        case ItemCategoryType::Gold:
            return additionalValue + random.Next(MinUsageCount, MaxUsageCount + 1);
        default:
            return additionalValue;
    }
}

std::string FormatItemValue(ItemCategoryType category, int32_t value) {
    switch (category) {
        case ItemCategoryType::Weapon:
        case ItemCategoryType::Shield:
            return value == 0 ? "" : Format(" {0:+#;-#;}", value);
        case ItemCategoryType::Arrow:
            return Format("({0})", value);
        case ItemCategoryType::Wand:
            return Format("[{0}]", value);
        case ItemCategoryType::Gold:
            return Format("{0:N0}", value);
        case ItemCategoryType::ExpeditionTicket:
        case ItemCategoryType::Medal:
            return Format("(x{0})", value);
        default:
            return "";
    }
}

std::string FormatDisplayName(ItemCategoryType category, std::string_view name, int32_t value) {
    const auto text = FormatItemValue(category, value);
    return category == ItemCategoryType::Gold ? text + "G" : std::string(name) + text;
}

std::string ItemMaster::GetDisplayName(int32_t value) const {
    return FormatDisplayName(Type, Name, value);
}

std::string ItemMaster::GetDisplayNameWithColor(int32_t value, std::string_view color) const {
    const auto name = GetDisplayName(value);
    return color.empty() ? name : Format("<color={0}>{1}</color>", color, name);
}

}  // namespace pelmora
