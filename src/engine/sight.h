// The texts that are readable on the screen, for scripts and tests that play the game as a player does.
#pragma once
#include <string>
#include <vector>

#include "engine/graphic.h"

namespace pelmora::engine {

class Engine;

struct SeenText {
    const engine::Text* Text = nullptr;
    std::string Words;   // without tags
    Rect Area;           // on the canvas, where the letters are
    bool IsCut = false;  // does not fit into its rectangle
};

// Opaque, uncovered and on the canvas, in reading order.
std::vector<SeenText> SeenTexts(Engine& engine);

// The first object of a name that a touch of its middle would reach.
SceneObject* TouchableObject(Engine& engine, std::string_view name);

}  // namespace pelmora::engine
