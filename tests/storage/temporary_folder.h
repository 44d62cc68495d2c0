#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>

namespace pelmora {

struct TemporaryFolder {
    std::string Path = (std::filesystem::temp_directory_path() / "pelmora-XXXXXX").string();
    TemporaryFolder() {
        if (!mkdtemp(Path.data())) std::abort();
    }
    ~TemporaryFolder() { std::filesystem::remove_all(Path); }
    TemporaryFolder(const TemporaryFolder&) = delete;
};

}  // namespace pelmora
