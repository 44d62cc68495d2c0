#include "dungeon/view/dungeon_message_view.h"

#include <algorithm>

#include "masterdata/language.h"
#include "tasks/routine.h"
#include "texts/term_definition.h"

namespace pelmora {

namespace {
bool IsEnglish() {
    return TermDefinition::Source && TermDefinition::Source->LanguageCode() == LanguageCode::En;
}
}  // namespace

DungeonMessageView::DungeonMessageView() : FontSize(IsEnglish() ? 26 : 30) {}

std::vector<std::string> DungeonMessageView::TakeNext() {
    auto next = std::move(_queue.front());
    _queue.pop_front();
    return next;
}

void DungeonMessageView::Show(std::vector<std::string> lines) {
    ScrollValue = 1;
    _scrollElapsed = 0;
    Lines = std::move(lines);
}

void DungeonMessageView::Update() {
    const bool isBehind = _queue.size() > 2;  // by a blow or more
    const int pause = TicksOf(isBehind ? 0.1f : 0.18f), end = TicksOf(3.6f);
    if (_scrollState == ScrollState::Hidden) {
        if (!HasNextMessage()) return;
        _scrollState = ScrollState::ScrollFinished;
        return Show(TakeNext());
    }

    _scrollElapsed++;
    if (_scrollState == ScrollState::ScrollFinished) {
        if (!HasNextMessage()) {
            if (_scrollElapsed >= end) Clear();
        } else if (_scrollElapsed >= pause) {
            auto lines = Lines.Value();
            const auto shown = lines.size();
            do std::ranges::move(TakeNext(), std::back_inserter(lines));
            while (_queue.size() > 1 && lines.size() + _queue.front().size() <= shown + kLines);  // two at once
            if (lines.size() > kLines) _scrollState = ScrollState::Scrolling;
            Show(std::move(lines));
        }
        return;
    }

    const int duration = TicksOf(isBehind ? 0.2f : 0.35f);
    ScrollValue = std::max(0.f, ScrollValue - 1 / float(duration));
    if (ScrollValue > 0.001f) return;
    _scrollState = ScrollState::ScrollFinished;
    Show({Lines.Value().end() - kLines, Lines.Value().end()});
}

void DungeonMessageView::Clear() {
    _scrollState = ScrollState::Hidden;
    Show({});
}
void DungeonMessageView::Forget() {
    _queue.clear();
    Clear();
}

}  // namespace pelmora
