// Texts that are cut to their box, and numbers that a player types.
#pragma once
#include "engine/selectable.h"
#include "ui/element.h"

namespace pelmora {

// Beside a text: ends it with ".." when it is too long and too high for its box.
class TextTrimmer : public TypedBehaviour {
public:
    engine::Vec2 RectSize;  // of the box; 0: as the text's own rectangle

protected:
    void LateStep() override;

private:
    std::optional<std::string> _cachedText;
};

void InitializeIntegerNumber(engine::InputField& field, int32_t digits);
// What can't be read is replaced by the fallback. A field takes digits in groups, a text also a sign and spaces around
// it.
int32_t ParseInt(engine::InputField& field, int32_t fallbackValue);
int32_t ParseInt(engine::Text& text, int32_t fallbackValue);

}  // namespace pelmora
