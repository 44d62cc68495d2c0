#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace pelmora {

// The cipher of the save files: Rijndael with blocks and keys of 256 bits (AES has blocks of 128), in CBC mode with
// zero padding. It only obscures a save; it is no protection.
class AesCryptography {
public:
    explicit AesCryptography(std::string_view key);  // 32 characters
    std::string Encrypt(std::string_view data) const;
    std::string Decrypt(std::string_view data) const;  // with the zeros at the end; only the content knows its length

private:
    using Block = std::array<uint32_t, 8>;  // a column each, the first byte lowest
    static constexpr int kRounds = 14;
    std::array<Block, kRounds + 1> _encryptingKeys, _decryptingKeys;
};

}  // namespace pelmora
