#pragma once
#include <unordered_map>

#include "dungeon/core/floor.h"

namespace pelmora {

// An index of objects by cell and by room, for many lookups. It is a snapshot: make a new one after anything has moved.
template <class T>
class LocatableObjectFinder {
public:
    LocatableObjectFinder(const std::vector<T*>& objects, const Floor& floor) {
        for (T* object : objects) {
            ForEachLoc(*object, [&](Loc loc) { _objects.emplace(loc, object); });
            if (const auto* room = floor.FindRoom(object->Loc())) _roomObjects[room->Id].push_back(object);
        }
    }
    T* Find(Loc loc) const {
        const auto found = _objects.find(loc);
        return found == _objects.end() ? nullptr : found->second;
    }
    const std::vector<T*>& GetObjects(int32_t roomId) const {
        static const std::vector<T*> kNobody;
        const auto found = _roomObjects.find(roomId);
        return found == _roomObjects.end() ? kNobody : found->second;
    }

private:
    std::unordered_map<Loc, T*> _objects;
    std::unordered_map<int32_t, std::vector<T*>> _roomObjects;
};

}  // namespace pelmora
