// A dungeon's clear achievements as a row of stars. In a template: <ClearIcons name="stars"/>
#pragma once
#include <map>
#include <optional>

#include "masterdata/dungeon.h"
#include "masterdata/seal_type.h"
#include "ui/element.h"

namespace pelmora {

// In the order in which they are shown.
using DungeonClearStatus = std::map<DungeonClearType, bool>;

class ClearIcons final : public AsyncFrameworkElement {
public:
    // A star for each flag: gold where it is set, rainbow when all are and every seal was kept.
    void Show(const DungeonClearStatus& status, std::optional<SealType> sealed = {});
};

}  // namespace pelmora
