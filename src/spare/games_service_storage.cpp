#include "spare/games_service_storage.h"

#include "app/shell/social_controller.h"
#include "tasks/scheduler.h"
#include "texts/value_texts.h"

namespace pelmora {

namespace {

CloudStorageRequestStatus ToCloudStorageRequestStatus(SavedGameRequestStatus status) {
    switch (status) {
        case SavedGameRequestStatus::Success:
            return {};
        case SavedGameRequestStatus::BadInputError:
            return {"The cloud save was refused: the request was not valid."};
        case SavedGameRequestStatus::AuthenticationError:
            return {"The cloud save needs you to sign in again."};
        case SavedGameRequestStatus::TimeoutError:
            return {"The cloud save did not answer in time."};
        default:
            return {"The cloud save failed for an unknown reason."};
    }
}

}  // namespace

Task<SavedGameAnswer<SavedGame>> GamesServiceCloudStorage::OpenAsync() {
    co_await _social.AuthAsync(true).NoThrow();  // the service itself refuses who is not signed in
    co_return co_await _client.OpenAsync("pelmora_savedata");
}

Task<CloudStorageRequestStatus> GamesServiceCloudStorage::Write(std::string data) {
    auto [status, game] = co_await OpenAsync();
    if (status == SavedGameRequestStatus::Success) {
        game.TotalTimePlayed =
            game.TotalTimePlayed + TimeSpan::FromSeconds(60);  // so the newest one was played longest
        game.Description = "Saved at: " + TermExtensions::Format(Scheduler::Current().Now());
        status = co_await _client.CommitAsync(game, std::move(data));
    }
    co_return ToCloudStorageRequestStatus(status);
}

Task<CloudStorageReadResult> GamesServiceCloudStorage::Read() {
    const auto [opened, game] = co_await OpenAsync();
    if (opened != SavedGameRequestStatus::Success)
        co_return CloudStorageReadResult{ToCloudStorageRequestStatus(opened)};
    auto [status, data] = co_await _client.ReadAsync(game);
    CloudStorageReadResult result{ToCloudStorageRequestStatus(status), game.Description, game.LastModifiedTimestamp};
    if (!data.empty()) result.Data = std::move(data);
    co_return result;
}

Task<CloudStorageRequestStatus> GamesServiceCloudStorage::Delete() {
    const auto [status, game] = co_await OpenAsync();
    if (status == SavedGameRequestStatus::Success) _client.Delete(game);
    co_return ToCloudStorageRequestStatus(status);
}

}  // namespace pelmora
