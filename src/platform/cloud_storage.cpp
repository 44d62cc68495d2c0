#include "platform/cloud_storage.h"

#include <chrono>
#include <filesystem>

#include "texts/terms/common.h"

namespace pelmora {

namespace {
constexpr const char* kFile = "pelmora_savedata";

std::optional<DateTime> LastWriteTime(IStorage& folder) {
    for (const std::filesystem::path file : folder.GetFiles()) {
        std::error_code error;
        const auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(file, error));
        if (file.filename() == kFile && !error)
            return DateTime::FromUtc(LocalTime(std::chrono::floor<std::chrono::seconds>(time.time_since_epoch())));
    }
    return {};
}
}  // namespace

Task<CloudStorageRequestStatus> DefaultCloudStorage::Write(std::string data) {
    try {
        _folder->Write(kFile, data);
        co_return CloudStorageRequestStatus{};
    } catch (const std::system_error&) {  // the disk is full, or may not be written to
        co_return CloudStorageRequestStatus{TermDefinition::Common::IOErrorMessage()};
    }
}

Task<CloudStorageReadResult> DefaultCloudStorage::Read() {
    try {
        if (!_folder->Exists(kFile)) co_return CloudStorageReadResult{};
        co_return CloudStorageReadResult{{}, "", LastWriteTime(*_folder), _folder->Read(kFile)};
    } catch (const std::exception&) {
        co_return CloudStorageReadResult{{TermDefinition::Common::IOErrorMessage()}};
    }
}

Task<CloudStorageRequestStatus> DefaultCloudStorage::Delete() {
    try {
        _folder->Delete(kFile);
        co_return CloudStorageRequestStatus{};
    } catch (const std::system_error&) {
        co_return CloudStorageRequestStatus{TermDefinition::Common::IOErrorMessage()};
    }
}

}  // namespace pelmora
