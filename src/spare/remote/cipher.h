// Enciphered asset files: AES with a 128-bit key that is made from a password and a salt of at least 8 bytes.
#pragma once
#include <istream>
#include <memory>
#include <string>

namespace pelmora {

// The whole file, in chained blocks with padding. Fails when the file is damaged or the password wrong.
std::string AesDecrypt(const std::string& file, const std::string& password, const std::string& salt);

// Each byte can be read or written by itself, at any place: what lies before it is not needed.
class SeekableAesStream final : public std::iostream {
public:
    SeekableAesStream(std::unique_ptr<std::iostream> base, const std::string& password, const std::string& salt);
    ~SeekableAesStream() override;

private:
    class Buffer;
    std::unique_ptr<Buffer> _buffer;
};

}  // namespace pelmora
