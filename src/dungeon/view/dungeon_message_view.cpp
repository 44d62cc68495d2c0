#include "dungeon/view/dungeon_message_view.h"

#include <algorithm>

#include "masterdata/language.h"
#include "tasks/routine.h"
#include "texts/term_definition.h"

namespace pelmora {

DungeonMessageView::DungeonMessageView() : FontSize(TermDefinition::Language() == LanguageCode::En ? 26 : 30) {}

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

// Time passes twice as quickly while messages wait: so the log keeps up with a fight, and what it says last stays long
// enough to be read.
void DungeonMessageView::Update() {
    Step();
    if (HasNextMessage()) Step();
}

void DungeonMessageView::Step() {
    if (_scrollState == ScrollState::Hidden) {
        if (!HasNextMessage()) return;
        _scrollState = ScrollState::ScrollFinished;
        return Show(TakeNext());
    }

    _scrollElapsed++;
    if (_scrollState == ScrollState::ScrollFinished) {
        if (!HasNextMessage()) {
            if (_scrollElapsed >= TicksOf(3.6f)) Clear();
        } else if (_scrollElapsed >= TicksOf(0.18f)) {
            auto lines = Lines.Value();
            std::ranges::move(TakeNext(), std::back_inserter(lines));
            if (lines.size() > kLines) _scrollState = ScrollState::Scrolling;
            Show(std::move(lines));
        }
        return;
    }

    const int duration = TicksOf(_queue.size() > 2 ? 0.3f : 0.35f);
    ScrollValue = std::max(0.f, 1 - float(_scrollElapsed) / float(duration));
    if (_scrollElapsed < duration) return;
    _scrollState = ScrollState::ScrollFinished;
    Show({Lines.Value().end() - kLines, Lines.Value().end()});
}

void DungeonMessageView::Clear() {
    _scrollState = ScrollState::Hidden;
    Show({});
}

}  // namespace pelmora
