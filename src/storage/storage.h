// The app's files. A file is replaced all at once: whatever happens while it is written, a reader finds either the old
// content or the new.
//     const auto options = storage->OpenFolder("Option");
//     LocalFolderKeyValueStorage(options).Write("config", text);
#pragma once
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace pelmora {

struct FileNotFoundException : std::runtime_error {
    using runtime_error::runtime_error;
};

// A folder. Paths are relative to it; an absolute one, as GetFiles gives, addresses the same file.
class IStorage {
public:
    virtual ~IStorage() = default;
    virtual std::shared_ptr<IStorage> OpenFolder(const std::string& path) = 0;
    virtual std::string Read(const std::string& path) = 0;
    virtual void Write(const std::string& path, std::string_view content) = 0;  // returns when it is safe on the disk
    virtual void Delete() = 0;                         // the folder itself, with all its content
    virtual void Delete(const std::string& path) = 0;  // a file, or a folder with all its content; or nothing
    virtual bool Exists(const std::string& path) = 0;
    virtual void Move(const std::string& source, const std::string& destination) = 0;  // nothing may be there yet
    virtual void Copy(const std::string& source, const std::string& destination, bool overwrite) = 0;  // a file
    virtual std::vector<std::string> GetFiles() = 0;  // those directly inside, with their full paths
};

class LocalFolderStorage final : public IStorage {
public:
    explicit LocalFolderStorage(std::string basePath);  // makes the folder when it is missing
    const std::string& BasePath() const { return _basePath; }
    std::shared_ptr<IStorage> OpenFolder(const std::string& path) override;
    std::string Read(const std::string& path) override;
    void Write(const std::string& path, std::string_view content) override;
    void Delete() override;
    void Delete(const std::string& path) override;
    bool Exists(const std::string& path) override;
    void Move(const std::string& source, const std::string& destination) override;
    void Copy(const std::string& source, const std::string& destination, bool overwrite) override;
    std::vector<std::string> GetFiles() override;

private:
    std::string _basePath;
};

// Nothing when the file is missing. A byte-order mark tells the encoding, else it is UTF-8.
std::optional<std::string> ReadString(IStorage& storage, const std::string& path);
void DeleteAll(IStorage& storage);  // the files; folders inside stay

class IKeyValueStorage {
public:
    virtual ~IKeyValueStorage() = default;
    virtual std::optional<std::string> Read(const std::string& key) = 0;
    virtual void Write(const std::string& key, std::string_view value) = 0;
};

// A text file for each key.
class LocalFolderKeyValueStorage final : public IKeyValueStorage {
public:
    explicit LocalFolderKeyValueStorage(std::shared_ptr<IStorage> storage, std::string extension = ".dat")
        : _storage(std::move(storage)), _extension(std::move(extension)) {}
    std::optional<std::string> Read(const std::string& key) override { return ReadString(*_storage, key + _extension); }
    void Write(const std::string& key, std::string_view value) override { _storage->Write(key + _extension, value); }

private:
    std::shared_ptr<IStorage> _storage;
    std::string _extension;
};

}  // namespace pelmora
