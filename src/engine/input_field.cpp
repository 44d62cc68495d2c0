#include <algorithm>

#include "engine/device.h"
#include "engine/engine.h"
#include "engine/selectable.h"

namespace pelmora::engine {

namespace {

std::size_t Next(std::string_view s, std::size_t at) {
    if (at < s.size()) at++;
    while (at < s.size() && (s[at] & 0xC0) == 0x80) at++;
    return at;
}
std::size_t Previous(const std::string& s, std::size_t at) {
    if (at > 0) at--;
    while (at > 0 && (s[at] & 0xC0) == 0x80) at--;
    return at;
}
int Count(std::string_view s) {
    return int(std::count_if(s.begin(), s.end(), [](char c) { return (c & 0xC0) != 0x80; }));
}

}  // namespace

void InputField::SetText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    _caret = _text.size();
    Show();
    _valueChanged.OnNext(_text);
}

void InputField::OnPointerClick(PointerEvent&) {
    if (IsInteractable()) Engine().Events().SetSelected(&Object());
}

void InputField::OnSelect() {
    Selectable::OnSelect();
    _editing = IsInteractable();
    _caret = _text.size();
    Show();
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    if (!std::exchange(_editing, false)) return;
    Show();
    _endEdit.OnNext(_text);
}

void InputField::Insert(std::string_view typed) {
    std::string fits;
    for (std::size_t i = 0; i < typed.size();) {
        const std::size_t end = Next(typed, i);
        const auto character = typed.substr(i, end - i);
        i = end;
        if (ContentType == ContentTypes::IntegerNumber && !(character[0] >= '0' && character[0] <= '9') &&
            !(character == "-" && _caret == 0 && fits.empty() && !_text.starts_with('-')))
            continue;
        if ((unsigned char)character[0] < ' ' && !(MultiLine && character == "\n")) continue;
        if (CharacterLimit > 0 && Count(_text) + Count(fits) >= CharacterLimit) break;
        fits += character;
    }
    if (fits.empty()) return;
    _text.insert(_caret, fits);
    _caret += fits.size();
    _valueChanged.OnNext(_text);
}

// Everything that is typed belongs to the field, so the game's own keys rest meanwhile.
bool InputField::OnUpdateSelected() {
    if (!_editing) return false;
    const auto& input = Engine().Input();
    const auto before = _text;
    const auto hit = [&](Control key) {  // repeats while it is held
        if (input.WentDown(key)) return _repeat = 0, true;
        return input.IsHeld(key) && ++_repeat > 30 && _repeat % 3 == 0;
    };
    const bool command = input.IsHeld(Control::Control);
    if (command && input.WentDown(Control::V)) Insert(Engine().Device().Clipboard());
    if (command && input.WentDown(Control::C)) Engine().Device().SetClipboard(_text);
    if (!input.Typed().empty()) Insert(input.Typed());
    if (hit(Control::Backspace) && _caret > 0) {
        const auto from = Previous(_text, _caret);
        _text.erase(from, _caret - from);
        _caret = from;
        _valueChanged.OnNext(_text);
    }
    if (hit(Control::Delete) && _caret < _text.size()) {
        _text.erase(_caret, Next(_text, _caret) - _caret);
        _valueChanged.OnNext(_text);
    }
    if (hit(Control::Left)) _caret = Previous(_text, _caret);
    if (hit(Control::Right)) _caret = Next(_text, _caret);
    if (input.WentDown(Control::Home)) _caret = 0;
    if (input.WentDown(Control::End)) _caret = _text.size();
    if (input.WentDown(Control::Return) && input.Composing().empty()) {
        if (MultiLine)
            Insert("\n");
        else
            Engine().Events().SetSelected(nullptr);
    }
    if (input.WentDown(Control::Escape)) Engine().Events().SetSelected(nullptr);
    Show();
    return true;
}

void InputField::Show() {
    if (auto* text = TextComponent.Get()) {
        std::string shown = _text;
        if (_editing) shown.insert(_caret, Engine().Input().Composing() + "|");
        if (text->GetText() != shown) text->SetText(shown);
    }
    if (auto* hint = Placeholder.Get()) hint->State.a = _text.empty() && !_editing ? 1 : 0;
}

}  // namespace pelmora::engine
