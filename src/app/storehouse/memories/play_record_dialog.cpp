#include "app/storehouse/memories/play_record_dialog.h"

#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "navigation/dialog.h"
#include "texts/value_texts.h"

namespace pelmora {

// A count with its bar, and the button to the rewards for it.
class PlayRecordProgress final : public CommonView {
    Part<engine::Text> _count{this, "count"};
    Part<engine::Slider> _bar{this, "bar"};

public:
    Part<CommonButton> Rewards{this, "rewards"};
    void SetCount(Fraction<int32_t> count) {
        Put(*_count, TermExtensions::Format(count));
        Put(*_bar, count.Bottom > 0 ? float(count.ToProgress()) : 0.f);
    }
};

class PlayRecordDialog final : public Dialog<PlayRecordDialogModel> {
    Part<engine::Text> _totalPlayTime{this, "time"};
    Part<PlayRecordProgress> _gallery{this, "gallery"}, _ranch{this, "ranch"};

    void Bind(PlayRecordDialogModel& model) override {
        Show(_totalPlayTime, TermExtensions::FormatDigital(TimeSpan::FromSeconds(model.TotalDungeonPlayTimeSeconds)));
        _gallery->SetCount(model.GalleryCount);
        _ranch->SetCount(model.RanchCount);
        OnClick(_gallery->Rewards, [this] { ShowRewards(false); });
        OnClick(_ranch->Rewards, [this] { ShowRewards(true); });
    }
    void ShowRewards(bool isRanchReward) {
        pelmora::ShowAsync(GetDialogGroup(), GetDialogModels(*this).CreateGalleryRewardSelection(isRanchReward))
            .FireAndForget();
    }
};
REGISTER_VIEW(PlayRecordDialog, "Dialogs/PlayRecordDialog");

}  // namespace pelmora
