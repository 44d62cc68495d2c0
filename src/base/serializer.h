// How everybody stores and loads records:
//     std::string bytes = SerializeToBytes(MessagePackSerializerFactory(), record);
//     std::optional<Ranking> ranking = DeserializeFromBytes<Ranking>(MessagePackSerializerFactory(), bytes);
// Nothing comes back from empty data; what is malformed throws FormatException.
#pragma once
#include "base/json.h"
#include "base/message_pack.h"

namespace pelmora {

struct MessagePackSerializerFactory {
    using Serializer = MessagePackSerializer;
    using Deserializer = MessagePackDeserializer;
};
struct JsonSerializerFactory {
    using Serializer = JsonSerializer;
    using Deserializer = JsonDeserializer;
};

template <class Factory, class T>
std::string SerializeToBytes(Factory, const T& value) {
    typename Factory::Serializer serializer;
    serializer.Serialize(value);
    return std::string(serializer.Full());
}
template <class T, class Factory>
std::optional<T> DeserializeFromBytes(Factory, std::string_view bytes) {
    return typename Factory::Deserializer(bytes).template Deserialize<T>();
}

template <class T>
std::string ToJson(const T& value) {
    return SerializeToBytes(JsonSerializerFactory(), value);
}

}  // namespace pelmora
