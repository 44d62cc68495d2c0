// The save files: a record each, enciphered, replaced all at once.
//     const SaveDataStorage<Ranking> storage(folder, key);
//     storage.SaveStorage("ranking.dat", ranking);
// A file that was read and is malformed (FormatException) is set aside as NAME.damaged. With backups, the previous
// version is kept as NAME.bak and takes its place then. Any other error is one of the disk, and moves nothing.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <set>

#include "base/serializer.h"
#include "savedata/aes_cryptography.h"
#include "savedata/range_check.h"
#include "storage/storage.h"

namespace pelmora {

// All of it that does not depend on the record.
class SaveDataFiles {
public:
    using Decode = std::function<void(std::string_view)>;
    SaveDataFiles(std::shared_ptr<IStorage> storage, std::string_view aesKey, bool isBackup);  // no key: not enciphered
    void Save(const std::string& name, std::string_view content) const;
    void Load(const std::string& name, const Decode& decode) const;
    void Read(const std::string& name, const Decode& decode) const;  // this very file, and nothing is set aside
    bool Exists(const std::string& name) const { return _storage->Exists(name); }
    void Delete(const std::string& name) const { _storage->Delete(name); }
    void SetAside(const std::string& name) const;
    std::vector<std::string> GetStorageFiles() const { return _storage->GetFiles(); }

private:
    void Recover(const std::string& name) const;
    std::shared_ptr<IStorage> _storage;
    std::optional<AesCryptography> _aesCryptography;
    bool _isBackup;
    mutable std::set<std::string> _damaged;  // and still in place: they must not replace their good backups
};

template <Record T>
T DeserializeStorage(std::string_view content) {
    auto data = DeserializeFromBytes<T>(MessagePackSerializerFactory(), content);
    if (!data) throw FormatException("Invalid Storage Data. ");
    ThrowIfOutOfRange(*data);
    return std::move(*data);
}

template <Record T>
class SaveDataStorage : protected SaveDataFiles {
public:
    explicit SaveDataStorage(std::shared_ptr<IStorage> storage, std::string_view aesKey, bool isBackup = false)
        : SaveDataFiles(std::move(storage), aesKey, isBackup) {}

    void SaveStorage(const std::string& name, const T& data) const {
        Save(name, SerializeToBytes(MessagePackSerializerFactory(), data));
    }
    std::optional<T> LoadStorage(const std::string& name) const {  // nothing when there is no such file
        std::optional<T> data;
        Load(name, [&](std::string_view content) { data = DeserializeStorage<T>(content); });
        return data;
    }
};

// Those of which there is one file.
template <Record T>
class SingleFileStorage : SaveDataStorage<T> {
public:
    SingleFileStorage(std::shared_ptr<IStorage> storage, std::string_view aesKey, std::string fileName)
        : SaveDataStorage<T>(std::move(storage), aesKey), _fileName(std::move(fileName)) {}
    void Save(const T& data) const { this->SaveStorage(_fileName, data); }
    std::optional<T> Read() const { return this->LoadStorage(_fileName); }
    bool Exists() const { return SaveDataFiles::Exists(_fileName); }
    void Delete() const { SaveDataFiles::Delete(_fileName); }
    void SetAside() const { SaveDataFiles::SetAside(_fileName); }

private:
    std::string _fileName;
};

}  // namespace pelmora
