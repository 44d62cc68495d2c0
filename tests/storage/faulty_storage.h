// A data folder in memory whose operations can be made to fail.
#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <system_error>

#include "storage/storage.h"

namespace pelmora {

struct FaultyDisk {
    using Content = std::map<std::string, std::string>;  // by full path: "/Cache/ranking.dat"
    enum class Access { Look, Read, Write, Rename };     // Write needs room; Rename also deletes
    enum class Fault { None, Before, After };            // After: it is done, but its flush fails

    Content Files;
    std::function<Fault(Access, const std::string& path)> Decide;  // asked before every operation

    // Every such access to a path that ends like this fails.
    void Break(Access access, std::string end = "") {
        Decide = [=](Access asked, const std::string& path) {
            return asked == access && path.ends_with(end) ? Fault::Before : Fault::None;
        };
    }
    void Mend() { Decide = nullptr; }
};

class FaultyStorage final : public IStorage {
    using Access = FaultyDisk::Access;

public:
    explicit FaultyStorage(FaultyDisk& disk, std::string folder = "/") : _disk(disk), _folder(std::move(folder)) {}

    std::shared_ptr<IStorage> OpenFolder(const std::string& path) override {
        return std::make_shared<FaultyStorage>(_disk, Full(path) + "/");
    }
    std::string Read(const std::string& path) override {
        std::string content;
        Do(Access::Read, path, [&] { content = At(path); });
        return content;
    }
    void Write(const std::string& path, std::string_view content) override {
        Do(Access::Write, path, [&] { _disk.Files[Full(path)] = content; });
    }
    void Delete() override { Delete(_folder.substr(0, _folder.size() - 1)); }
    void Delete(const std::string& path) override {
        Do(Access::Rename, path, [&] {
            std::erase_if(_disk.Files,
                          [&](const auto& file) { return (file.first + "/").starts_with(Full(path) + "/"); });
        });
    }
    bool Exists(const std::string& path) override {
        Do(Access::Look, path, [] {});
        return _disk.Files.contains(Full(path));
    }
    void Move(const std::string& source, const std::string& destination) override {
        Do(Access::Rename, source, [&] {
            if (!_disk.Files.emplace(Full(destination), At(source)).second) Fail(destination);
            _disk.Files.erase(Full(source));
        });
    }
    void Copy(const std::string& source, const std::string& destination, bool overwrite) override {
        if (!overwrite && Exists(destination)) Fail(destination);
        Write(destination, Read(source));
    }
    std::vector<std::string> GetFiles() override {
        Do(Access::Look, "", [] {});
        std::vector<std::string> files;
        for (const auto& [path, content] : _disk.Files)
            if (path.substr(0, path.rfind('/') + 1) == _folder) files.push_back(path);
        return files;
    }

private:
    std::string Full(const std::string& path) const { return path.starts_with('/') ? path : _folder + path; }
    const std::string& At(const std::string& path) const {
        if (!_disk.Files.contains(Full(path))) throw FileNotFoundException(path);
        return _disk.Files.at(Full(path));
    }
    [[noreturn]] void Fail(const std::string& path) const {
        throw std::system_error(make_error_code(std::errc::io_error), Full(path));
    }
    void Do(Access access, const std::string& path, const std::function<void()>& operation) {
        const auto fault = _disk.Decide ? _disk.Decide(access, Full(path)) : FaultyDisk::Fault::None;
        if (fault != FaultyDisk::Fault::Before) operation();
        if (fault != FaultyDisk::Fault::None) Fail(path);
    }

    FaultyDisk& _disk;
    std::string _folder;
};

}  // namespace pelmora
