#include "engine/text.h"

#include <hb.h>
#include <unicode/brkiter.h>
#include <unicode/utext.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <functional>
#include <map>
#include <stdexcept>
#include <string>

namespace pelmora::engine {

namespace {

// A line is this much higher than its characters, which stand in its middle.
constexpr float kLineHeight = 1.4f;
constexpr float kBaseline = 0.88f;  // of a character's height, from its top

constexpr std::pair<std::string_view, uint32_t> kColorNames[] = {
    {"white", 0xffffff}, {"black", 0x000000},  {"red", 0xff0000},   {"green", 0x008000},
    {"blue", 0x0000ff},  {"yellow", 0xffff00}, {"cyan", 0x00ffff},  {"lime", 0x00ff00},
    {"grey", 0x808080},  {"orange", 0xffa500}, {"purple", 0x800080}};

std::optional<Color> ReadColor(std::string_view text) {
    for (const auto& [name, rgb] : kColorNames)
        if (name == text) return Color::Hex(rgb);
    if (text.size() < 7 || text[0] != '#') return {};
    uint32_t value = 0;
    const auto end = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
    if (end.ptr != text.data() + text.size()) return {};
    if (text.size() == 7) return Color::Hex(value);
    if (text.size() == 9) return Color::Hex(value >> 8, float(value & 255) / 255);
    return {};
}

struct Look {
    int from = 0;  // in the plain text
    float size = 0;
    std::optional<Color> color;
};

struct Plain {
    std::string text;
    std::vector<int> byte;  // of the text with its tags
    std::vector<Look> looks;
};

// What is no known tag stays in the text.
Plain ReadTags(std::string_view text, const TextStyle& style) {
    Plain plain;
    std::vector<Look> open{{0, style.size * style.shrink, {}}};
    const auto look = [&](Look next) {
        next.from = int(plain.text.size());
        plain.looks.push_back(next);
    };
    look(open.back());
    for (std::size_t i = 0; i < text.size(); i++) {
        if (style.rich && text[i] == '<') {
            const auto end = text.find_first_of("<>", i + 1);
            const auto tag = end == text.npos || text[end] == '<' ? "" : text.substr(i + 1, end - i - 1);
            Look next = open.back();
            bool known = true;
            if (tag.starts_with("color=")) {
                next.color = ReadColor(tag.substr(6));
                known = next.color.has_value();
                if (known) open.push_back(next);
            } else if (tag.starts_with("size=")) {
                int size = 0;
                std::from_chars(tag.data() + 5, tag.data() + tag.size(), size);
                known = size > 0;
                next.size = float(size) * style.shrink;
                if (known) open.push_back(next);
            } else if ((tag == "/color" || tag == "/size") && open.size() > 1) {
                open.pop_back();
            } else {
                known = false;
            }
            if (known) {
                look(open.back());
                i = end;
                continue;
            }
        }
        if (text[i] == '\r') continue;
        plain.text += text[i];
        plain.byte.push_back(int(i));
    }
    plain.byte.push_back(int(text.size()));
    return plain;
}

// Kana behind a name, a number or a kanji are its particle or its ending, what follows a number is its counter, and
// kanji in a row are one word. ICU sometimes takes them for a new phrase.
bool IsEnding(std::string_view text, std::size_t at) {
    const auto next = text.substr(at, 3), before = text.substr(0, at).substr(at - std::min<std::size_t>(at, 3));
    const bool isNumber = before.size() == 3 && std::string_view("一二三四五六七八九十百千").find(before) != text.npos;
    const auto isKanji = [](std::string_view c) { return c >= "一" && c <= "龠"; };
    return isNumber || (isKanji(before) && isKanji(next)) ||
           (next >= "ぁ" && next <= "ん" &&
            ((before >= "ァ" && before <= "龠") || before == "」" ||
             (at > 0 && text[at - 1] > ' ' && text[at - 1] < 127)));
}

// What ends before a place: a sentence (2), a part of one (1) or neither.
int EndBefore(std::string_view text, std::size_t at) {
    text = text.substr(0, at);
    while (text.ends_with(' ') || text.ends_with("…")) text.remove_suffix(text.back() == ' ' ? 1 : 3);
    const auto before = text.substr(text.size() - std::min<std::size_t>(text.size(), 3));
    if (before == "。" || before == "！" || before == "？") return 2;
    return before == "、" || before == "，" ? 1 : 0;
}

struct Measured {
    Glyph glyph;
    float dx, dy, advance;
    int at;  // in the plain text
};

// Where a text's lines end. Of the shortest ways to break a paragraph it takes the one whose lines end most often with
// a sentence, or else behind a comma; where that makes no difference, a line takes what fits.
class LineBreaker {
public:
    // findBreaks is only asked when something has to be broken: State::Breaks.
    LineBreaker(const std::string& text, const std::vector<Measured>& all, float width,
                std::function<std::vector<char>()> findBreaks)
        : _text(text), _all(all), _width(width), _findBreaks(std::move(findBreaks)), _known(all.size() + 1) {}

    bool IsParagraphEnd(std::size_t i) const { return i == _all.size() || At(i) == '\n'; }
    std::size_t FindEnd(std::size_t start) { return Plan(start).end; }

private:
    struct Line {
        std::size_t end = 0;
        int lines = 0, ends = 0;  // from here to the end of the paragraph
    };

    char At(std::size_t i) const { return _text[std::size_t(_all[i].at)]; }
    std::size_t Fill(std::size_t start) const {
        std::size_t full = start;
        for (float pen = 0; !IsParagraphEnd(full); full++) {
            pen += _all[full].advance;
            if (_width > 0 && At(full) != ' ' && pen > _width + .01f && full > start) break;
        }
        return full;
    }
    Line Plan(std::size_t start) {
        Line& best = _known[start];
        if (best.lines > 0) return best;
        const std::size_t full = Fill(start);
        if (IsParagraphEnd(full)) return best = {full, 1, 0};
        if (_mayBreak.empty()) _mayBreak = _findBreaks();
        for (char least = 2; least > 0 && best.lines == 0; least--)
            for (std::size_t i = full; i > start; i--) {
                const auto at = std::size_t(_all[i].at);
                if (_mayBreak[at] < least) continue;
                const int end = EndBefore(_text, at);
                if (best.lines > 0 && end == 0) continue;  // no reason for a shorter line
                const Line rest = Plan(i);
                const Line line{i, rest.lines + 1, rest.ends + end};
                if (best.lines == 0 || std::pair(-line.lines, line.ends) > std::pair(-best.lines, best.ends))
                    best = line;
            }
        if (best.lines == 0) best = {full, Plan(full).lines + 1, 0};  // a word longer than the line
        return best;
    }

    const std::string& _text;
    const std::vector<Measured>& _all;
    const float _width;
    const std::function<std::vector<char>()> _findBreaks;
    std::vector<char> _mayBreak;
    std::vector<Line> _known;  // by their first character
};

}  // namespace

std::pair<std::string, std::vector<int>> WithoutTags(std::string_view text) {
    auto plain = ReadTags(text, {});
    return {std::move(plain.text), std::move(plain.byte)};
}

struct Fonts::State {
    hb_blob_t* file = hb_blob_create_from_file(File());
    std::map<FontFace, hb_font_t*> fonts;
    std::map<std::string_view, std::unique_ptr<icu::BreakIterator>> breaks;
    hb_buffer_t* buffer = hb_buffer_create();

    ~State() {
        for (auto& [face, font] : fonts) hb_font_destroy(font);
        hb_buffer_destroy(buffer);
        hb_blob_destroy(file);
    }

    hb_font_t* Font(FontFace face) {
        auto& font = fonts[face];
        if (!font) {
            auto* opened = hb_face_create(file, unsigned(face));
            font = hb_font_create(opened);
            hb_face_destroy(opened);
        }
        return font;
    }

    std::vector<Measured> Shape(const Plain& plain, const TextStyle& style) {
        auto* font = Font(style.face);
        const float units = float(hb_face_get_upem(hb_font_get_face(font)));  // to a character's height
        std::vector<Measured> all;
        all.reserve(plain.text.size());
        const hb_feature_t apart{HB_TAG('l', 'i', 'g', 'a'), 0, 0, unsigned(-1)};  // so that a caret finds its place
        for (std::size_t i = 0; i < plain.looks.size(); i++) {
            const Look& look = plain.looks[i];
            const int end = i + 1 < plain.looks.size() ? plain.looks[i + 1].from : int(plain.text.size());
            if (look.from == end) continue;
            hb_buffer_clear_contents(buffer);
            hb_buffer_add_utf8(buffer, plain.text.data(), int(plain.text.size()), unsigned(look.from), end - look.from);
            hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
            hb_buffer_set_language(buffer,
                                   hb_language_from_string(style.face == FontFace::Japanese ? "ja" : "zh-Hant", -1));
            hb_buffer_guess_segment_properties(buffer);
            hb_shape(font, buffer, &apart, 1);
            unsigned count = 0;
            const auto* info = hb_buffer_get_glyph_infos(buffer, &count);
            const auto* place = hb_buffer_get_glyph_positions(buffer, nullptr);
            const auto scaled = [&](int v) { return float(v) * look.size / units; };
            for (unsigned g = 0; g < count; g++) {
                const int at = int(info[g].cluster);
                const char c = plain.text[std::size_t(at)];
                // Kana and ideographs keep their squares; the font would draw some of them together.
                const bool square = uint8_t(c) >= 0xe3;
                const int advance = c == '\n' ? 0
                                    : square  ? hb_font_get_glyph_h_advance(font, info[g].codepoint)
                                              : place[g].x_advance;
                all.push_back(
                    {{info[g].codepoint, style.face, look.size, {}, look.color, plain.byte[std::size_t(at)], 0},
                     square ? 0 : scaled(place[g].x_offset),
                     scaled(place[g].y_offset),
                     scaled(advance),
                     at});
            }
        }
        return all;
    }

    // Where a line may end: 0 not here, 1 here, 2 best here, between two Japanese phrases.
    std::vector<char> Breaks(const std::string& text, FontFace face) {
        std::vector<char> may(text.size() + 1);
        const auto raise = [&](char before, const char* locale) {
            auto& rule = breaks[locale];
            UErrorCode status = U_ZERO_ERROR;
            if (!rule) rule.reset(icu::BreakIterator::createLineInstance(locale, status));
            UText* view = utext_openUTF8(nullptr, text.data(), int64_t(text.size()), &status);
            if (rule && U_SUCCESS(status)) {
                rule->setText(view, status);
                for (int at = rule->first(); at != icu::BreakIterator::DONE; at = rule->next())
                    if (may[std::size_t(at)] == before && (before == 0 || !IsEnding(text, std::size_t(at))))
                        may[std::size_t(at)]++;
            }
            utext_close(view);
        };
        raise(0, face == FontFace::Japanese ? "ja@lb=strict" : "zh_Hant@lb=strict");
        if (face == FontFace::Japanese) raise(1, "ja@lb=strict;lw=phrase");
        return may;
    }
};

const char* Fonts::File() {
    static const char* const found = [] {
        for (const char* file :
             {"/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc", "/usr/share/fonts/noto-cjk/NotoSansCJK-Bold.ttc",
              "/usr/share/fonts/google-noto-cjk/NotoSansCJK-Bold.ttc",
              "/usr/share/fonts/google-noto-sans-cjk-fonts/NotoSansCJK-Bold.ttc",
              "/usr/local/share/fonts/NotoSansCJK-Bold.ttc"})
            if (std::filesystem::exists(file)) return file;
        throw std::runtime_error("The font Noto Sans CJK Bold is missing (package fonts-noto-cjk)");
    }();
    return found;
}

Fonts::Fonts() : _state(std::make_unique<State>()) {}
Fonts::~Fonts() = default;

TextLayout Fonts::Lay(std::string_view text, const TextStyle& style, float width) const {
    const Plain plain = ReadTags(text, style);
    std::vector<Measured> all = _state->Shape(plain, style);
    TextLayout out;
    std::vector<float> widths;
    float top = 0, widest = 0;
    std::size_t from = 0;
    const auto endLine = [&](std::size_t to, std::size_t next) {
        float pen = 0, ink = 0, height = 0;
        for (std::size_t i = from; i < to; i++) {
            height = std::max(height, all[i].glyph.size);
            pen += all[i].advance;
            if (plain.text[std::size_t(all[i].at)] != ' ') ink = pen;
        }
        if (height == 0) height = style.size * style.shrink;
        const float baseline = top - height * ((kLineHeight - 1) / 2 + kBaseline);
        pen = 0;
        for (std::size_t i = from; i < to; i++) {
            Measured& m = all[i];
            m.glyph.at = {pen + m.dx, baseline + m.dy};
            m.glyph.line = int(widths.size());
            pen += m.advance;
            out.glyphs.push_back(m.glyph);
        }
        widths.push_back(ink);
        widest = std::max(widest, ink);
        top -= height * kLineHeight * (next > all.size() ? 1 : style.lineSpacing);
        from = next;
    };

    LineBreaker breaker(plain.text, all, width, [&] { return _state->Breaks(plain.text, style.face); });
    while (from <= all.size()) {
        const auto end = breaker.FindEnd(from);
        endLine(end, breaker.IsParagraphEnd(end) ? end + 1 : end);
    }

    out.lines = int(widths.size());
    out.size = {widest, -top};
    const int column = int(style.anchor) % 3;
    if (column > 0)
        for (Glyph& g : out.glyphs) g.at.x += (widest - widths[std::size_t(g.line)]) * (column == 1 ? .5f : 1.f);
    return out;
}

}  // namespace pelmora::engine
