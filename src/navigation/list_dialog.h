// A dialog to choose from. Its template has a <Choices/> between title and buttons; rows find their views by their
// class.
//     class LanguageSelectionDialog final : public ListDialog<LanguageSelectionDialogModel, LanguageRowModel,
//     LanguageCode> {
//         void Bind(LanguageSelectionDialogModel& model) override { ShowRows(model.Languages); }
//         void OnChosen(LanguageRowModel& row) override { Close(row.Code); }
//     };
#pragma once
#include "engine/layout.h"
#include "navigation/dialog.h"
#include "ui/game_pad_scroll.h"

namespace pelmora {

template <class Model, class Row, class TResult = void>
class ListDialog : public Dialog<Model, TResult> {
protected:
    virtual void OnChosen(Row&) {}  // by a touch or with the game pad

    // A list, or a property that holds one.
    template <class T>
    void ShowRows(const T& rows) {
        this->Follow(rows, [this](const auto& now) {
            Put(*_list, now);
            _empty->Object().SetActive(now.empty());
        });
    }
    // Makes the window as short as a few rows of the standard height allow; the template's height is the most.
    void ShrinkToRows(size_t rowCount) {
        constexpr float kRowHeight = 88, kGap = 8;
        const engine::SceneObject& choices = *_list->Object().Parent();
        auto& height = choices.GetComponent<engine::LayoutElement>()->Height;
        height.Min = height.Preferred =
            std::clamp(float(rowCount) * (kRowHeight + kGap) - kGap, kRowHeight, height.Preferred);
        engine::MarkLayout(*choices.Parent());
    }
    ListView& List() const { return *_list; }
    // Where the game pad begins. Another tab, page or order begins at 0; a list that only changed keeps its place.
    void SetCursor(size_t index) { Cursor().SetCursor(index); }

    void StartInternal() override {
        Dialog<Model, TResult>::StartInternal();
        this->Disposables() += _list->ItemClicked().Subscribe(
            [this](CommonView&, const AnyModel& row) { OnChosen(dynamic_cast<Row&>(*row)); });
    }

private:
    GamePadScroll& Cursor() const { return *_list->template GetComponent<GamePadScroll>(); }
    Part<ListView> _list{this, "list"};
    Part<engine::Text> _empty{this, "empty"};
};

}  // namespace pelmora
