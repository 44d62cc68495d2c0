#pragma once
#include "texts/terms/dungeon_page.h"

namespace pelmora {

using RunTexts = TermDefinition::DungeonPage;  // the log's lines and the questions of a run

}  // namespace pelmora
