#include "engine/asset_bundle.h"

#include <zip.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <iostream>
#include <sstream>
#include <stdexcept>

#include "base/format.h"

namespace pelmora::engine {

namespace {

zip_int64_t ReadStream(void* user, void* data, zip_uint64_t length, zip_source_cmd_t command) {
    auto& stream = *static_cast<std::istream*>(user);
    const auto size = [&] {
        const auto at = stream.tellg();
        const auto end = stream.seekg(0, std::ios::end).tellg();
        stream.seekg(at);
        return zip_uint64_t(end);
    };
    stream.clear();
    switch (command) {
        case ZIP_SOURCE_OPEN:
            stream.seekg(0);
            return 0;
        case ZIP_SOURCE_READ:
            return stream.read(static_cast<char*>(data), std::streamsize(length)).gcount();
        case ZIP_SOURCE_TELL:
            return stream.tellg();
        case ZIP_SOURCE_SEEK: {
            zip_error_t error;
            const auto to = zip_source_seek_compute_offset(zip_uint64_t(stream.tellg()), size(), data, length, &error);
            return to < 0 || !stream.seekg(to) ? -1 : 0;
        }
        case ZIP_SOURCE_STAT: {
            auto& stat = *static_cast<zip_stat_t*>(data);
            zip_stat_init(&stat);
            stat.size = size();
            stat.valid = ZIP_STAT_SIZE;
            return sizeof stat;
        }
        case ZIP_SOURCE_ERROR: {
            zip_error_t error;
            zip_error_init_with_code(&error, ZIP_ER_READ);
            return zip_error_to_data(&error, data, length);
        }
        case ZIP_SOURCE_FREE:
            delete &stream;
            return 0;
        case ZIP_SOURCE_SUPPORTS:
            return ZIP_SOURCE_SUPPORTS_SEEKABLE;
        default:
            return 0;
    }
}

}  // namespace

std::shared_ptr<const AssetBundle> AssetBundle::LoadFromFile(const std::string& path) {
    return Open(zip_source_file_create(path.c_str(), 0, 0, nullptr));
}
std::shared_ptr<const AssetBundle> AssetBundle::LoadFromStream(std::unique_ptr<std::istream> stream) {
    return Open(zip_source_function_create(ReadStream, stream.release(), nullptr));
}

std::shared_ptr<const AssetBundle> AssetBundle::Open(zip_source* source) {
    auto bundle = std::make_shared<AssetBundle>();
    bundle->_file = zip_open_from_source(source, ZIP_RDONLY, nullptr);
    if (!bundle->_file) return zip_source_free(source), nullptr;
    for (zip_uint64_t i = 0, count = zip_uint64_t(zip_get_num_entries(bundle->_file, 0)); i < count; i++) {
        auto& name = bundle->_names.emplace_back(zip_get_name(bundle->_file, i, ZIP_FL_ENC_RAW));
        for (char& c : name)
            if (c >= 'A' && c <= 'Z') c = char(c + 32);
    }
    return bundle;
}

AssetBundle::~AssetBundle() {
    if (_file) zip_discard(_file);
}

std::string AssetBundle::Load(size_t number) const {
    zip_stat_t about;
    auto* entry = zip_stat_index(_file, number, 0, &about) == 0 ? zip_fopen_index(_file, number, 0) : nullptr;
    if (!entry) throw std::runtime_error("Asset " + _names[number] + " cannot be read: " + zip_strerror(_file));
    // In pieces, since a damaged directory may claim any size.
    constexpr size_t kPiece = 1 << 20;
    std::string bytes;
    bool isWhole = true;
    while (isWhole && bytes.size() < about.size) {
        const size_t read = bytes.size();
        bytes.resize(std::min<size_t>(about.size, read + std::max(read, kPiece)));
        isWhole = zip_fread(entry, bytes.data() + read, bytes.size() - read) == zip_int64_t(bytes.size() - read);
    }
    zip_fclose(entry);
    if (!isWhole) throw std::runtime_error("Asset " + _names[number] + " is damaged");
    return bytes;
}

std::shared_ptr<const AssetBundle> AssetBundleManager::Open(const std::string& name) const {
    const std::string file = _folder + "/" + name;
    if (!std::filesystem::exists(file)) {
        const char* error = std::strerror(ENOENT);
        std::clog << error << "\n";
        throw std::runtime_error(Format("Failed downloading bundle {0} from {1}: {2}", name, file, error));
    }
    auto bundle = AssetBundle::LoadFromFile(file);
    if (!bundle) throw std::runtime_error(Format("{0} is not a valid asset bundle.", name));
    return bundle;
}

std::vector<std::shared_ptr<const AssetBundle>> AssetBundleManager::LoadAssetBundle(const std::string& name) const {
    std::vector<std::shared_ptr<const AssetBundle>> all;
    const std::string platform = std::filesystem::path(_folder).filename();
    std::clog << "Loading Asset Bundle Manifest: " << platform << "\n";
    const auto list = Open(platform);
    for (const auto& asset : list->GetAllAssetNames()) std::clog << asset << "\n";
    std::clog << "from " << name << " bundle\nLoading Asset Bundle : " << name << "\n";
    std::istringstream manifest(list->Load(0));
    for (std::string line, word; std::getline(manifest, line);) {
        std::istringstream words(line);
        if (words >> word && word == name)
            while (words >> word) all.push_back(Open(word));
    }
    all.push_back(Open(name));
    return all;
}

}  // namespace pelmora::engine
