#include "app/dungeonpage/achievement_dialogs.h"

#include "engine/animator.h"
#include "engine/task_helper.h"
#include "engine/templates.h"
#include "navigation/dialog.h"
#include "storage/sound_effects.h"
#include "texts/value_texts.h"

namespace pelmora {

class AchievementAnimationDialog final : public Dialog<AchievementAnimationDialogModel> {
    Part<> _rows{this, "rows"};

    void AwakeInternal() override {
        Dialog::AwakeInternal();
        OpeningSound = nullptr;
    }
    void Bind(AchievementAnimationDialogModel& model) override {
        // It has no button, so it must close after a failed animation, too.
        const auto animation = engine::StartCoroutine(StartAnimationIterator(model), Object());
        animation.OnEnd([self = engine::Handle(*this)] {
            if (self) self->Close();
        });
        animation.FireAndForget();
    }
    Routine StartAnimationIterator(AchievementAnimationDialogModel& model) {
        std::vector<engine::Animator*> changed;
        for (const auto& [type, wasReached] : model.PrevAchievement) {
            auto& row = CreateView("Contents/AchievementAnimationContent", *_rows);
            for (auto* label : row.GetComponentsInChildren<engine::Text>()) Put(*label, TermExtensions::Format(type));
            auto* animator = row.GetComponent<engine::Animator>();
            if (wasReached != model.NowAchievement.at(type))
                changed.push_back(animator);
            else if (wasReached)
                animator->SetTrigger("Pre");
        }
        co_await Seconds(.5f);
        for (auto* animator : changed) {
            animator->SetTrigger("New");
            co_await Seconds(.1f);
            Play(*this, GetPlayList(SoundEffects::EffectGoodness2));
            co_await Seconds(.5f);
        }
        co_await Seconds(2);
    }
};
REGISTER_VIEW(AchievementAnimationDialog, "Dialogs/AchievementAnimationDialog");

class AchievementDetailDialog final : public Dialog<AchievementDetailDialogModel> {
    Part<> _rows{this, "rows"};

    void Bind(AchievementDetailDialogModel& model) override {
        for (const auto& [type, isReached] : model.DungeonAchievement) {
            auto onlyThis = model.DungeonAchievement;
            for (auto& [other, isLit] : onlyThis) isLit = other == type;
            auto& row = CreateView("Contents/AchievementDetailContent", *_rows);
            engine::Part<engine::SceneObject>(row, "stars").AddComponent<ClearIcons>().Show(onlyThis);
            Put(engine::Part<engine::Text>(row, "condition"), TermExtensions::Format(type));
        }
    }
};
REGISTER_VIEW(AchievementDetailDialog, "Dialogs/AchievementDetailDialog");

}  // namespace pelmora
