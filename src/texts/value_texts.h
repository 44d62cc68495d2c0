// Values as texts show them, in the player's language.
#pragma once
#include <optional>
#include <string>

#include "base/date_time.h"
#include "base/fraction.h"

namespace pelmora {

enum class DungeonClearType : int32_t;
enum class EnemyType : int32_t;
enum class ItemStorageType : int32_t;
struct UnlockCondition;

namespace TermExtensions {

std::string Format(DateTime date);             // "2024/3/5 07:08", as the device's clock has it
std::string FormatShortened(DateTime date);    // "3/5 07:08"
std::string FormatPast(TimeSpan duration);     // in its largest unit: three hours ago
std::string FormatDigital(TimeSpan duration);  // as a clock, with all its hours
std::string Format(TimeSpan duration);         // with days
int64_t ToUnixTime(DateTime date);

std::string FormatFraction(int64_t top, int64_t bottom);  // "12,345/20,000"
inline std::string Format(Fraction<int32_t> f) {
    return FormatFraction(f.Top, f.Bottom);
}

std::string Format(const UnlockCondition& condition);  // what must be done for it
const std::string& FormatItemCountFormat(ItemStorageType type);
const std::string& Format(EnemyType race);
const std::string& Format(DungeonClearType type);
std::string Format(bool isOn, std::string_view format);  // with the words for on and off

// What wearing something would change: "Attack  5  →  8", the new value in its colour.
std::string FormatComparisonText(std::string_view name, std::optional<int32_t> current, int32_t value,
                                 bool isUnidentified);

}  // namespace TermExtensions
}  // namespace pelmora
