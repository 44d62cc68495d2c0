#include "debug/range_editor.h"

#include "navigation/list_dialog.h"

namespace pelmora {

DebugRangeEditorDialogModel::DebugRangeEditorDialogModel(std::string title, std::string description,
                                                         std::vector<RangedValue> values)
    : Title(std::move(title)), Description(std::move(description)) {
    for (auto& value : values) ContentModels.push_back(std::make_shared<DebugRangeEditorContentModel>(value));
}

class DebugRangeEditorContent final : public View<DebugRangeEditorContentModel> {
    Part<engine::Text> _value{this, "value"};
    Part<CommonButton> _minus10{this, "minus10"}, _minus1{this, "minus1"}, _plus1{this, "plus1"},
        _plus10{this, "plus10"};

    void Bind(DebugRangeEditorContentModel& row) override {
        Follow(row.Value, [&](int32_t value) { _value->SetText(row.RangedValue.Label + " " + std::to_string(value)); });
        OnClick(_minus10, [&row] { UpdateValue(row, -10); });
        OnClick(_minus1, [&row] { UpdateValue(row, -1); });
        OnClick(_plus1, [&row] { UpdateValue(row, 1); });
        OnClick(_plus10, [&row] { UpdateValue(row, 10); });
    }
    static void UpdateValue(DebugRangeEditorContentModel& row, int32_t added) {
        const auto& range = row.RangedValue;
        row.Value = std::clamp(row.Value + added, range.MinValue, range.MaxValue);
        if (range.ValueChangedCallback) range.ValueChangedCallback(row.Value);
    }
};
REGISTER_VIEW(DebugRangeEditorContent, "Development/DebugRangeEditorContent");

class DebugRangeEditorDialog final : public Dialog<DebugRangeEditorDialogModel> {
    Part<engine::Text> _title{this, "title"}, _description{this, "description"};
    Part<ListView> _list{this, "list"};

    void Bind(DebugRangeEditorDialogModel& model) override {
        Show(_title, model.Title);
        Show(_description, model.Description);
        Show(_list, model.ContentModels);
    }
};
REGISTER_VIEW(DebugRangeEditorDialog, "Dialogs/DebugRangeEditorDialog");

}  // namespace pelmora
