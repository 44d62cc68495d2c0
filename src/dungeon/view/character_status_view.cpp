#include "dungeon/view/character_status_view.h"

namespace pelmora {

void CharacterStatusView::Add(StatusType) {}
void CharacterStatusView::Remove(StatusType) {}
void CharacterStatusView::Clear() {}
void CharacterStatusView::Activate() {}
void CharacterStatusView::Deactivate() {}

}  // namespace pelmora
