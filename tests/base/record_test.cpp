#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <limits>

#include "base/color.h"
#include "base/random.h"
#include "base/serializer.h"

namespace pelmora {
enum class FeeType : int32_t { Gold = 1, Medal = 2 };
struct Fee : Family<FeeType, struct FeeGold, struct FeeMedal> {
    int32_t Count = 0;
    FIELDS(Count)
};
struct FeeGold : MemberOf<Fee, FeeType::Gold> {
    int32_t Value = 0;
    FIELDS(Value)
};
struct FeeMedal : MemberOf<Fee, FeeType::Medal> {};

struct Milestone {
    int32_t FloorNumber = 0;
    int32_t StartPlayerLevel = 0;
    FIELDS(FloorNumber, StartPlayerLevel)
};
struct Ticket {
    using AliasOf = int32_t;
    int32_t Value = 0;
    bool operator==(const Ticket&) const = default;
};
struct Everything {
    std::optional<uint8_t> A;
    int32_t MHProbability = 0;
    double Volume = 0;
    float Speed = 0;
    bool IsNew = false;
    FeeType Type = FeeType::Gold;
    DateTime Date;
    std::string Name;
    std::optional<std::string> Layer;
    std::vector<bool> Flags;
    std::vector<Ticket> Ids;
    std::optional<Milestone> Checkpoint;
    std::vector<std::shared_ptr<Fee>> Prices;
    std::optional<FeeGold> Gold;
    FIELDS(A, MHProbability, Volume, Speed, IsNew, Type, Date, Name, Layer, Flags, Ids, Checkpoint, Prices, Gold)
};
struct Strict {
    std::string Map;
    std::shared_ptr<Fee> Price;
    FIELDS(Map, Price)
    REQUIRED(Map, Price)
};

namespace {

constexpr MessagePackSerializerFactory kBinary;
constexpr JsonSerializerFactory kJson;

std::string Hex(std::string_view bytes) {
    std::string hex;
    for (const uint8_t b : bytes) hex += "0123456789abcdef"[b >> 4], hex += "0123456789abcdef"[b & 15];
    return hex;
}
std::string Bytes(std::string_view hex) {
    std::string bytes;
    for (size_t i = 0; i + 1 < hex.size(); i += 2) bytes += char(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}
template <class T>
std::string Binary(const T& value) {
    return Hex(SerializeToBytes(kBinary, value));
}

Everything Sample() {
    Everything e;
    e.A = 128;
    e.MHProbability = -33;
    e.Volume = 0.1;
    e.Speed = 1.5f;
    e.IsNew = true;
    e.Type = FeeType::Medal;
    e.Date = *DateTimeParse("2021/03/04 05:06:07");
    e.Name = "a/b\"c\t\\é\x01";
    e.Layer = "";
    e.Flags = {true, false};
    e.Ids = {{5}, {70000}};
    e.Checkpoint = {3, 10};
    e.Prices = {std::make_shared<FeeGold>(), std::make_shared<FeeMedal>()};
    static_cast<FeeGold&>(*e.Prices[0]).Value = 100;
    e.Prices[1]->Count = 2;
    e.Gold.emplace().Value = 7;
    return e;
}

TEST(Record, BinaryFormIsFixed) {
    EXPECT_EQ(Binary(Milestone{3, 10}), "03030a");
    EXPECT_EQ(Binary(std::vector<int32_t>{1, -1}), "0201ff");
    EXPECT_EQ(Binary(std::vector<uint8_t>{1, 255}), "0201ccff");
    EXPECT_EQ(Binary(std::string("abc")), "a3616263");
    EXPECT_EQ(Binary(std::string(40, 'x')).substr(0, 4), "d928");
    EXPECT_EQ(Binary(1.5), "cb3ff8000000000000");
    EXPECT_EQ(Binary(1.5f), "ca3fc00000");
    EXPECT_EQ(Binary(DateTime::Earliest.AddSeconds(1)), "cd03e8");
    EXPECT_EQ(Binary(DateTime{}), "00");
    const std::pair<int64_t, const char*> integers[] = {{127, "7f"},
                                                        {128, "cc80"},
                                                        {200, "ccc8"},
                                                        {65535, "cdffff"},
                                                        {65536, "ce00010000"},
                                                        {-32, "e0"},
                                                        {-33, "d0df"},
                                                        {-129, "d1ff7f"},
                                                        {-32769, "d2ffff7fff"},
                                                        {int64_t(1) << 32, "cf0000000100000000"},
                                                        {INT64_MIN, "d38000000000000000"}};
    for (const auto& [value, bytes] : integers) {
        EXPECT_EQ(Binary(value), bytes);
        EXPECT_EQ(DeserializeFromBytes<int64_t>(kBinary, Bytes(bytes)), value);
    }
    std::vector<std::shared_ptr<Fee>> prices{std::make_shared<FeeGold>(), std::make_shared<FeeMedal>()};
    EXPECT_EQ(Binary(prices),
              "02"
              "01030000"
              "020100");
}

TEST(Record, EveryFieldSurvivesBothFormats) {
    const auto sample = Sample();
    EXPECT_TRUE(DeserializeFromBytes<Everything>(kBinary, SerializeToBytes(kBinary, sample) + std::string(16, '\0')) ==
                sample);
    EXPECT_TRUE(DeserializeFromBytes<Everything>(kJson, ToJson(sample)) == sample) << ToJson(sample);
    Everything empty;
    empty.Date = DateTime::Earliest;
    EXPECT_TRUE(DeserializeFromBytes<Everything>(kBinary, SerializeToBytes(kBinary, empty)) == empty);
    empty.Layer = "";  // absent and empty differ
    const auto back = DeserializeFromBytes<Everything>(kBinary, SerializeToBytes(kBinary, empty));
    EXPECT_TRUE(back->Layer && back->Layer->empty());
}

TEST(Record, MalformedBinaryDataAreRefused) {
    const std::pair<const char*, const char*> cases[] = {
        {"0303", "the data end inside a value"},  // ends where a field should start
        {"01cb3ff8000000000000", "cannot convert to int. actual: _double"},
        {"01c0", "cannot convert to int. actual: _null"},
        {"01a161", "no number where one must be"},
    };
    for (const auto& [bytes, message] : cases) {
        try {
            DeserializeFromBytes<Milestone>(kBinary, Bytes(bytes));
            ADD_FAILURE() << bytes;
        } catch (const FormatException& e) {
            EXPECT_STREQ(e.what(), message);
        }
    }
    using Prices = std::vector<std::shared_ptr<Fee>>;
    EXPECT_THROW(DeserializeFromBytes<std::vector<int32_t>>(kBinary, Bytes("ce7fffffff00")),
                 FormatException);  // hostile count
    EXPECT_THROW(DeserializeFromBytes<std::vector<int32_t>>(kBinary, Bytes("ff")), FormatException);
    EXPECT_THROW(DeserializeFromBytes<std::vector<int32_t>>(kBinary, Bytes("cf000000010000000100")), FormatException);
    EXPECT_THROW(DeserializeFromBytes<std::string>(kBinary, Bytes("db7fffffff00")), FormatException);
    EXPECT_THROW(DeserializeFromBytes<std::string>(kBinary, Bytes("9191")), FormatException);
    EXPECT_THROW(DeserializeFromBytes<Prices>(kBinary, Bytes("010900")), FormatException);  // no such member
    EXPECT_THROW(DeserializeFromBytes<std::vector<FeeGold>>(kBinary, Bytes("01c0030507")), FormatException);  // no type
    EXPECT_THROW(DeserializeFromBytes<DateTime>(kBinary, Bytes("cfffffffffffffffff")), FormatException);
    EXPECT_THROW(DeserializeFromBytes<Strict>(kBinary, Bytes("01a0")), FormatException);
    EXPECT_THROW(DeserializeFromBytes<Strict>(kBinary, Bytes("03a0c0")), FormatException);
    EXPECT_FALSE(DeserializeFromBytes<Milestone>(kBinary, ""));
    EXPECT_FALSE(DeserializeFromBytes<Milestone>(kBinary, Bytes("c0")));
    EXPECT_EQ(DeserializeFromBytes<Milestone>(kBinary, Bytes("0703"
                                                             "0a")),
              (Milestone{3, 10}));  // a longer mask
}

TEST(Record, JsonFormIsFixed) {
    EXPECT_EQ(
        ToJson(Sample()),
        R"({"a":128,"m_h_probability":-33,"volume":0.1,"speed":1.5,"is_new":true,"type":2,"date":"2021/03/04 05:06:07",)"
        R"("name":"a\/b\"c\t\\é)"
        "\x01"
        R"(","layer":"","flags":[true,false],"ids":[5,70000],)"
        R"("checkpoint":{"floor_number":3,"start_player_level":10},)"
        R"("prices":[{"discriminator":1,"count":0,"value":100},{"discriminator":2,"count":2}],)"
        R"("gold":{"discriminator":1,"count":0,"value":7}})");
    const std::pair<double, const char*> numbers[] = {{0.0, "0"},
                                                      {-0.0, "0"},
                                                      {1, "1"},
                                                      {500, "500"},
                                                      {12.3, "12.3"},
                                                      {-2.5, "-2.5"},
                                                      {0.001, "0.001"},
                                                      {0.0001, "0.0001"},
                                                      {0.00001, "1E-05"},
                                                      {1e14, "100000000000000"},
                                                      {1e15, "1E+15"},
                                                      {1.5e20, "1.5E+20"},
                                                      {1e100, "1E+100"},
                                                      {1e-300, "1E-300"},
                                                      {1234567890123456, "1.234567890123456E+15"},
                                                      {5e-324, "5E-324"},
                                                      {64.71, "64.71"}};
    for (const auto& [value, text] : numbers) {
        EXPECT_EQ(ToJson(value), text);
        EXPECT_EQ(DeserializeFromBytes<double>(kJson, text), value);
    }
    EXPECT_EQ(ToJson(1234567.f), "1234567");
    EXPECT_EQ(ToJson(12345678.f), "1.2345678E+07");
    EXPECT_EQ(ToJson(0.1f), "0.1");
    EXPECT_EQ(ToJson(UINT64_MAX), "18446744073709551615");
    Everything e;
    e.Volume = std::numeric_limits<double>::infinity();
    EXPECT_EQ(ToJson(e).find("volume"), std::string::npos);  // one odd value must not make the file unreadable
}

TEST(Record, NumbersSurviveJson) {
    auto random = XorshiftRandom::FromSeed(1);
    for (int i = 0; i < 20000; i++) {
        const double any = std::bit_cast<double>(uint64_t(random.NextUInt()) << 32 | random.NextUInt());
        const double share = random.NextDouble(), price = random.Next(1000000) / 100.0;
        const int64_t whole = int64_t(random.NextUInt()) << random.Next(33) >> random.Next(33);
        for (const double value : {any, share, price})
            if (std::isfinite(value)) ASSERT_EQ(DeserializeFromBytes<double>(kJson, ToJson(value)), value);
        ASSERT_EQ(DeserializeFromBytes<float>(kJson, ToJson(float(price))), float(price));
        ASSERT_EQ(ToJson(-whole), std::to_string(-whole));
        ASSERT_EQ(DeserializeFromBytes<int64_t>(kJson, std::to_string(whole) + ' '), whole);
    }
}

TEST(Record, DamagedDataDoNoHarm) {
    auto random = XorshiftRandom::FromSeed(1);
    const auto damage = [&](auto format, std::string bytes) {
        for (int i = random.Next(1, 4); i > 0; i--)
            bytes[size_t(random.Next(int(bytes.size())))] = char(random.NextUInt());
        bytes.resize(size_t(random.Next(int(bytes.size()) + 1)));
        bytes.shrink_to_fit();  // so that the sanitizers see every step too far
        try {
            return bool(DeserializeFromBytes<Everything>(format, bytes));
        } catch (const FormatException&) {
            return false;
        }
    };
    int read = 0;
    for (int i = 0; i < 5000; i++)
        read += damage(kBinary, SerializeToBytes(kBinary, Sample())) + damage(kJson, ToJson(Sample()));
    EXPECT_GT(read, 0);
}

TEST(Record, JsonIsReadAsPeopleWriteIt) {
    const auto e = DeserializeFromBytes<Everything>(kJson,
                                                    "\xef\xbb\xbf"
                                                    R"(
        { "unknown" : [1, {"name": "}"}, "\\"], "name" : "\u00e9\n\/\q\ud83d\ude00", "is_new": true,
          "m_h_probability": -5, "m_h_probability": 6, "a": null,
          "prices": [ {"count": 3, "x": {"discriminator": 1}, "discriminator": 2}, {"count": 4}, null ] } )");
    ASSERT_TRUE(e);
    EXPECT_EQ(e->Name, "é\n/😀");
    EXPECT_EQ(e->MHProbability, 6);
    EXPECT_TRUE(e->IsNew);
    ASSERT_EQ(e->Prices.size(), 3u);
    ASSERT_TRUE(e->Prices[0]);
    EXPECT_EQ(e->Prices[0]->Discriminator(), FeeType::Medal);
    EXPECT_FALSE(e->Prices[1]);  // nobody can tell what it is, and it must not take its neighbour's type
}

TEST(Record, JsonNumbersTooSmallToHoldAreZero) {
    const std::string zeros(400, '0');
    for (const std::string& text : {std::string("1E-400"), std::string("-1e-400"), "0." + zeros + "1"})
        EXPECT_EQ(DeserializeFromBytes<double>(kJson, text), 0) << text;
    EXPECT_EQ(DeserializeFromBytes<float>(kJson, "1E-50"), 0);
    for (const std::string& text : {std::string("1E+400"), "1" + zeros + "E-1"})
        EXPECT_THROW(DeserializeFromBytes<double>(kJson, text), FormatException) << text;
}

TEST(Record, JsonErrorsSayWhere) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {R"({"name":True})", "True", "1, 9"},
        {"{\"name\":\"é\",\n \"volume\":[]}", "SQUARED_OPEN", "2, 11"},
        {R"({"m_h_probability":1.5})", "NUMBER", "1, 20"},
        {R"({"flags":[true)", "NONE", "1, 15"},
        {R"({"name":"ab)", "NONE", "1, 12"},
        {R"({"date":"2020/13/01"})", "STRING", "1, 9"},
        {R"({"m_h_probability":true})", "TRUE", "1, 20"},
        {"{\n \"prices\":[\n  {\"count\" 3}]}", "NUMBER", "3, 3"},  // the object, which lacks a colon
        {R"({"":1})", "STRING", "1, 1"},
    };
    for (const auto& [text, token, location] : cases) {
        try {
            DeserializeFromBytes<Everything>(kJson, text);
            ADD_FAILURE() << text;
        } catch (const JsonDeserializerException& e) {
            EXPECT_STREQ(e.what(), token) << text;
            EXPECT_EQ(e.Diagnostics.Location.ToString(), location) << text;
        }
    }
    try {
        DeserializeFromBytes<Everything>(
            kJson, R"({"name":"x\\","prices":[{"discriminator":1},{"discriminator":1,"value":{}}]})");
        ADD_FAILURE();
    } catch (const JsonDeserializerException& e) {
        EXPECT_EQ(e.Diagnostics.Keys, (std::vector<std::string>{"prices", "value"}));
    }
    EXPECT_THROW(DeserializeFromBytes<Strict>(kJson, R"({"price":{"discriminator":1}})"), FormatException);
}

TEST(Record, DatesAreReadInTheirOwnOffset) {
    const std::pair<const char*, const char*> cases[] = {{"2020/01/15 12:34:56", "2020/01/15 12:34:56"},
                                                         {"2020/01/15 12:34:56 +00:00", "2020/01/15 21:34:56"},
                                                         {"2020/01/15 12:34:56 -05:30", "2020/01/16 03:04:56"},
                                                         {"2020/01/15 12:34:56 +14:00", "2020/01/15 07:34:56"},
                                                         {"2020\\/01\\/15", "2020/01/15 00:00:00"},
                                                         {"1899/12/31", "1900/01/01 09:00:00"},
                                                         {"", "1900/01/01 09:00:00"}};
    for (const auto& [text, shown] : cases) {
        ASSERT_TRUE(DateTimeParse(text)) << text;
        EXPECT_EQ(ToJson(*DateTimeParse(text)), '"' + std::string(shown) + '"') << text;
    }
    for (const char* text : {"2020", "2020/13/01", "2020/01/15 24:00:00", "x", "2020/1x/1", "2020/257/15",
                             "2020/1/-241", "99999999999/1/1", "2020/01/15 12:34:56 +14:01",
                             "2020/01/15 12:34:56 +71582789:00", "9999/12/31 23:59:59 -00:01"})
        EXPECT_FALSE(DateTimeParse(text)) << text;
}

struct Remembered : ICachedSerializable {
    int32_t Count = 0;
    FIELDS(Count)
};

TEST(Records, OneWithACacheIsSerializedOnce) {
    Remembered record;
    record.Count = 1;
    EXPECT_EQ(ToJson(record), R"({"count":1})");
    record.Count = 2;
    EXPECT_EQ(ToJson(record), R"({"count":1})");
    record.IsCached = false;
    EXPECT_EQ(ToJson(record), R"({"count":2})");
}

TEST(Records, AColourWithoutAlphaLeavesItsPlaceEmpty) {
    EXPECT_EQ((Color{{}, 255, 0, 16}.ToString()), "A=, R=255, G=0, B=16");
    EXPECT_EQ((Color{128, 1, 2, 3}.ToString()), "A=128, R=1, G=2, B=3");
}

}  // namespace
}  // namespace pelmora
