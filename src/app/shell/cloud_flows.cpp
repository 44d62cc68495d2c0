#include "app/shell/cloud_flows.h"

#include "app/shell/current_dialog_group.h"
#include "app/shell/loading.h"
#include "app/shell/title_setting_dialog.h"
#include "base/format.h"
#include "gamemodels/backup_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "navigation/dialog_group.h"
#include "platform/cloud_storage.h"
#include "savedata/backup.h"
#include "tasks/combinators.h"
#include "texts/terms/cloud_save_and_restore_dialog.h"
#include "texts/terms/common.h"
#include "texts/terms/title_setting_dialog.h"
#include "texts/value_texts.h"

namespace pelmora {

using CloudTexts = TermDefinition::TitleSettingDialog;

namespace {

struct CloudCopy {
    CloudStorageRequestStatus Status;
    std::optional<pelmora::Backup> Backup;
    std::optional<TimeSpan> PlayTime;
    std::optional<DateTime> Date;
};

std::optional<Backup> Deserialize(const BackupModel& backups, const std::optional<std::string>& data) {
    try {
        return data ? std::optional(backups.Deserialize(*data)) : std::nullopt;
    } catch (const std::exception&) {  // of something else, or damaged
        return {};
    }
}

template <class T>
Task<T> WhileLoading(LoadingIndicator& loading, Task<T> task) {
    co_await loading.LoadingOn([task](CancellationToken) { return Then(task, [](const Task<T>&) {}); }, {});
    co_return task.Result();
}

Task<CloudCopy> ReadAsync(TitleSettingDialogModel& model) {
    const auto slot = co_await WhileLoading(model.Loading, model.Cloud.Read());
    CloudCopy copy{slot.Status, Deserialize(*model.Game.BackupModel, slot.Data), {}, slot.LastModifiedTimestamp};
    if (copy.Backup) {
        copy.PlayTime = TimeSpan::FromSeconds(copy.Backup->SyncResult->TotalDungeonPlayTimeSeconds);
        if (copy.Backup->SavedDate) copy.Date = copy.Backup->SavedDate;
    }
    co_return copy;
}

Task<bool> ConfirmAsync(bool isSaveToCloud, const CloudCopy copy, TimeSpan localPlayTime) {
    const auto model = std::make_shared<CloudSaveAndRestoreDialogModel>();
    model->IsSaveToCloud = isSaveToCloud;
    model->CloudPlayTime = copy.PlayTime;
    model->CloudModifiedTime = copy.Date;
    model->LocalPlayTime = localPlayTime;
    return ShowAsync<bool>(GetDialogGroup(), model);
}

Task<> TellAsync(std::string text) {
    co_await ShowAsync(GetDialogGroup(), std::move(text));
}

TimeSpan LocalPlayTime(const GameModel& game) {
    return TimeSpan::FromSeconds(game.BackupModel->TotalDungeonPlayTimeSeconds());
}

}  // namespace

Task<> SaveToCloudAsync(std::shared_ptr<TitleSettingDialogModel> model) {
    auto& game = model->Game;
    if (model->IsDungeonSuspended) co_return co_await TellAsync(CloudTexts::SaveToCloudIsDungeonSuspendedError());
    if (!game.DungeonModel->IsTutorialCleared())
        co_return co_await TellAsync(CloudTexts::SaveToCloudIsTutorialNotClearedError());
    const auto copy = co_await ReadAsync(*model);
    // A copy that could not be read may be better than this progress.
    if (!copy.Status.IsSuccess()) co_return co_await TellAsync(copy.Status.ErrorMessage);
    if (!co_await ConfirmAsync(true, copy, LocalPlayTime(game))) co_return;
    const auto& backups = *game.BackupModel;
    const auto status =
        co_await WhileLoading(model->Loading, model->Cloud.Write(backups.Serialize(backups.GetBackup())));
    co_await TellAsync(status.IsSuccess() ? CloudTexts::SaveToCloudIsSuccessful() : status.ErrorMessage);
}

Task<> RestoreFromCloudAsync(std::shared_ptr<TitleSettingDialogModel> model) {
    auto& game = model->Game;
    if (model->IsDungeonSuspended) co_return co_await TellAsync(CloudTexts::RestoreFromCloudIsDungeonSuspendedError());
    const auto copy = co_await ReadAsync(*model);
    if (!copy.Status.IsSuccess()) co_return co_await TellAsync(copy.Status.ErrorMessage);
    if (!copy.Backup) co_return co_await TellAsync(CloudTexts::CloudDataNotFound());
    const auto local = LocalPlayTime(game);
    if (!co_await ConfirmAsync(false, copy, local)) co_return;
    if (local > copy.PlayTime &&
        !co_await ShowAsync(GetDialogGroup(), CloudTexts::ConfirmRestoreFromCloud(), CommonDialogMode::DangerCancel))
        co_return;
    game.BackupModel->ResetFromBackup(*copy.Backup);
    co_await TellAsync(CloudTexts::RestoreFromCloudIsSuccessful());
}

// ── what the player compares

class CloudSaveAndRestoreDialog final : public Dialog<CloudSaveAndRestoreDialogModel, bool> {
    Part<engine::Text> _title{this, "title"}, _description{this, "description"};
    Part<engine::Text> _cloudDate{this, "cloud-date"}, _cloudTime{this, "cloud-time"}, _localTime{this, "local-time"};
    Part<> _arrow{this, "arrow"};
    Part<CommonButton> _ok{this, "ok"};

    void Bind(CloudSaveAndRestoreDialogModel& model) override {
        using CloudTexts = TermDefinition::CloudSaveAndRestoreDialog;
        const bool saves = model.IsSaveToCloud;
        Show(_title, saves ? CloudTexts::TitleIsSaveToCloud() : CloudTexts::Title());
        Show(_description, saves ? CloudTexts::DescriptionIsSaveToCloud() : CloudTexts::Description());
        Show(_ok, saves ? CloudTexts::OkButtonIsSaveToCloud() : CloudTexts::OkButton());
        _arrow->SetLocalScale({1, saves ? 1.f : -1.f});

        const auto played = [](TimeSpan time) {
            return Format(CloudTexts::PlayTimeFormat(), TermExtensions::FormatDigital(time));
        };
        Show(_localTime, played(model.LocalPlayTime));
        Show(_cloudTime, model.CloudPlayTime ? played(*model.CloudPlayTime) : TermDefinition::Common::None());
        const bool hasDate = model.CloudPlayTime && model.CloudModifiedTime;
        ShowIf(_cloudDate, hasDate);
        if (hasDate)
            Show(_cloudDate,
                 Format(CloudTexts::ModifiedTimeFormat(), TermExtensions::FormatShortened(*model.CloudModifiedTime)));
        CloseOn(_ok, true);
    }
};
REGISTER_VIEW(CloudSaveAndRestoreDialog, "Dialogs/CloudSaveAndRestoreDialog");

}  // namespace pelmora
