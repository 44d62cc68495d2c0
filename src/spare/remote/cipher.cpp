#include "spare/remote/cipher.h"

#include <openssl/evp.h>

#include <array>
#include <cstring>
#include <stdexcept>

namespace pelmora {

namespace {

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
constexpr int kBlock = 16;

// The key, and after it the block that a chain starts from.
std::array<unsigned char, 2 * kBlock> DeriveKey(const std::string& password, const std::string& salt) {
    if (salt.size() < 8) throw std::invalid_argument("the salt is shorter than 8 bytes");
    std::array<unsigned char, 2 * kBlock> key;
    PKCS5_PBKDF2_HMAC_SHA1(password.data(), int(password.size()), reinterpret_cast<const unsigned char*>(salt.data()),
                           int(salt.size()), 1000, int(key.size()), key.data());
    return key;
}

}  // namespace

std::string AesDecrypt(const std::string& file, const std::string& password, const std::string& salt) {
    const auto key = DeriveKey(password, salt);
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    EVP_DecryptInit_ex(cipher.get(), EVP_aes_128_cbc(), nullptr, key.data(), key.data() + kBlock);
    std::string plain(file.size() + kBlock, '\0');
    auto* out = reinterpret_cast<unsigned char*>(plain.data());
    int most = 0, rest = 0;
    if (!EVP_DecryptUpdate(cipher.get(), out, &most, reinterpret_cast<const unsigned char*>(file.data()),
                           int(file.size())) ||
        !EVP_DecryptFinal_ex(cipher.get(), out + most, &rest))
        throw std::runtime_error("the file cannot be deciphered");
    plain.resize(size_t(most + rest));
    return plain;
}

// Holds nothing back: every read and write goes through to the base, at the base's own place.
class SeekableAesStream::Buffer final : public std::streambuf {
public:
    Buffer(std::unique_ptr<std::iostream> base, const std::string& password, const std::string& salt)
        : _base(std::move(base)), _cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free) {
        EVP_EncryptInit_ex(_cipher.get(), EVP_aes_128_ecb(), nullptr, DeriveKey(password, salt).data(), nullptr);
    }

private:
    // The same turns plain bytes into enciphered ones and back.
    void Apply(char* bytes, std::streamsize count, int64_t position) {
        unsigned char counter[kBlock] = {}, key[kBlock];
        for (std::streamsize i = 0; i < count; i++, position++) {
            if (i == 0 || position % kBlock == 0) {
                const int64_t number = position / kBlock + 1;
                std::memcpy(counter, &number, sizeof number);
                int length = 0;
                EVP_EncryptUpdate(_cipher.get(), key, &length, counter, kBlock);
            }
            bytes[i] = char(bytes[i] ^ key[position % kBlock]);
        }
    }
    std::streamsize xsgetn(char* to, std::streamsize count) override {
        _base->clear();
        const int64_t position = _base->tellg();
        const auto got = _base->read(to, count).gcount();
        Apply(to, got, position);
        return got;
    }
    std::streamsize xsputn(const char* from, std::streamsize count) override {
        std::string bytes(from, size_t(count));
        Apply(bytes.data(), count, _base->tellp());
        return _base->write(bytes.data(), count) ? count : 0;
    }
    int_type uflow() override {
        char c;
        return xsgetn(&c, 1) == 1 ? traits_type::to_int_type(c) : traits_type::eof();
    }
    int_type underflow() override {
        const auto c = uflow();
        if (c != traits_type::eof()) _base->seekg(-1, std::ios::cur);
        return c;
    }
    int_type overflow(int_type c) override {
        const char byte = traits_type::to_char_type(c);
        return xsputn(&byte, 1) == 1 ? c : traits_type::eof();
    }
    pos_type seekoff(off_type offset, std::ios::seekdir from, std::ios::openmode which) override {
        _base->clear();
        return which & std::ios::in ? _base->seekg(offset, from).tellg() : _base->seekp(offset, from).tellp();
    }
    pos_type seekpos(pos_type position, std::ios::openmode which) override {
        return seekoff(position, std::ios::beg, which);
    }
    int sync() override { return _base->flush() ? 0 : -1; }

    std::unique_ptr<std::iostream> _base;
    Cipher _cipher;
};

SeekableAesStream::SeekableAesStream(std::unique_ptr<std::iostream> base, const std::string& password,
                                     const std::string& salt)
    : std::iostream(nullptr), _buffer(std::make_unique<Buffer>(std::move(base), password, salt)) {
    rdbuf(_buffer.get());
}
SeekableAesStream::~SeekableAesStream() = default;

}  // namespace pelmora
