// Measures and places text; needs no screen.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/geometry.h"

namespace pelmora::engine {

enum class TextAnchor {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

// The same character looks different in different countries. The value is the face's index in the font file.
enum class FontFace { Japanese = 0, TraditionalChinese = 3 };

struct TextStyle {
    float size = 28;
    float shrink = 1;                           // of this and of the sizes that tags ask for
    TextAnchor anchor = TextAnchor::UpperLeft;  // only its column matters here
    float lineSpacing = 1;
    FontFace face = FontFace::Japanese;
    bool rich = true;  // reads the tags
    bool operator==(const TextStyle&) const = default;
};

struct Glyph {
    uint32_t id = 0;
    FontFace face{};
    float size = 0;
    Vec2 at;                     // on the baseline, from the upper left corner of the text, y upward
    std::optional<Color> color;  // from a tag
    int byte = 0, line = 0;      // where it stands in the text
};

struct TextLayout {
    std::vector<Glyph> glyphs;
    Vec2 size;
    int lines = 1;
};

// What is left of a text that has tags, and where each byte of it stands in the text.
std::pair<std::string, std::vector<int>> WithoutTags(std::string_view text);

class Fonts {
public:
    Fonts();
    ~Fonts();
    FontFace Face = FontFace::Japanese;  // follows the language

    // Breaks lines at the width; 0 never does.
    TextLayout Lay(std::string_view text, const TextStyle& style, float width = 0) const;
    static const char* File();  // the font collection

private:
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace pelmora::engine
