// Files in a place that holds only texts under names: contents are kept as Base64, and a folder is the beginning of a
// name.
#pragma once
#include "storage/storage.h"

namespace pelmora {

class PreferenceStorage final : public IStorage {
public:
    PreferenceStorage(std::shared_ptr<IStorage> texts, std::string basePath)
        : _texts(std::move(texts)), _basePath(std::move(basePath)) {}
    std::shared_ptr<IStorage> OpenFolder(const std::string& path) override {
        return std::make_shared<PreferenceStorage>(_texts, Key(path));
    }
    std::string Read(const std::string& path) override;  // empty when there is none
    void Write(const std::string& path, std::string_view content) override;
    void Delete() override {}
    void Delete(const std::string& path) override { _texts->Delete(Key(path)); }
    bool Exists(const std::string& path) override { return _texts->Exists(Key(path)); }
    void Move(const std::string&, const std::string&) override { throw std::logic_error("not implemented"); }
    void Copy(const std::string&, const std::string&, bool) override { throw std::logic_error("not implemented"); }
    std::vector<std::string> GetFiles() override { return {}; }  // names cannot be listed

private:
    std::string Key(const std::string& path) const { return _basePath + "_" + path; }
    std::shared_ptr<IStorage> _texts;
    std::string _basePath;
};

}  // namespace pelmora
