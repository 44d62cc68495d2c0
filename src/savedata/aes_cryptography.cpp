/*
 * Encrypts and decrypts strings in blocks of 32 bytes, with tables that are computed from the
 * cipher's arithmetic instead of being typed in. The constructor expands the key into 15 round
 * keys for each direction, and Transform runs the same loop both ways with different tables and
 * keys. Encrypt and Decrypt chain the blocks around it. Both start from kFirst on every call and
 * change nothing in the object, so calls do not depend on each other.
 */
#include "savedata/aes_cryptography.h"

#include <bit>
#include <cstring>
#include <stdexcept>

#include "base/format_exception.h"

// Blocks are copied to and from text as raw memory, and row 0 is taken to be the lowest byte of a
// column. Another byte order would turn the rows round.
static_assert(std::endian::native == std::endian::little);

namespace pelmora {

namespace {

using Block = std::array<uint32_t, 8>;
using Bytes = std::array<uint8_t, 256>;
using Columns = std::array<uint32_t, 256>;

// Doubling in the cipher's field of 256 elements: a bit pushed out at the top is folded back with
// 0x1B, so 0x80 becomes 0x1B.
constexpr uint8_t Twice(uint8_t a) {
    return uint8_t(a << 1 ^ (a & 0x80 ? 0x1B : 0));
}
// Adds up doublings by the bits of the factor. For 0x57 and 3 that is 0x57 ^ 0xAE = 0xF9.
constexpr uint8_t Times(uint8_t a, int factor) {
    uint8_t product = 0;
    for (; factor; factor >>= 1, a = Twice(a))
        if (factor & 1) product ^= a;
    return product;
}
// Steps p through all 255 nonzero elements by multiplying by 3, while inverse is divided by 3, so
// that their product stays 1. The first step gives p = 3 and inverse = 0xF6, and entry 3 becomes
// 0x7B. Zero has no inverse and is set apart.
constexpr Bytes kSubstitute = [] {
    Bytes s{};
    uint8_t p = 1, inverse = 1;
    do {
        p = uint8_t(p ^ Twice(p));
        for (const int shift : {1, 2, 4}) inverse = uint8_t(inverse ^ inverse << shift);
        if (inverse & 0x80) inverse ^= 0x09;
        s[p] = 0x63;
        for (const int turn : {0, 1, 2, 3, 4}) s[p] ^= std::rotl(inverse, turn);
    } while (p != 1);
    s[0] = 0x63;
    return s;
}();
constexpr Bytes kRestore = [] {
    Bytes s{};
    for (int i = 0; i < 256; i++) s[kSubstitute[std::size_t(i)]] = uint8_t(i);
    return s;
}();

// What the first byte of a column, once substituted, adds to the whole mixed column. The others add the same, turned.
constexpr Columns MixedColumns(const Bytes& substitute, std::array<int, 4> factors) {
    Columns columns{};
    for (std::size_t i = 0; i < 256; i++)
        for (std::size_t k = 0; k < 4; k++) columns[i] |= uint32_t(Times(substitute[i], factors[k])) << 8 * k;
    return columns;
}
// Entry 0 is 0xA56363C6: the substituted byte 0x63 times 2, 1, 1 and 3, from the lowest byte up.
constexpr Columns kEncrypting = MixedColumns(kSubstitute, {2, 1, 1, 3});
constexpr Columns kDecrypting = MixedColumns(kRestore, {14, 9, 13, 11});

// The byte of each row comes from a column further on, or from further back on the way back.
constexpr std::size_t kShift[] = {0, 1, 3, 4};
template <bool isBack>
uint8_t Shifted(const Block& block, std::size_t column, std::size_t row) {
    // Adding 8 before subtracting keeps the unsigned index from wrapping. In row 2, column 6 reads
    // column 1 when encrypting, and column 1 reads column 6 on the way back.
    return uint8_t(block[(column + (isBack ? 8 - kShift[row] : kShift[row])) % 8] >> 8 * row);
}

template <bool isBack, std::size_t n>
void Transform(Block& block, const std::array<Block, n>& keys) {
    for (std::size_t i = 0; i < 8; i++) block[i] ^= keys[0][i];
    for (std::size_t round = 1; round < n; round++) {
        // Built apart from block, because every new column reads several old ones.
        Block next = keys[round];
        for (std::size_t i = 0; i < 8; i++)
            for (std::size_t row = 0; row < 4; row++) {
                const uint8_t byte = Shifted<isBack>(block, i, row);
                // The last round substitutes and shifts without mixing, hence the plain byte
                // tables.
                next[i] ^= round + 1 < n ? std::rotl((isBack ? kDecrypting : kEncrypting)[byte], int(8 * row))
                                         : uint32_t((isBack ? kRestore : kSubstitute)[byte]) << 8 * row;
            }
        block = next;
    }
}

uint32_t SubstituteAll(uint32_t column) {
    uint32_t result = 0;
    for (int row = 0; row < 4; row++) result |= uint32_t(kSubstitute[uint8_t(column >> 8 * row)]) << 8 * row;
    return result;
}

Block ToBlock(std::string_view text) {  // filled up with zeros
    Block block{};
    std::memcpy(block.data(), text.data(), std::min(text.size(), sizeof block));
    return block;
}
void Add(Block& block, const Block& other) {
    for (std::size_t i = 0; i < 8; i++) block[i] ^= other[i];
}
void Append(std::string& text, const Block& block) {
    text.append(reinterpret_cast<const char*>(block.data()), sizeof block);
}

const Block kFirst = ToBlock(PELMORA_SAVE_VECTOR);
// The extra byte is the literal's closing zero.
static_assert(sizeof PELMORA_SAVE_VECTOR == sizeof(Block) + 1);

}  // namespace

AesCryptography::AesCryptography(std::string_view key) {
    if (key.size() != sizeof(Block)) throw std::invalid_argument("the key of the save files must have 32 characters");
    Block columns = ToBlock(key);
    uint8_t constant = 1;
    for (auto& round : _encryptingKeys) {
        round = columns;
        // Each pass derives the next eight columns in place, so columns[i - 1] is already new.
        // Column 4 gets an additional substitution, as the schedule for 256-bit keys demands.
        columns[0] ^= SubstituteAll(std::rotr(columns[7], 8)) ^ constant;
        for (std::size_t i = 1; i < 8; i++) columns[i] ^= i == 4 ? SubstituteAll(columns[3]) : columns[i - 1];
        constant = Twice(constant);
    }
    // Decryption takes the keys in reverse. The inner ones are also unmixed, because Transform
    // adds a key after the mixing step; the outermost two meet no mixing and stay as they are.
    for (std::size_t round = 0; round <= kRounds; round++) {
        auto& back = _decryptingKeys[kRounds - round] = _encryptingKeys[round];
        if (round == 0 || round == kRounds) continue;
        for (auto& column : back) {
            const uint32_t plain = column;
            column = 0;
            // kDecrypting begins with the reverse substitution, so substituting first cancels it
            // and leaves only the unmixing.
            for (int row = 0; row < 4; row++)
                column ^= std::rotl(kDecrypting[kSubstitute[uint8_t(plain >> 8 * row)]], 8 * row);
        }
    }
}

// The result is rounded up to whole blocks: 33 bytes give 64, 32 stay 32, and none give none.
std::string AesCryptography::Encrypt(std::string_view data) const {
    std::string result;
    result.reserve(data.size() + sizeof(Block));
    Block block = kFirst;
    for (; !data.empty(); data.remove_prefix(std::min(data.size(), sizeof block))) {
        // At this point block still holds the previous encrypted block, which is what chains them.
        Add(block, ToBlock(data));
        Transform<false>(block, _encryptingKeys);
        Append(result, block);
    }
    return result;
}
// A wrong key goes unnoticed here and yields noise; only a length that is no multiple of 32
// throws.
std::string AesCryptography::Decrypt(std::string_view data) const {
    if (data.size() % sizeof(Block)) throw FormatException("the last block is cut off");
    std::string result;
    result.reserve(data.size());
    Block previous = kFirst;
    for (; !data.empty(); data.remove_prefix(sizeof(Block))) {
        const Block current = ToBlock(data);
        Block block = current;
        Transform<true>(block, _decryptingKeys);
        Add(block, previous);
        Append(result, block);
        // The next block needs this one in its encrypted form, hence the copy taken before
        // Transform.
        previous = current;
    }
    return result;
}

}  // namespace pelmora
