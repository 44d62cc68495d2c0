#include "debug/test_dialogs.h"

#include <charconv>

#include "base/format.h"
#include "debug/debug_list_view.h"
#include "drama/drama_manager.h"
#include "drama/portrait.h"
#include "drama/tips_dialog.h"
#include "engine/task_helper.h"
#include "engine/tweens.h"
#include "masterdata/character.h"
#include "masterdata/drama.h"
#include "masterdata/master_repository.h"
#include "navigation/dialog.h"
#include "tasks/combinators.h"
#include "texts/terms/common.h"

namespace pelmora {

namespace {
std::string IdAndTitle(const auto& row) {
    return Format("{0}. {1}", row.Id, row.Title);
}

// The dialog stays open, but invisible, until what it shows has ended in any way.
void HideDuring(engine::SceneObject& dialog, Task<> shown) {
    auto& group = *dialog.GetComponent<engine::CanvasGroup>();
    SetVisible(group, false);
    Then(std::move(shown), WhileExists(dialog, [&group](Task<>) { SetVisible(group, true); })).FireAndForget();
}
}  // namespace

// Lists the categories, then the dramas of one.
class DebugDramaTestDialog final : public Dialog<DebugDramaTestDialogModel> {
    Part<DebugListView> _list{this, "list"};
    Part<CommonButton> _character{this, "character"}, _back{this, "back"};
    const DramaMaster* _category = nullptr;

    void Bind(DebugDramaTestDialogModel& model) override {
        const auto& characters = model.Masters.Characters();
        Follow(model.CharacterIndex, [&](size_t index) { _character->SetLabel(characters[index].Name); });
        OnClick(_character, [&] { model.CharacterIndex = (model.CharacterIndex + 1) % characters.size(); });
        OnClick(_back, [this] { _category ? ShowList(nullptr) : Close(); });
        ShowList(nullptr);
    }
    void ShowList(const DramaMaster* category) {
        _category = category;
        _back->SetLabel(category ? TermDefinition::Common::Back() : TermDefinition::Common::Close());
        _list->Clear(true);
        if (category)
            for (const auto& drama : category->Dramas) _list->Add({IdAndTitle(drama), [&] { PlayHidden(drama.Id); }});
        else
            for (const auto& each : ViewModel()->Masters.Dramas())
                _list->Add({IdAndTitle(each), [&] { ShowList(&each); }});
    }
    // A drama without a libretto for the character ends quietly.
    void PlayHidden(int32_t id) {
        const int32_t character = ViewModel()->Masters.Characters()[ViewModel()->CharacterIndex].Id;
        const auto play = PlayDrama(*this, *GetDataBagValue<DramaManager>(*this), DramaCategory(_category->Id), id,
                                    character, NavigationToken);
        HideDuring(Object(), play);
    }
};
REGISTER_VIEW(DebugDramaTestDialog, "Dialogs/DebugDramaTestDialog");

class DebugTipsTestDialog final : public Dialog<DebugTipsTestDialogModel> {
    Part<DebugListView> _list{this, "list"};

    void Bind(DebugTipsTestDialogModel& model) override {
        for (const auto& tips : model.Masters.TipsList()) {
            const auto show = [&] {
                HideDuring(Object(), model.ShowDialog(std::make_shared<DungeonTipsDialogModel>(tips)));
            };
            _list->Add({IdAndTitle(tips), show});
        }
    }
};
REGISTER_VIEW(DebugTipsTestDialog, "Dialogs/DebugTipsTestDialog");

// Shows the faces of one portrait, on the left, in the middle or on the right.
class DebugDramaActorDialog final : public Dialog<DebugDramaActorDialogModel> {
    Part<PortraitView> _portrait{this, "portrait"};
    Part<engine::InputField> _actorId{this, "actor-id"}, _portraitId{this, "portrait-id"};
    Part<engine::Text> _name{this, "actor"}, _message{this, "message"};
    Part<CommonButton> _create{this, "create"};
    Part<> _faces{this, "faces"}, _positions{this, "positions"};

    void Bind(DebugDramaActorDialogModel& model) override {
        BindId(*_actorId, model.ActorId, 5);
        BindId(*_portraitId, model.PortraitId, 3);
        Follow(model.ActorId, [this](int32_t id) { _name->SetText(ToZeroPadding(id, 5)); });
        OnChosen(*_positions,
                 [this](int i) { _portrait->Object().Rect()->SetAnchoredPosition({float(i - 1) * 160, 0}); });
        _positions->GetComponentInChildren<engine::Toggle>()->SetIsOn(true);
        OnChosen(*_faces, [this](int i) { SetFaceType(FaceType(i)); });
        OnClick(_create, [this, &model] {
            _portrait->Show("Drama/" + GetPortraitPath({model.ActorId.Value(), model.PortraitId.Value()}));
            _faces->GetComponentInChildren<engine::Toggle>()->SetIsOn(true);
        });
    }
    // The number is the field's hint, so that what is typed takes its place.
    void BindId(engine::InputField& field, Property<int32_t>& id, int digits) {
        Follow(id, [&field, digits](int32_t now) { field.Placeholder->SetText(ToZeroPadding(now, digits)); });
        DataContextDisposables() += field.EndEdit().Subscribe([&field, &id](const std::string& text) {
            int32_t typed = 0;
            const auto* end = text.data() + text.size();
            if (!text.empty() && std::from_chars(text.data(), end, typed).ptr == end) id = typed;
            field.SetText("");
        });
    }
    void OnChosen(engine::SceneObject& toggles, std::function<void(int)> action) {
        for (int i = 0; auto* toggle : toggles.GetComponentsInChildren<engine::Toggle>())
            DataContextDisposables() += toggle->ValueChanged().Subscribe([action, index = i++](bool isOn) {
                if (isOn) action(index);
            });
    }
    void SetFaceType(FaceType face) {
        constexpr const char* kNames[] = {"None", "Normal",   "Smile", "Anger",  "Gag",
                                          "Cry",  "Surprise", "Pain",  "Puzzle", "Happiness"};
        _portrait->SetFaceType(face);
        _message->SetText(Format("{0} ({1})", ToElementStateName(face), kNames[int(face)]));
    }
};
REGISTER_VIEW(DebugDramaActorDialog, "Dialogs/DebugDramaActorDialog");

}  // namespace pelmora
