// The one slot for a copy of the player's progress. What is in the bytes is not known here.
#pragma once
#include <optional>
#include <string>

#include "base/date_time.h"
#include "storage/storage.h"
#include "tasks/task.h"

namespace pelmora {

struct CloudStorageRequestStatus {
    std::string ErrorMessage;  // in the player's language
    bool IsSuccess() const { return ErrorMessage.empty(); }
};

struct CloudStorageReadResult {
    CloudStorageRequestStatus Status;
    std::string Description;
    std::optional<DateTime> LastModifiedTimestamp;
    std::optional<std::string> Data;  // none after a success: the slot is empty
};

class ICloudStorage {
public:
    virtual ~ICloudStorage() = default;
    virtual Task<CloudStorageRequestStatus> Write(std::string data) = 0;
    virtual Task<CloudStorageReadResult> Read() = 0;
    virtual Task<CloudStorageRequestStatus> Delete() = 0;
};

// Where no service keeps the copy it lies on the device, in a folder that can be carried to another one.
class DefaultCloudStorage final : public ICloudStorage {
public:
    explicit DefaultCloudStorage(std::shared_ptr<IStorage> folder) : _folder(std::move(folder)) {}
    Task<CloudStorageRequestStatus> Write(std::string data) override;
    Task<CloudStorageReadResult> Read() override;
    Task<CloudStorageRequestStatus> Delete() override;

private:
    std::shared_ptr<IStorage> _folder;
};

}  // namespace pelmora
