#include "storage/storage.h"

#include <fcntl.h>
#include <unicode/ucnv.h>
#include <unicode/unistr.h>
#include <unistd.h>

#include <filesystem>
#include <system_error>

namespace pelmora {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const fs::path& path) {
    throw fs::filesystem_error("cannot be read or written", path, std::error_code(errno, std::generic_category()));
}

class Descriptor {
public:
    Descriptor(const fs::path& path, int flags) : _path(path), _file(open(path.c_str(), flags | O_CLOEXEC, 0666)) {
        if (_file < 0 && errno == ENOENT) throw FileNotFoundException(path);
        if (_file < 0) Fail(path);
    }
    ~Descriptor() { close(_file); }
    Descriptor(const Descriptor&) = delete;
    std::string Read() {
        std::string content;
        for (char part[1 << 14]; const auto count = read(_file, part, sizeof part);) {
            if (count < 0 && errno != EINTR) Fail(_path);
            if (count > 0) content.append(part, size_t(count));
        }
        return content;
    }
    void Write(std::string_view content) {
        while (!content.empty()) {
            const auto written = write(_file, content.data(), content.size());
            if (written < 0 && errno != EINTR) Fail(_path);
            if (written > 0) content.remove_prefix(size_t(written));
        }
    }
    void Sync() {
        if (fsync(_file) != 0) Fail(_path);
    }
    void SyncFolder() {
        if (fsync(_file) != 0 && errno != EINVAL) Fail(_path);  // some network shares can't do this with folders
    }

private:
    fs::path _path;
    int _file;
};

// A new name is durable only when its folder was synced.
void SyncFolderOf(const fs::path& path) {
    Descriptor(path.parent_path(), O_RDONLY | O_DIRECTORY).SyncFolder();
}

}  // namespace

LocalFolderStorage::LocalFolderStorage(std::string basePath) : _basePath(std::move(basePath)) {
    std::error_code ignored;  // the first Write tries again, and says why it fails
    fs::create_directories(_basePath, ignored);
}

std::shared_ptr<IStorage> LocalFolderStorage::OpenFolder(const std::string& path) {
    return std::make_shared<LocalFolderStorage>(fs::path(_basePath) / path);
}

std::string LocalFolderStorage::Read(const std::string& path) {
    return Descriptor(fs::path(_basePath) / path, O_RDONLY).Read();
}

void LocalFolderStorage::Write(const std::string& path, std::string_view content) {
    const auto full = fs::path(_basePath) / path;
    const fs::path fresh = full.string() + ".tmp";
    fs::create_directories(_basePath);
    Descriptor file(fresh, O_WRONLY | O_CREAT | O_TRUNC);
    try {
        file.Write(content);
        file.Sync();
        fs::rename(fresh, full);
    } catch (...) {  // a full disk needs the room
        std::error_code ignored;
        fs::remove(fresh, ignored);
        throw;
    }
    SyncFolderOf(full);
}

void LocalFolderStorage::Delete() {
    fs::remove_all(_basePath);
}
void LocalFolderStorage::Delete(const std::string& path) {
    fs::remove_all(fs::path(_basePath) / path);
}
bool LocalFolderStorage::Exists(const std::string& path) {
    return fs::exists(fs::path(_basePath) / path);
}

void LocalFolderStorage::Move(const std::string& source, const std::string& destination) {
    const auto from = fs::path(_basePath) / source, to = fs::path(_basePath) / destination;
    if (!fs::exists(from)) throw FileNotFoundException(from);
    if (fs::exists(to)) throw fs::filesystem_error("cannot move", from, to, make_error_code(std::errc::file_exists));
    fs::rename(from, to);
    SyncFolderOf(to);
}

void LocalFolderStorage::Copy(const std::string& source, const std::string& destination, bool overwrite) {
    const auto from = fs::path(_basePath) / source, to = fs::path(_basePath) / destination;
    if (!fs::is_regular_file(from)) throw FileNotFoundException(from);
    if (!overwrite && fs::exists(to))
        throw fs::filesystem_error("cannot copy", from, to, make_error_code(std::errc::file_exists));
    Write(destination, Read(source));
}

std::vector<std::string> LocalFolderStorage::GetFiles() {
    std::vector<std::string> files;
    if (!fs::exists(_basePath)) return files;
    for (const auto& entry : fs::directory_iterator(_basePath))
        if (!entry.is_directory()) files.push_back(entry.path());
    return files;
}

std::optional<std::string> ReadString(IStorage& storage, const std::string& path) {
    if (!storage.Exists(path)) return {};
    std::string bytes = storage.Read(path);
    int32_t mark = 0;
    UErrorCode error = U_ZERO_ERROR;
    const char* encoding = ucnv_detectUnicodeSignature(bytes.data(), int32_t(bytes.size()), &mark, &error);
    if (!encoding || bytes[0] == '+') return bytes;  // ICU also knows UTF-7's, which is plain letters
    std::string text;
    icu::UnicodeString(bytes.data() + mark, int32_t(bytes.size()) - mark, encoding).toUTF8String(text);
    return text;
}

void DeleteAll(IStorage& storage) {
    for (const auto& file : storage.GetFiles()) storage.Delete(file);
}

}  // namespace pelmora
