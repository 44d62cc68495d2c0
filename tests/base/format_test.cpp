#include "base/format.h"

#include <gtest/gtest.h>

#include "spare/angle.h"

namespace pelmora {
namespace {

TEST(Format, ShowsNumbersAsTheTextsAskForThem) {
    const std::tuple<const char*, double, const char*> cases[] = {
        {"{0}", 5, "5"},
        {"{0}", 0.1, "0.1"},
        {"{0:D5}", 42, "00042"},
        {"{0:D2}", -5, "-05"},
        {"{0:N0}", 1234567, "1,234,567"},
        {"{0:N0}", -123, "-123"},
        {"{0:N1}", 1234.25, "1,234.3"},
        {"{0:F1}", 2.25, "2.3"},
        {"{0:P1}", 0.1234, "12.3%"},
        {"{0:P0}", 1, "100%"},
        {"{0:+#;-#;}", 5, "+5"},
        {"{0:+#;-#;}", -5, "-5"},
        {"{0:+#;-#;}", 0, ""},
        {"{0:0.##}", 1.5, "1.5"},
        {"{0:0.##}", 2, "2"},
        {"{0:0.0}", 2, "2.0"},
        {"{0:000}", 7, "007"},
        {"{0:0.#}", -0.04, "-0"},
        {"{0:#,0}", 12345, "12,345"},
        {"{0:#.#}", 0.5, ".5"},
    };
    for (const auto& [pattern, value, text] : cases) EXPECT_EQ(Format(pattern, value), text) << pattern << ' ' << value;
    EXPECT_EQ((Angle{std::numbers::pi_v<float> / 2}.ToString()), "1.5707964 (90)");  // no more digits than a float has
}

TEST(Format, HasShortcutsForTheCommonest) {
    EXPECT_EQ(ToSeparateString(1234567) + " " + ToPercentage(0.125, 1) + " " + ToDecimalString(3.1f, 2) + " " +
                  ToDecimalString(3.1f, 0) + " " + ToZeroPadding(7, 3),
              "1,234,567 12.5% 3.1 3 007");
}

TEST(Format, FillsPlaceholders) {
    using namespace std::chrono;
    const LocalTime time = local_days(2024y / 3 / 4) + 5h + 6min + 7s;
    EXPECT_EQ(Format("{1} {{{0}}} {1}", std::string("a"), "b"), "b {a} b");
    EXPECT_EQ(Format("{0:yyyy/M/d HH:mm}|{0:yyyyMMddHHmmss}", time), "2024/3/4 05:06|20240304050607");
    for (const char* bad : {"{1}", "{", "{x}", "{-1}", "{99999999999999999999}"})
        EXPECT_THROW(Format(bad, 1), FormatException);
}

}  // namespace
}  // namespace pelmora
