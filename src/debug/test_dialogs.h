// Dialogs that show any drama, tips or portrait without playing to where it occurs.
#pragma once
#include "tasks/task.h"
#include "ui/element.h"

namespace pelmora {

class MasterRepository;

struct DebugDramaTestDialogModel : BindableBase {
    explicit DebugDramaTestDialogModel(const MasterRepository& masters) : Masters(masters) {}
    const MasterRepository& Masters;
    Property<size_t> CharacterIndex;  // whose librettos play
};

struct DebugTipsTestDialogModel : BindableBase {
    DebugTipsTestDialogModel(const MasterRepository& masters, std::function<Task<>(AnyModel)> showDialog)
        : Masters(masters), ShowDialog(std::move(showDialog)) {}
    const MasterRepository& Masters;
    const std::function<Task<>(AnyModel)> ShowDialog;  // above this one
};

struct DebugDramaActorDialogModel : BindableBase {
    Property<int32_t> ActorId{1}, PortraitId{1};
};

}  // namespace pelmora
