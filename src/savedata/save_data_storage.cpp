#include "savedata/save_data_storage.h"

#include <chrono>
#include <thread>

namespace pelmora {

SaveDataFiles::SaveDataFiles(std::shared_ptr<IStorage> storage, std::string_view aesKey, bool isBackup)
    : _storage(std::move(storage)), _isBackup(isBackup) {
    if (!aesKey.empty()) _aesCryptography.emplace(aesKey);
}

void SaveDataFiles::Save(const std::string& name, std::string_view content) const {
    const std::string bytes = _aesCryptography ? _aesCryptography->Encrypt(content) : std::string(content);
    if (_damaged.contains(name)) Recover(name);
    if (_isBackup && _storage->Exists(name)) _storage->Copy(name, name + ".bak", true);
    // Others may hold a file for a moment: virus scanners, backups of the device.
    for (int attempts = 10;; std::this_thread::sleep_for(std::chrono::milliseconds(10))) {
        try {
            return _storage->Write(name, bytes);
        } catch (const std::exception&) {
            if (--attempts == 0) throw;
        }
    }
}

void SaveDataFiles::Read(const std::string& name, const Decode& decode) const {
    const std::string bytes = _storage->Read(name);
    decode(_aesCryptography ? _aesCryptography->Decrypt(bytes) : bytes);
}

void SaveDataFiles::Load(const std::string& name, const Decode& decode) const {
    if (!_storage->Exists(name)) return;
    const std::string backup = name + ".bak";
    try {
        return Read(name, decode);
    } catch (const FormatException&) {
        if (!_isBackup || !_storage->Exists(backup)) {
            SetAside(name);
            throw;
        }
    }
    try {
        Read(backup, decode);
    } catch (const FormatException&) {
        SetAside(name);
        SetAside(backup);
        throw;
    }
    _damaged.insert(name);
    try {
        Recover(name);
    } catch (const std::exception&) {  // the record is read all the same; the next save tries again
    }
}

// By copies, since without the file nobody would look for its backup.
void SaveDataFiles::Recover(const std::string& name) const {
    _storage->Copy(name, name + ".damaged", true);
    _storage->Copy(name + ".bak", name, true);
    _damaged.erase(name);
    _storage->Delete(name + ".bak");
}

void SaveDataFiles::SetAside(const std::string& name) const {
    if (!_storage->Exists(name)) return;
    _storage->Delete(name + ".damaged");
    _storage->Move(name, name + ".damaged");
}

}  // namespace pelmora
