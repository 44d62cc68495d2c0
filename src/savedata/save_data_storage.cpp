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

void SaveDataFiles::Load(const std::string& name, const std::function<void(std::string_view)>& decode) const {
    if (!_storage->Exists(name)) return;
    const std::string backup = name + ".bak";
    const auto read = [&](const std::string& file) {
        const std::string bytes = _storage->Read(file);
        decode(_aesCryptography ? _aesCryptography->Decrypt(bytes) : bytes);
    };
    try {
        return read(name);
    } catch (const FormatException&) {
        if (!_isBackup || !_storage->Exists(backup)) {
            SetAside(name);
            throw;
        }
    }
    try {
        read(backup);
    } catch (const FormatException&) {
        SetAside(name);
        SetAside(backup);
        throw;
    }
    _storage->Copy(name, name + ".damaged", true);
    _storage->Copy(backup, name, true);
    _storage->Delete(backup);
}
void SaveDataFiles::SetAside(const std::string& name) const {
    if (!_storage->Exists(name)) return;
    _storage->Delete(name + ".damaged");
    _storage->Move(name, name + ".damaged");
}

}  // namespace pelmora
