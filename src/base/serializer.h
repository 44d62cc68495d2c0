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

// A record that derives from this is serialized once: SerializeToBytes returns the same bytes until IsCached is reset.
struct ICachedSerializable {
    mutable std::string SerializedData;
    mutable bool IsCached = false;
};

template <class Factory, class T>
std::string SerializeToBytes(Factory, const T& value) {
    const ICachedSerializable* cache = nullptr;
    if constexpr (std::is_base_of_v<ICachedSerializable, T>) cache = &value;
    if (cache && cache->IsCached) return cache->SerializedData;
    typename Factory::Serializer serializer;
    serializer.Serialize(value);
    if (cache) cache->SerializedData = serializer.Full(), cache->IsCached = true;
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
