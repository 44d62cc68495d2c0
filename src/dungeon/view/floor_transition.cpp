#include "dungeon/view/floor_transition.h"

#include "base/format.h"
#include "dungeon/mapgen/built_in_floors.h"
#include "engine/animator.h"
#include "engine/graphic.h"
#include "texts/colors.h"
#include "texts/value_texts.h"
#include "ui/view.h"

namespace pelmora {

class FloorTransitionView final : public CommonView {
public:
    Part<engine::Image> Background{this, "background"};
    Part<engine::CanvasGroup> Texts{this, "texts"};

    void Show(const FloorTransitionTexts& texts, bool isDark) {
        Background->Tint.a = isDark;
        Texts->Alpha = 0;
        _floorName->SetText(texts.FloorName);
        _floorNumber->SetText(Format("{0}F <size=36>/ {1}F</size>", texts.FloorNumber, texts.FloorCount));
        const bool isScene = texts.FloorNumber <= DebugFloorCreator::Expedition;
        _floorName->Object().SetActive(!isScene);
        _floorNumber->Object().SetActive(!isScene);

        const bool isCompared = texts.ElapsedTime && texts.BestSeconds.value_or(0) > 0;
        _time->SetActive(texts.ElapsedTime.has_value());
        _difference->Object().SetActive(isCompared);
        if (texts.ElapsedTime) _elapsedTime->SetText(TermExtensions::FormatDigital(*texts.ElapsedTime));
        if (!isCompared) return;
        const int32_t difference = int32_t(texts.ElapsedTime->TotalSeconds()) - *texts.BestSeconds;
        const auto clock = TermExtensions::FormatDigital(TimeSpan::FromSeconds(std::abs(difference)));
        const auto text = Format("[ {0}{1} ]", difference == 0 ? "" : difference < 0 ? "-" : "+", clock);
        _difference->SetText(ToRichText(text, difference <= 0 ? "#00FF00" : "#FF0000"));
        _difference->GetComponent<engine::Animator>()->SetTrigger("Start");
    }

private:
    Part<engine::Text> _floorName{this, "floor-name"}, _floorNumber{this, "floor-number"};
    Part<engine::Text> _elapsedTime{this, "elapsed-time"}, _difference{this, "difference"};
    Part<> _time{this, "time"};
};
REGISTER_VIEW(FloorTransitionView, "UI/FloorTransition");

namespace {

enum class What { Background, Texts };

Routine Fade(engine::Handle<engine::SceneObject> view, What what, float from, float to, float duration) {
    const int ticks = TicksOf(duration);
    for (int i = 1; i <= ticks; i++) {
        co_await NextFrame();
        if (!view) continue;
        auto& parts = *view->GetComponent<FloorTransitionView>();
        (what == What::Background ? parts.Background->Tint.a : parts.Texts->Alpha) =
            from + (to - from) * float(i) / float(ticks);
    }
}

}  // namespace

FloorTransition::~FloorTransition() {
    if (_view) _view->Destroy();
}

Routine FloorTransition::FadeIn(FloorTransitionTexts texts) {
    if (_screen) {
        _view = CreateView("UI/FloorTransition", *_screen);
        _view->GetComponent<FloorTransitionView>()->Show(texts, _isNothingBehind);
    }
    co_await Fade(_view, What::Background, _isNothingBehind, 1, 0.4f);
    co_await Seconds(0.2f);
    if (!texts.FloorName.empty()) co_await Fade(_view, What::Texts, 0, 1, 0.6f);
}
Routine FloorTransition::FadeOut() {
    co_await Fade(_view, What::Background, 1, 0, 0.7f);
    co_await Fade(_view, What::Texts, 1, 0, 0.2f);  // they can be read over the new floor
}

}  // namespace pelmora
