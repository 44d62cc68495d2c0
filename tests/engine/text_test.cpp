#include "engine/text.h"

#include <gtest/gtest.h>

#include "engine/engine.h"
#include "engine/graphic.h"

using namespace pelmora::engine;

namespace {

std::string Line(const TextLayout& layout, std::string_view text, int line) {
    std::string out;
    for (std::size_t i = 0; i < layout.glyphs.size(); i++) {
        if (layout.glyphs[i].line != line) continue;
        const int from = layout.glyphs[i].byte,
                  to = i + 1 < layout.glyphs.size() ? layout.glyphs[i + 1].byte : int(text.size());
        out += text.substr(std::size_t(from), std::size_t(to - from));
    }
    return out;
}

}  // namespace

TEST(Fonts, MeasuresExactly) {
    const Fonts fonts;
    EXPECT_EQ(fonts.Lay("こねこね", {.size = 30}).size, (Vec2{120, 42}));  // full-width characters are squares
    EXPECT_EQ(fonts.Lay("一\n二三", {.size = 20}).size, (Vec2{40, 56}));
    EXPECT_EQ(fonts.Lay("", {.size = 20}).size, (Vec2{0, 28}));
    EXPECT_LT(fonts.Lay("AV", {.size = 100}).size.x,
              fonts.Lay("A", {.size = 100}).size.x + fonts.Lay("V", {.size = 100}).size.x);  // kerning
}

TEST(Fonts, BreaksLinesWhereTheLanguageAllowsIt) {
    const Fonts fonts;
    struct Case {
        std::string_view text;
        FontFace face;
        float width;
        std::vector<std::string> lines;
    };
    for (const Case& c :
         {Case{"おなかがすいた。もう歩けない",
               FontFace::Japanese,
               28 * 7.5f,
               {"おなかが", "すいた。", "もう歩けない"}},  // between phrases, and the last one between sentences
          Case{"一まい。二回数えました", FontFace::Japanese, 28 * 7.5f, {"一まい。", "二回数えました"}},
          Case{"ザルをたおした！ 経験値+9", FontFace::Japanese, 28 * 10.5f, {"ザルをたおした！ ", "経験値+9"}},
          Case{"火は、半分だけ。ケーキは、無事",
               FontFace::Japanese,
               28 * 11.5f,
               {"火は、半分だけ。", "ケーキは、無事"}},  // rather than behind the comma
          Case{"お茶が三ばい。だれかのお茶会、とちゅうだったみたい",
               FontFace::Japanese,
               28 * 12.4f,
               {"お茶が三ばい。", "だれかのお茶会、", "とちゅうだったみたい"}},           // also lines before the last
          Case{"すいた。もう", FontFace::Japanese, 28 * 3.5f, {"すい", "た。", "もう"}},  // no line begins with a stop
          Case{"「ふう」「ああ」",
               FontFace::Japanese,
               28 * 5,
               {"「ふう」", "「ああ」"}},  // nor ends with an opening quote
          Case{"您打了他，好極了", FontFace::TraditionalChinese, 28 * 4, {"您打了", "他，", "好極了"}},
          Case{"Never brave, never late", FontFace::Japanese, 190, {"Never brave, ", "never late"}},
          Case{"Donaudampfschiff", FontFace::Japanese, 120, {"Donaud", "ampfsch", "iff"}}}) {
        const auto layout = fonts.Lay(c.text, {.size = 28, .face = c.face}, c.width);
        ASSERT_EQ(layout.lines, int(c.lines.size())) << c.text;
        for (std::size_t i = 0; i < c.lines.size(); i++) EXPECT_EQ(Line(layout, c.text, int(i)), c.lines[i]);
        EXPECT_LE(layout.size.x, c.width);
    }
}

TEST(Fonts, TagsColourAndSizeWhatTheyEnclose) {
    const Fonts fonts;
    const auto layout = fonts.Lay("a<color=#ff4040>b<size=56>c</size></color><color=lime>d</color><b>", {.size = 28});
    ASSERT_EQ(layout.glyphs.size(), 7u);  // an unknown tag is plain text
    EXPECT_FALSE(layout.glyphs[0].color);
    EXPECT_EQ(layout.glyphs[1].color, Color::Hex(0xff4040));
    EXPECT_EQ(layout.glyphs[2].color, Color::Hex(0xff4040));
    EXPECT_EQ(layout.glyphs[2].size, 56);
    EXPECT_EQ(layout.glyphs[3].color, Color::Hex(0x00ff00));
    EXPECT_EQ(layout.glyphs[3].size, 28);
    EXPECT_EQ(fonts.Lay("<size=9>x", {.size = 28, .rich = false}).glyphs.size(), 9u);  // a player's own words
}

TEST(Text, ShrinksUntilItFits) {
    Engine engine;
    auto& object = engine.Canvas().AddChild("Label");
    object.AddComponent<RectTransform>().SetSizeDelta({100, 40});
    auto& text = object.AddComponent<Text>();
    text.SetText("ごはんですよ");
    text.Wrap = false;
    EXPECT_EQ(text.Layout().size.x, 168);
    text.MinSize = 12;
    EXPECT_EQ(text.Layout().size.x, 96);  // 16 for each character
    EXPECT_EQ(text.PreferredSize(0).x, 168);
    text.Alignment = TextAnchor::LowerRight;
    EXPECT_FLOAT_EQ(text.Origin().x, -46);
    object.Rect()->SetSizeDelta({400, 40});
    EXPECT_EQ(text.Layout().size.x, 168);
    EXPECT_EQ(text.BytesThatFit({90, 40}), 9);  // three characters
}
