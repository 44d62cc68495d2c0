#include "platform/cloud_storage.h"

#include <chrono>
#include <filesystem>

#include "texts/term_definition.h"

namespace pelmora {

namespace {
constexpr const char* kFile = "pelmora_savedata";

DateTime LastWriteTime(const std::filesystem::path& file) {
    constexpr int64_t secondsBefore1970 = 62'135'596'800;
    const auto since1970 = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(file)).time_since_epoch();
    return DateTime{secondsBefore1970 * DateTime::kTicksPerSecond}.AddSeconds(
        std::chrono::duration<double>(since1970).count());
}
}  // namespace

Task<CloudStorageRequestStatus> DefaultCloudStorage::Write(std::string data) {
    try {
        _folder.Write(kFile, data);
        co_return CloudStorageRequestStatus{};
    } catch (const std::system_error&) {  // the disk is full, or may not be written to
        co_return CloudStorageRequestStatus{TermDefinition::Common::IOErrorMessage()};
    }
}

Task<CloudStorageReadResult> DefaultCloudStorage::Read() {
    try {
        co_return CloudStorageReadResult{{}, "", LastWriteTime(_folder.BasePath() + "/" + kFile), _folder.Read(kFile)};
    } catch (const std::system_error&) {  // it isn't there
        co_return CloudStorageReadResult{{TermDefinition::TitleSettingDialog::CloudDataNotFound()}};
    }
}

Task<CloudStorageRequestStatus> DefaultCloudStorage::Delete() {
    _folder.Delete(kFile);
    co_return CloudStorageRequestStatus{};
}

}  // namespace pelmora
