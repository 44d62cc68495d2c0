// The assets that ship with the game: an ordinary zip file of everything that the packers hand over.
#pragma once
#include <filesystem>
#include <map>
#include <string>

class Bundle {
public:
    // The name below the bundle's source folder, with its extension: "Art/pages/0.png".
    void Add(const std::string& name, std::string bytes) { _files[name] = std::move(bytes); }
    void Save(const std::filesystem::path& file) const;

private:
    std::map<std::string, std::string> _files;
};
