// A figure's parts and motions as the packer wrote them. Coordinates are those of its drawing: y grows downward.
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets.h"

namespace pelmora::engine {

enum class PuppetView : uint8_t { Front, Side, Back };

struct PuppetRig {
    struct Pose {
        float turn = 0, x = 0, y = 0, scaleX = 1, scaleY = 1, opacity = 1;
    };
    struct Key {
        float frame = 0;
        Pose pose;
    };
    struct Shift {
        float x = 0, y = 0, squeeze = 1;
    };
    enum class Shown : uint8_t { Always, Never, Straight, Diagonal };
    struct Part {  // as it is in one view
        Vec2 pivot;
        float opacity = 1;
        Shown shown = Shown::Always;
        Shift shift, diagonal;
    };
    struct Piece {  // drawn in this order
        int part = 0;
        engine::Sprite sprite;  // its pivot is the drawing's origin
        bool slot = false;      // or a place for what is worn
        Matrix slotPlace;
    };
    struct View {
        std::vector<Part> parts;
        std::vector<Piece> pieces;
    };
    struct Track {
        int part = 0, first = 0, count = 0;  // of the keys
    };
    struct Motion {
        std::string name;
        int length = 1;
        bool loop = false;
        std::array<std::vector<Track>, 3> tracks;  // by view
    };

    std::vector<std::string> parts;  // parents stand before what hangs on them
    std::vector<int> parents;        // -1: none
    std::array<View, 3> views;
    std::vector<Motion> motions;  // the first one is what it does when nothing is asked
    std::vector<Key> keys;
    Vec2 origin;      // where the object's place is in the drawing
    float turns = 0;  // above 0: drawn once, towards the south, and turned; so much larger on diagonals

    void Check() const;  // throws when its numbers do not fit together
    int FindPart(std::string_view name) const;
    int FindMotion(std::string_view name) const;  // -1 when missing

    struct Placed {
        Matrix place;
        float opacity = 1;
    };
    // Where each part is in the drawing at a frame of a motion.
    std::vector<Placed> At(const Motion& motion, float frame, PuppetView view, bool diagonal) const;
};

}  // namespace pelmora::engine
