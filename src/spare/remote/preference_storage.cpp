#include "spare/remote/preference_storage.h"

#include <openssl/evp.h>

namespace pelmora {

std::string PreferenceStorage::Read(const std::string& path) {
    std::string text = ReadString(*_texts, Key(path)).value_or("");
    text.erase(text.find_last_not_of(" \t\r\n") + 1);
    const size_t filling = text.size() - std::min(text.find('='), text.size());
    std::string bytes(text.size() / 4 * 3, '\0');
    const auto size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                      reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
    if (size < 0 || filling > 2 || (filling == 2 && !text.ends_with('=')))
        throw std::runtime_error(Key(path) + " holds no Base64 text");
    bytes.resize(size_t(size) - filling);
    return bytes;
}

void PreferenceStorage::Write(const std::string& path, std::string_view content) {
    std::string text((content.size() + 2) / 3 * 4 + 1, '\0');
    const auto size = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                      reinterpret_cast<const unsigned char*>(content.data()), int(content.size()));
    _texts->Write(Key(path), std::string_view(text).substr(0, size_t(size)));
}

}  // namespace pelmora
