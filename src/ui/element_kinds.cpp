#include "ui/element_kinds.h"

#include <map>
#include <sstream>

#include "base/random.h"
#include "engine/animator.h"
#include "engine/templates.h"
#include "storage/audio_components.h"
#include "storage/sound_effects.h"
#include "ui/buttons.h"
#include "ui/game_pad_scroll.h"
#include "ui/mesh_effects.h"
#include "ui/ordering.h"
#include "ui/scrolling.h"
#include "ui/text_input.h"
#include "ui/widgets.h"

namespace pelmora {

namespace {

using engine::Element;

// Gives the animator beside it another random "rate" for each state.
class RandomAnimationBehaviour final : public TypedBehaviour {
protected:
    void Wake() override {
        auto& animator = *GetComponent<engine::Animator>();
        const auto seed = uint32_t(Engine().Frame()) * 31 + uint32_t(Object().SiblingIndex());
        Disposables() +=
            animator.StateEntered().Subscribe([&animator, random = VisualRandom(seed)](const auto&) mutable {
                animator.SetFloat("rate", random.Value());
            });
    }
};

// top="#RRGGBB" bottom="..." or left and right
std::optional<GradientParameters> GradientOf(const Element& e) {
    if (e.Has("left"))
        return GradientParameters{GradientDirection::Horizontal, e.Color("left", {}), e.Color("right", {})};
    if (e.Has("top")) return GradientParameters{GradientDirection::Vertical, e.Color("top", {}), e.Color("bottom", {})};
    return {};
}

template <class T>
void AddShadow(Element& e) {
    auto& shadow = e.Object.AddComponent<T>();
    shadow.EffectColor = e.Color("shadow-color", shadow.EffectColor);
    shadow.EffectDistance = e.Pair("shadow-pos", {1, 1}) * engine::Vec2{1, -1};
}

// pad="A", or several; for tabs "Left" and "Right". B is the way back, and sounds like it.
template <class T>
void AddControl(Element& e) {
    using enum GamePad::ButtonType;
    using Way = GamePad::DPadButtonType;
    static const std::map<std::string, GamePad::Button> known = {{"A", A},
                                                                 {"B", B},
                                                                 {"X", X},
                                                                 {"Y", Y},
                                                                 {"LB", LB},
                                                                 {"RB", RB},
                                                                 {"RT", RT},
                                                                 {"Start", Start},
                                                                 {"Left", Way::Left},
                                                                 {"Right", Way::Right}};
    auto& control = e.Object.AddComponent<T>();
    std::istringstream names(e.Get("pad"));
    for (std::string name; names >> name;) {
        if (!known.contains(name)) e.Fail("the game pad has no " + name);
        control.Pad.push_back(known.at(name));
        if (name == "B") control.Sound = GetPlayList(SoundEffects::SystemCancel);
    }
}

void AddGlow(Element& e) {
    auto& effect = e.Object.AddComponent<GraphicEffect>();
    effect.Outline.EffectColor = e.Color("glow-color", {});
    effect.Outline.EffectDistance = e.Pair("glow-width", {2, 2});
    effect.Outline.CircleCount = int(e.Number("glow-rings", 1));
    effect.Gradient = GradientOf(e);
}

}  // namespace

void AddElementKinds(engine::Templates& templates) {
    AddAudioElementKinds(templates);
    templates.Add("tinted", [](Element& e) { Dress(e, e.Object.AddComponent<Selectable>()); });
    templates.Add("tinted-toggle", [](Element& e) { Dress(e, e.Object.AddComponent<Toggle>()); });
    templates.Add("tinted-button", [](Element& e) { Dress(e, e.Object.AddComponent<ButtonBase>()); });
    templates.Add("circle-button", [](Element& e) {
        auto& button = e.Object.AddComponent<CircleButton>();
        Dress(e, button);
        button.Distance = e.Number("reach", 0);
    });
    templates.Add("common-button", AddControl<CommonButton>);
    templates.Add("common-toggle", AddControl<CommonToggle>);
    templates.Add<GamePadScroll>("pad-scroll");
    templates.Add("gradient", [](Element& e) {
        if (const auto gradient = GradientOf(e))
            static_cast<GradientParameters&>(e.Object.AddComponent<Gradient>()) = *gradient;
    });
    templates.Add("shadow", AddShadow<Shadow>);
    templates.Add("outline", AddShadow<Outline>);
    templates.Add("glow", AddGlow);
    templates.Add<TextTrimmer>("trim");
    templates.Add<ScrollRectBehaviour>("fading-bars");
    templates.Add<RandomAnimationBehaviour>("random-rate");
    templates.Add("sorted", [](Element& e) { e.Object.AddComponent<OrdererBehaviour>().IsResetOnStart = true; });
    templates.Add("layer", [](Element& e) {
        auto& layer = e.Object.AddComponent<MoveLayerParentBehaviour>();
        layer.Key = e.Get("layer-key");
        e.AfterChildren([&e, &layer] {
            if (auto* rect = e.Below<engine::RectTransform>("layer-object")) layer.Layer = rect->Object();
        });
    });
    templates.Add("to-layer",
                  [](Element& e) { e.Object.AddComponent<RelayOrderableObjectBehaviour>().ParentKey = e.Get("to"); });
}

}  // namespace pelmora
