#include "app/dungeonpage/adventure_result_detail_dialog.h"

#include "app/dungeonpage/render_character_view.h"
#include "app/home/dialogs/sealed_detail_dialog.h"
#include "app/shell/current_dialog_group.h"
#include "app/shell/replay_check.h"
#include "base/format.h"
#include "gamemodels/dungeon_model.h"
#include "masterdata/character.h"
#include "masterdata/master_repository.h"
#include "navigation/dialog.h"
#include "texts/terms/adventure_result_detail_dialog.h"
#include "texts/terms/common.h"
#include "texts/value_texts.h"

namespace pelmora {

AdventureResultDetailDialogModelBase::AdventureResultDetailDialogModelBase(const MasterRepository& masters,
                                                                           pelmora::AdventureResult result,
                                                                           pelmora::DungeonModel& dungeons)
    : Masters(masters), AdventureResult(std::move(result)), DungeonModel(dungeons) {
    // A stored run may name what the tables no longer have.
    if (const auto* character = masters.GetCharacter(AdventureResult.CharacterMasterId)) {
        using enum InitialRenderCharacterState;
        const auto worn = [&](const auto& item) { return item ? masters.GetItem(item->ItemMasterId) : nullptr; };
        const auto type = AdventureResult.ResultType;
        CharacterRenderViewModel = std::make_shared<RenderCharacterViewModel>(
            character->ImageId, worn(AdventureResult.Weapon), worn(AdventureResult.Shield), nullptr,
            type == DungeonResultType::GameClear  ? Joy
            : type == DungeonResultType::GameOver ? Die
                                                  : None);
    }
    const auto* dungeon = masters.GetDungeon(AdventureResult.DungeonMasterId);
    if (!dungeon) return;
    HasReplay = !dungeon->IsOneTime;
    if (const auto* checkpoint = dungeons.TryStartFromCheckpoint(dungeon->Id);
        checkpoint && AdventureResult.IsStartFromCheckpoint)
        StartFloor = checkpoint->FloorNumber;
}

AdventureResultDetailDialogModel::AdventureResultDetailDialogModel(const MasterRepository& masters,
                                                                   pelmora::AdventureResult result,
                                                                   pelmora::DungeonModel& dungeons,
                                                                   bool protectButtonEnabled)
    : AdventureResultDetailDialogModelBase(masters, std::move(result), dungeons),
      ProtectButtonEnabled(protectButtonEnabled),
      IsProtected(dungeons.RankingStorage.IsProtected(AdventureResult.Date)) {}

bool AdventureResultDetailDialogModel::TrySetProtect(bool wanted) {
    if (!DungeonModel.RankingStorage.TrySetProtect(AdventureResult.Date, wanted)) return false;
    IsProtected = wanted;
    return true;
}

template <class Model>
class AdventureResultDetailDialogBase : public Dialog<Model, AdventureResultDetailDialogResult> {
protected:
    using Texts = TermDefinition::AdventureResultDetailDialog;

    void UpdateAdventureResult(const Model& model) {
        const auto& result = model.AdventureResult;
        const auto name = [&](std::optional<int32_t> itemMasterId, int32_t value) {
            const auto* item = model.Masters.GetItem(itemMasterId);
            return item ? item->GetDisplayName(value) : TermDefinition::Common::None();
        };
        const auto worn = [&](const std::optional<RewardItem>& item) {
            return item ? name(item->ItemMasterId, item->Value) : TermDefinition::Common::None();
        };
        Put(*_description, result.ResultContent);
        Put(*_level, result.Level);
        Put(*_hp, result.MaxHp);
        Put(*_power, Format(Texts::PowerFormat(), result.Power, result.MaxPower));
        Put(*_exp, result.Exp);
        Put(*_gold, result.Gold);
        Put(*_weapon, worn(result.Weapon));
        Put(*_shield, worn(result.Shield));
        Put(*_accessory, worn(result.Accessory));
        Put(*_headgear, name(result.HeadgearId, 0));
        Put(*_turns, result.ElapsedTurns);
        Put(*_time, TermExtensions::FormatDigital(TimeSpan::FromSeconds(result.ElapsedSeconds)));
        Put(*_score, result.Score);
        Put(*_floor,
            Format("{0}F{1}", model.StartFloor,
                   result.IsStartFromCheckpoint ? Format(" ({0})", TermDefinition::Common::Checkpoint()) : ""));
        Put(*_preview, model.CharacterRenderViewModel);
        _seals->SetSealed(result.Sealed);
    }

private:
    Part<RenderCharacterView> _preview{this, "preview"};
    Part<SealMarks> _seals{this, "seals"};
    Part<engine::Text> _description{this, "description"}, _level{this, "level"}, _hp{this, "hp"}, _power{this, "power"},
        _exp{this, "exp"}, _gold{this, "gold"}, _weapon{this, "weapon"}, _shield{this, "shield"},
        _accessory{this, "accessory"}, _headgear{this, "headgear"}, _turns{this, "turns"}, _time{this, "time"},
        _score{this, "score"}, _floor{this, "floor"};
};

class AdventureResultDetailDialog final : public AdventureResultDetailDialogBase<AdventureResultDetailDialogModel> {
    Part<CommonButton> _protect{this, "protect"}, _replay{this, "replay"}, _seal{this, "seal"};
    Part<> _keepsakes{this, "keepsakes"};

    void Bind(AdventureResultDetailDialogModel& model) override {
        UpdateAdventureResult(model);
        ShowIf(_keepsakes, model.HasReplay || model.ProtectButtonEnabled);
        ShowIf(_replay, model.HasReplay);
        OnClick(_replay, [this, &model] {
            // One that can't be kept has only just ended and has no file.
            if (!model.ProtectButtonEnabled || ValidateReplayDataFile(model.AdventureResult, model.DungeonModel).Ok)
                Close(AdventureResultDetailDialogResult::Replay);
            else
                Tell(Texts::ReplayDataFormatIsOld());
        });
        OnClick(_seal, [&model] {
            const auto seals = std::make_shared<SealedDetailDialogModel>(model.AdventureResult.Sealed);
            pelmora::ShowAsync(GetDialogGroup(), seals).FireAndForget();
        });
        ShowIf(_protect, model.ProtectButtonEnabled);
        Follow(model.IsProtected,
               [this](bool isProtected) { Put(*_protect, isProtected ? Texts::Protected() : Texts::Protect()); });
        OnClick(_protect, [&model] {
            if (!model.TrySetProtect(!model.IsProtected)) Tell(Texts::WarnProtectLimit());
        });
    }
    static void Tell(const std::string& message) { pelmora::ShowAsync(GetDialogGroup(), message).FireAndForget(); }
};
REGISTER_VIEW(AdventureResultDetailDialog, "Dialogs/AdventureResultDetailDialog");

class AdventureResultDetailReplayDialog final
    : public AdventureResultDetailDialogBase<AdventureResultDetailReplayDialogModel> {
    void Bind(AdventureResultDetailReplayDialogModel& model) override {
        UpdateAdventureResult(model);
        CloseAfter(TimeSpan::FromSeconds(3));
    }
};
REGISTER_VIEW(AdventureResultDetailReplayDialog, "Dialogs/AdventureResultDetailReplayDialog");

}  // namespace pelmora
