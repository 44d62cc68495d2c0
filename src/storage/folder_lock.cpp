#include "storage/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <filesystem>

namespace pelmora {

// The folder itself is locked: that needs no room on the disk and leaves no file behind.
FolderLock::FolderLock(const std::string& folder) {
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    _folder = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (_folder < 0 || flock(_folder, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;
    close(_folder);
    throw FolderInUseException("another copy of the game is using " + folder);
}

FolderLock::~FolderLock() {
    if (_folder >= 0) close(_folder);
}

}  // namespace pelmora
