// Both stored formats against the libraries that are known for their speed: 5,000 records of 20 fields.
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#include <simdjson.h>

#include <cstdlib>
#include <msgpack.hpp>

#include "base/random.h"
#include "base/serializer.h"
#include "peers.h"

struct Row {
    int32_t Id = 0, FloorId = 0, Order = 0, Hp = 0, Exp = 0, Atk = 0, Def = 0, ImageId = 0;
    double Volume = 0, Duration = 0;
    bool IsBoss = false, IsQuad = false;
    std::string Name, Description, Memo;
    std::vector<int32_t> Values, Turns;
    std::optional<int32_t> BossFloor, HelpId;
    std::optional<double> Power;
    FIELDS(Id, FloorId, Order, Hp, Exp, Atk, Def, ImageId, Volume, Duration, IsBoss, IsQuad, Name, Description, Memo,
           Values, Turns, BossFloor, HelpId, Power)
    MSGPACK_DEFINE(Id, FloorId, Order, Hp, Exp, Atk, Def, ImageId, Volume, Duration, IsBoss, IsQuad, Name, Description,
                   Memo, Values, Turns, BossFloor, HelpId, Power)
};

static std::vector<Row> MakeRows() {
    auto random = pelmora::XorshiftRandom::FromSeed(1);
    const auto number = [&] { return random.Next(1 << random.Next(20)); };
    const auto text = [&](int most) {
        std::string s;
        for (int i = random.Next(3, most); i > 0; i--) s += char('a' + random.Next(26));
        return s;
    };
    std::vector<Row> rows(5000);
    for (auto& r : rows) {
        for (auto* field : {&r.Id, &r.FloorId, &r.Order, &r.Hp, &r.Exp, &r.Atk, &r.Def, &r.ImageId}) *field = number();
        r.Volume = random.Next(101) / 100.0;
        r.Duration = random.Next(10000) / 1000.0;
        r.IsBoss = random.Next(2);
        r.Name = text(12), r.Description = text(40), r.Memo = text(6);
        for (auto* list : {&r.Values, &r.Turns})
            for (int i = random.Next(4); i > 0; i--) list->push_back(number());
        if (random.Next(2)) r.BossFloor = number();
        if (random.Next(3) == 0) r.HelpId = number();
        if (random.Next(4) == 0) r.Power = random.Next(100) / 8.0;
    }
    return rows;
}

static void WriteRapid(rapidjson::StringBuffer& buffer, const std::vector<Row>& rows) {
    rapidjson::Writer<rapidjson::StringBuffer> w(buffer);
    w.StartArray();
    for (const Row& r : rows) {
        const auto key = [&](std::string_view k) { w.Key(k.data(), unsigned(k.size())); };
        const auto number = [&](std::string_view k, int32_t v) { key(k), w.Int(v); };
        const auto text = [&](std::string_view k, const std::string& v) {
            key(k), w.String(v.data(), unsigned(v.size()));
        };
        const auto list = [&](std::string_view k, const std::vector<int32_t>& v) {
            if (v.empty()) return;
            key(k), w.StartArray();
            for (const int32_t i : v) w.Int(i);
            w.EndArray();
        };
        w.StartObject();
        number("id", r.Id), number("floor_id", r.FloorId), number("order", r.Order), number("hp", r.Hp);
        number("exp", r.Exp), number("atk", r.Atk), number("def", r.Def), number("image_id", r.ImageId);
        key("volume"), w.Double(r.Volume), key("duration"), w.Double(r.Duration);
        key("is_boss"), w.Bool(r.IsBoss), key("is_quad"), w.Bool(r.IsQuad);
        text("name", r.Name), text("description", r.Description), text("memo", r.Memo);
        list("values", r.Values), list("turns", r.Turns);
        if (r.BossFloor) number("boss_floor", *r.BossFloor);
        if (r.HelpId) number("help_id", *r.HelpId);
        if (r.Power) key("power"), w.Double(*r.Power);
        w.EndObject();
    }
    w.EndArray();
}

// Fields are matched in the order in which they come, which is the quickest way that the library offers.
static std::vector<Row> ReadSimd(simdjson::ondemand::parser& parser, const simdjson::padded_string& text) {
    std::vector<Row> rows;
    auto document = parser.iterate(text);
    for (auto element : document.get_array()) {
        Row& r = rows.emplace_back();
        size_t next = 0;
        for (auto field : element.get_object()) {
            const simdjson::ondemand::raw_json_string key = field.key();
            while (!key.unsafe_is_equal(pelmora::FieldKey<Row>(next))) next++;
            auto value = field.value();
            const auto number = [&] { return int32_t(int64_t(value.get_int64())); };
            const auto string = [&] { return std::string(std::string_view(value.get_string())); };
            const auto list = [&](std::vector<int32_t>& all) {
                for (auto item : value.get_array()) all.push_back(int32_t(int64_t(item.get_int64())));
            };
            switch (next++) {
                case 0:
                    r.Id = number();
                    break;
                case 1:
                    r.FloorId = number();
                    break;
                case 2:
                    r.Order = number();
                    break;
                case 3:
                    r.Hp = number();
                    break;
                case 4:
                    r.Exp = number();
                    break;
                case 5:
                    r.Atk = number();
                    break;
                case 6:
                    r.Def = number();
                    break;
                case 7:
                    r.ImageId = number();
                    break;
                case 8:
                    r.Volume = value.get_double();
                    break;
                case 9:
                    r.Duration = value.get_double();
                    break;
                case 10:
                    r.IsBoss = value.get_bool();
                    break;
                case 11:
                    r.IsQuad = value.get_bool();
                    break;
                case 12:
                    r.Name = string();
                    break;
                case 13:
                    r.Description = string();
                    break;
                case 14:
                    r.Memo = string();
                    break;
                case 15:
                    list(r.Values);
                    break;
                case 16:
                    list(r.Turns);
                    break;
                case 17:
                    r.BossFloor = number();
                    break;
                case 18:
                    r.HelpId = number();
                    break;
                case 19:
                    r.Power = double(value.get_double());
                    break;
            }
        }
    }
    return rows;
}

namespace {

struct Data {
    std::vector<Row> rows = MakeRows();
    msgpack::sbuffer packed;
    std::string binary, json;
    simdjson::padded_string padded;

    Data() {
        msgpack::pack(packed, rows);
        binary = pelmora::SerializeToBytes(pelmora::MessagePackSerializerFactory(), rows);
        json = pelmora::ToJson(rows);
        padded = simdjson::padded_string(json);
        // Nobody is quick by leaving something out.
        simdjson::ondemand::parser parser;
        Compare(msgpack::unpack(packed.data(), packed.size()).get().as<std::vector<Row>>());
        Compare(*pelmora::MessagePackDeserializer(binary).Deserialize<std::vector<Row>>());
        Compare(*pelmora::JsonDeserializer(json).Deserialize<std::vector<Row>>());
        Compare(ReadSimd(parser, padded));
    }
    void Compare(const std::vector<Row>& read) const {
        if (!std::equal(rows.begin(), rows.end(), read.begin(), read.end(),
                        [](const Row& a, const Row& b) { return pelmora::operator==(a, b); }))
            std::abort();
    }
};
const Data& Rows() {
    static const Data data;
    return data;
}

void BinaryWrite(benchmark::State& state) {
    pelmora::Compare(
        state,
        [] {
            pelmora::MessagePackSerializer serializer;
            serializer.Serialize(Rows().rows);
            benchmark::DoNotOptimize(serializer.Full().size());
        },
        [] {
            msgpack::sbuffer buffer;
            msgpack::pack(buffer, Rows().rows);
            benchmark::DoNotOptimize(buffer.size());
        });
}
void BinaryRead(benchmark::State& state) {
    pelmora::Compare(
        state,
        [] {
            benchmark::DoNotOptimize(pelmora::MessagePackDeserializer(Rows().binary).Deserialize<std::vector<Row>>());
        },
        [] {
            const auto& packed = Rows().packed;
            benchmark::DoNotOptimize(msgpack::unpack(packed.data(), packed.size()).get().as<std::vector<Row>>());
        });
}
void JsonWrite(benchmark::State& state) {
    pelmora::Compare(
        state,
        [] {
            pelmora::JsonSerializer serializer;
            serializer.Serialize(Rows().rows);
            benchmark::DoNotOptimize(serializer.Full().size());
        },
        [] {
            rapidjson::StringBuffer buffer;
            WriteRapid(buffer, Rows().rows);
            benchmark::DoNotOptimize(buffer.GetSize());
        });
}
void JsonRead(benchmark::State& state) {
    simdjson::ondemand::parser parser;
    pelmora::Compare(
        state, [] { benchmark::DoNotOptimize(pelmora::JsonDeserializer(Rows().json).Deserialize<std::vector<Row>>()); },
        [&] { benchmark::DoNotOptimize(ReadSimd(parser, Rows().padded)); });
}
BENCHMARK(BinaryWrite);
BENCHMARK(BinaryRead);
BENCHMARK(JsonWrite);
BENCHMARK(JsonRead);

}  // namespace
