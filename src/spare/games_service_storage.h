// For a port whose games service keeps saved games: the slot lies there, and the player has it on every device.
#pragma once
#include "platform/cloud_storage.h"

namespace pelmora {

class SocialController;

enum class SavedGameRequestStatus : int32_t {
    Success = 1,
    TimeoutError = -1,
    InternalError = -2,
    AuthenticationError = -3,
    BadInputError = -4
};

struct SavedGame {
    std::string Name, Description;
    TimeSpan TotalTimePlayed;
    std::optional<DateTime> LastModifiedTimestamp;
};

template <class T>
struct SavedGameAnswer {
    SavedGameRequestStatus Status;
    T Value{};
};

class ISavedGameClient {
public:
    virtual ~ISavedGameClient() = default;
    // A new one when there is none. Of two versions, the one that was played longer.
    virtual Task<SavedGameAnswer<SavedGame>> OpenAsync(std::string name) = 0;
    virtual Task<SavedGameRequestStatus> CommitAsync(SavedGame game, std::string data) = 0;
    virtual Task<SavedGameAnswer<std::string>> ReadAsync(SavedGame game) = 0;
    virtual void Delete(const SavedGame& game) = 0;
};

// Asks the player to sign in when that is needed.
class GamesServiceCloudStorage final : public ICloudStorage {
public:
    GamesServiceCloudStorage(SocialController& social, ISavedGameClient& client) : _social(social), _client(client) {}
    Task<CloudStorageRequestStatus> Write(std::string data) override;
    Task<CloudStorageReadResult> Read() override;
    Task<CloudStorageRequestStatus> Delete() override;

private:
    Task<SavedGameAnswer<SavedGame>> OpenAsync();
    SocialController& _social;
    ISavedGameClient& _client;
};

}  // namespace pelmora
