#include "ui/text_input.h"

#include <charconv>

namespace pelmora {

void TextTrimmer::LateStep() {
    auto* text = GetComponent<engine::Text>();
    if (!text || _cachedText == text->GetText()) return;
    engine::Vec2 box = Object().Rect()->Size();
    if (RectSize.x > 0) box.x = RectSize.x;
    if (RectSize.y > 0) box.y = RectSize.y;
    const auto isOverflow = [&] { return box.x < text->PreferredSize(0).x && box.y < text->PreferredSize(box.x).y; };
    if (isOverflow()) {
        std::string kept = text->GetText().substr(0, size_t(text->BytesThatFit(box)));
        do {
            while (!kept.empty() && (kept.back() & 0xC0) == 0x80) kept.pop_back();  // the rest of a longer character
            if (!kept.empty()) kept.pop_back();
            text->SetText(kept + "..");
        } while (!kept.empty() && isOverflow());
    }
    _cachedText = text->GetText();
}

void InitializeIntegerNumber(engine::InputField& field, int32_t digits) {
    field.CharacterLimit = digits;
    field.ContentType = engine::InputField::ContentTypes::IntegerNumber;
}

namespace {
std::optional<int32_t> Parse(std::string_view digits) {
    int32_t value = 0;
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), value);
    if (error != std::errc() || end != digits.end()) return {};
    return value;
}
}  // namespace

int32_t ParseInt(engine::InputField& field, int32_t fallbackValue) {
    std::string digits = field.Text();
    std::erase(digits, ',');
    if (const auto value = Parse(digits); value && digits[0] != '-') return *value;
    field.SetText(std::to_string(fallbackValue));
    return fallbackValue;
}

int32_t ParseInt(engine::Text& text, int32_t fallbackValue) {
    std::string_view digits = text.GetText();
    const auto first = digits.find_first_not_of(" \t\r\n"), last = digits.find_last_not_of(" \t\r\n");
    digits = first == digits.npos ? "" : digits.substr(first, last - first + 1);
    if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
    if (const auto value = Parse(digits)) return *value;
    text.SetText(std::to_string(fallbackValue));
    return fallbackValue;
}

}  // namespace pelmora
