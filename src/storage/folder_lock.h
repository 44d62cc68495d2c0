#pragma once
#include <stdexcept>
#include <string>

namespace pelmora {

struct FolderInUseException : std::runtime_error {
    using runtime_error::runtime_error;
};

// Keeps other programs out of a data folder until it is destroyed or its process ends, however that ends.
class FolderLock {
public:
    // Throws FolderInUseException. A folder that cannot be made or locked is left unlocked.
    explicit FolderLock(const std::string& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

private:
    int _folder;
};

}  // namespace pelmora
