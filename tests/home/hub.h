// The real game at home, played by touch or by game pad.
#pragma once
#include <gtest/gtest.h>

#include "app/shell/main_scene.h"
#include "engine/events.h"
#include "player.h"
#include "progress.h"
#include "storage/temporary_folder.h"

namespace pelmora {

enum class Hand { Touch, Pad };

struct HubFixture : testing::TestWithParam<Hand> {
    using Names = std::vector<std::string>;
    static constexpr int kSettleTicks = 50;  // in which one dialog goes and the next one comes

    Names Dialogs() const {  // from the top
        Names names;
        for (const auto* dialog : Scene.DialogManager.Dialogs()) names.push_back(dialog->Name);
        return names;
    }
    std::string Group() const { return Scene.GroupNavigator.CurrentGroupKey(); }
    engine::SceneObject& Object(std::string_view name) const {
        auto* object = Scene.GroupNavigator.CurrentPage()->Object().FindDeep(name);
        if (!object) throw drive::Failure("the page has no " + std::string(name));
        return *object;
    }
    std::string Focus() const { return Object("focus").Parent()->Name(); }

    // Presses the button of this name. With the pad: by its own pad button, else through the hub's focus.
    void Press(const std::string& name) {
        const auto* object = engine::TouchableObject(Scene.Engine(), name);
        if (!object) throw drive::Failure(name + " is out of reach: " + Player.State());
        const auto* button = object->GetComponent<CommonButton>();
        if (GetParam() == Hand::Touch) {
            const auto middle = object->Rect()->WorldRect().Center();
            Player.Touch(middle, middle, 2);
        } else if (!button->Pad.empty()) {
            const auto binding = std::ranges::find(GamePad::Bindings(), button->Pad[0], &GamePad::Binding::Button);
            Player.Hold(binding->Controls[0], 1);
        } else {
            for (int i = 0; i < 8 && Focus() != name; i++) Player.Hold(engine::Control::PadUp, 1);
            Player.Hold(engine::Control::PadA, 1);
        }
        Player.Wait(kSettleTicks);
    }
    // The same, and these dialogs must be open afterwards.
    void Press(const std::string& name, const Names& dialogs) {
        Press(name);
        if (Dialogs() != dialogs) throw drive::Failure("after " + name + ": " + Player.State());
    }
    // Chooses the row of a list that shows this text. The pad looks for it from the top.
    void Choose(const std::string& text, const Names& dialogs) {
        const auto isSelected = [&] {
            const auto* row = Scene.Engine().Events().Selected();
            return row && std::ranges::any_of(row->GetComponentsInChildren<engine::Text>(), [&](const auto* label) {
                       return label->GetText().find(text) != std::string::npos;
                   });
        };
        if (GetParam() == Hand::Touch) {
            Player.Tap(text);
        } else {
            for (const auto key : {engine::Control::PadUp, engine::Control::PadDown})
                for (int i = 0; i < 20 && !isSelected(); i++) Player.Hold(key, 1);
            if (!isSelected()) throw drive::Failure("the pad does not reach " + text);
            Player.Hold(engine::Control::PadA, 1);
        }
        Player.Wait(kSettleTicks);
        if (Dialogs() != dialogs) throw drive::Failure("after " + text + ": " + Player.State());
    }
    // One must be playing.
    void ReadDrama() {
        const auto& dramas = static_cast<DramaLauncher&>(Scene.DramaManager());
        ASSERT_TRUE(dramas.IsPlaying());
        for (int i = 0; i < 500 && dramas.IsPlaying(); i++) {
            GetParam() == Hand::Touch ? Player.Touch({}, {}, 1) : Player.Hold(engine::Control::PadA, 1);
            Player.Wait(kSettleTicks);
        }
        Player.Wait(kSettleTicks);
    }

    const TemporaryFolder Folder;
    drive::Player Player{{}, Folder.Path};
    GameModel& Game = Player.Progress();
    MainScene& Scene = Player.Game().Scene();
};

inline std::string NameOfHand(const testing::TestParamInfo<Hand>& info) {
    return info.param == Hand::Touch ? "Touch" : "Pad";
}

}  // namespace pelmora
