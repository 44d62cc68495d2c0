#include "bundle.h"

#include <zip.h>

#include <stdexcept>

void Bundle::Save(const std::filesystem::path& file) const {
    std::filesystem::create_directories(file.parent_path());
    const std::string fresh = file.string() + ".new";
    std::filesystem::remove(fresh);
    int error = 0;
    zip_t* zip = zip_open(fresh.c_str(), ZIP_CREATE | ZIP_EXCL, &error);
    if (!zip) throw std::runtime_error(fresh + " cannot be written");
    for (const auto& [name, bytes] : _files) {
        const std::string path = "Assets/ResourcesOfAssetBundleSource/" + name;
        const auto index =
            zip_file_add(zip, path.c_str(), zip_source_buffer(zip, bytes.data(), bytes.size(), 0), ZIP_FL_ENC_UTF_8);
        if (index < 0) throw std::runtime_error(path + ": " + zip_strerror(zip));
        // Pictures and sound are packed in themselves. The same content always gives the same file.
        const bool packed = name.ends_with(".png") || name.ends_with(".ogg");
        zip_set_file_compression(zip, zip_uint64_t(index), packed ? ZIP_CM_STORE : ZIP_CM_DEFLATE, 0);
        zip_file_set_dostime(zip, zip_uint64_t(index), 0, 0x21, 0);
    }
    if (zip_close(zip) != 0) throw std::runtime_error(fresh + ": " + zip_strerror(zip));
    std::filesystem::rename(fresh, file);
}
