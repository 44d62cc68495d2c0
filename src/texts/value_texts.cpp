#include "texts/value_texts.h"

#include <charconv>
#include <cstdlib>

#include "base/format.h"
#include "gamemodels/item_storage_type.h"
#include "masterdata/dungeon.h"
#include "masterdata/enemy.h"
#include "masterdata/expedition.h"
#include "masterdata/shop.h"
#include "texts/colors.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_achievement_type.h"
#include "texts/terms/dungeon_detail_dialog.h"
#include "texts/terms/enemy_type.h"
#include "texts/terms/home_item_selection_dialog.h"

namespace pelmora {

using Common = TermDefinition::Common;

std::string ToHex(engine::Color color) {
    std::string hex = "#";
    for (const float channel : {color.r, color.g, color.b}) {
        const int byte = int(channel * 255 + .5f);
        hex += "0123456789ABCDEF"[byte >> 4 & 15];
        hex += "0123456789ABCDEF"[byte & 15];
    }
    return hex;
}

engine::Color ToColor(std::string_view hex) {
    uint32_t rgb = 0;
    if (hex.size() != 7 || hex[0] != '#' || std::from_chars(hex.begin() + 1, hex.end(), rgb, 16).ptr != hex.end())
        throw FormatException("no colour: " + std::string(hex));
    return engine::Color::Hex(rgb);
}

std::string ToRichText(std::string_view text, std::string_view color) {
    return Format("<color={0}>{1}</color>", color, text);
}

namespace TermExtensions {

namespace {

const std::string kNothing;

struct Parts {
    int64_t days, hours, minutes, seconds;
    explicit Parts(TimeSpan span) {
        const int64_t all = span.Ticks / TimeSpan::kTicksPerSecond;
        days = all / 86400, hours = all / 3600 % 24, minutes = all / 60 % 60, seconds = all % 60;
    }
};

}  // namespace

std::string Format(DateTime date) {
    return pelmora::Format("{0:yyyy/M/d HH:mm}", date.ToLocalTime());
}
std::string FormatShortened(DateTime date) {
    return pelmora::Format("{0:M/d HH:mm}", date.ToLocalTime());
}

std::string FormatPast(TimeSpan duration) {
    const Parts p(TimeSpan{std::abs(duration.Ticks)});
    if (p.days) return pelmora::Format(Common::Past_DaysFormat(), p.days);
    if (p.hours) return pelmora::Format(Common::Past_HoursFormat(), p.hours);
    if (p.minutes) return pelmora::Format(Common::Past_MinutesFormat(), p.minutes);
    return pelmora::Format(Common::Past_SecondsFormat(), p.seconds);
}

std::string FormatDigital(TimeSpan duration) {
    const Parts p(duration);
    const int64_t hours = p.days * 24 + p.hours;
    if (hours < 1) return pelmora::Format(Common::MinutesTimeSpanFormat(), p.minutes, p.seconds);
    return pelmora::Format(Common::HoursTimeSpanFormat(), hours, p.minutes, p.seconds);
}

std::string Format(TimeSpan duration) {
    const Parts p(duration);
    if (p.days < 1) return FormatDigital(duration);
    return pelmora::Format(Common::DaysTimeSpanFormat(), p.days, p.hours, p.minutes, p.seconds);
}

int64_t ToUnixTime(DateTime date) {
    return date.ToUtc().time_since_epoch().count();
}

std::string FormatFraction(int64_t top, int64_t bottom) {
    return pelmora::Format("{0:N0}/{1:N0}", top, bottom);
}

std::string Format(const UnlockCondition& condition) {
    if (const auto* dungeon = dynamic_cast<const UnlockConditionDungeon*>(&condition))
        return pelmora::Format(Common::UnlockConditionDungeonFormat(), dungeon->DungeonMaster()->DungeonName,
                               dungeon->Count);
    if (const auto* errand = dynamic_cast<const UnlockConditionExpedition*>(&condition))
        return pelmora::Format(Common::UnlockConditionExpeditionFormat(), errand->ExpeditionMaster()->Name,
                               errand->Count);
    return GetUnlockingForProductMaster(&condition)->Price ? Common::UnlockConditionBuyGold()
                                                           : Common::UnlockConditionBuyInApplicationPurchase();
}

const std::string& FormatItemCountFormat(ItemStorageType type) {
    using Terms = TermDefinition::HomeItemSelectionDialog;
    return type == ItemStorageType::Baggage ? Terms::StorageCountOfBaggage() : Terms::StorageCountOfStorehouse();
}

const std::string& Format(EnemyType race) {
    using Terms = TermDefinition::EnemyType;
    switch (race) {
        case EnemyType::Beast:
            return Terms::Beast();
        case EnemyType::Inorganic:
            return Terms::Inorganic();
        case EnemyType::DemiHuman:
            return Terms::DemiHuman();
        case EnemyType::Dragon:
            return Terms::Dragon();
        case EnemyType::Slime:
            return Terms::Slime();
        case EnemyType::Plant:
            return Terms::Plant();
        case EnemyType::Devil:
            return Terms::Devil();
        case EnemyType::None:
            break;
    }
    return kNothing;
}

const std::string& Format(DungeonClearType type) {
    using Terms = TermDefinition::DungeonDetailDialog;
    switch (type) {
        case DungeonClearType::Clear:
            return TermDefinition::DungeonAchievementType::Clear();
        case DungeonClearType::SpecialClear:
            return Terms::SpecialClearCountLabel();
        case DungeonClearType::SpecialClearFromCheckpoint:
            return Terms::SpecialClearFromCheckpointCountLabel();
        case DungeonClearType::TargetTimeCleared:
            return Terms::TargetTimeClearedCountLabel();
    }
    return kNothing;
}

std::string Format(bool isOn, std::string_view format) {
    return pelmora::Format(format, isOn ? Common::On() : Common::Off());
}

std::string FormatComparisonText(std::string_view name, std::optional<int32_t> current, int32_t value,
                                 bool isUnidentified) {
    const int32_t old = current.value_or(0);
    const auto color = value > old   ? ColorConstants::PositiveColor
                       : value < old ? ColorConstants::NegativeColor
                                     : "white";
    const auto text = std::to_string(value) + (isUnidentified ? "±?" : "");
    return pelmora::Format("{0}  {1}  →  {2}", name, old, ToRichText(text, color));
}

}  // namespace TermExtensions
}  // namespace pelmora
