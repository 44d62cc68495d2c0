// Renders drawings and puts them on atlas pages.
#pragma once
#include <array>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/geometry.h"

using pelmora::engine::Rect;
using pelmora::engine::Vec2;

// What shares pages: it is shown together, so it is loaded together.
struct Group {
    struct File {
        std::string svg;
        double left = 0, top = 0, width = 0, height = 0;  // its viewBox
    };
    enum class Edge {
        Trimmed,
        Whole,
        Tile
    };  // empty edges cut off; kept; kept, and continued beyond them for neighbours without a gap
    struct Picture {
        int file = 0;
        std::string layer;  // the id of a top element; the whole file without one
        Edge edge = Edge::Trimmed;
        std::array<float, 4> slice{};  // left, top, right, bottom: what stretches between them is stored once
    };
    std::string name;
    int scale = 2;  // pixels a unit
    std::vector<File> files;
    std::vector<Picture> pictures;
};

struct Placed {
    int page = 0;
    Rect region;  // in its pixels, from the top left
    bool opaque = false;
    Rect area;  // in the drawing's units: x, y are the upper left corner, y grows downward
};

struct Pages {
    std::vector<std::string> png;
    std::vector<Placed> places;  // one for each picture
};

// Takes what an earlier run rendered from the same sources.
Pages Paint(const Group& group, const std::filesystem::path& cache);
std::string CacheName(const Group& group);
std::string RenderPng(const Group::File& file, int scale);
