#pragma once
#include <functional>

#include "tasks/bindable.h"

namespace pelmora {

struct RangedValue {
    std::string Label;
    int32_t Value, MinValue, MaxValue;
    std::function<void(int32_t)> ValueChangedCallback;  // after every step, also one that ends at a bound
};

struct DebugRangeEditorContentModel : BindableBase {
    explicit DebugRangeEditorContentModel(pelmora::RangedValue range) : RangedValue(range), Value(range.Value) {}
    const pelmora::RangedValue RangedValue;
    Property<int32_t> Value;
};

// Edits numbers in steps of 1 and 10. It has no result: the values reach the caller through the callbacks.
struct DebugRangeEditorDialogModel : BindableBase {
    DebugRangeEditorDialogModel(std::string title, std::string description, std::vector<RangedValue> values);
    const std::string Title, Description;
    std::vector<std::shared_ptr<DebugRangeEditorContentModel>> ContentModels;
};

}  // namespace pelmora
