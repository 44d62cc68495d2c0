// What the content packer made, found by name. Pictures are named like "Images/Item/bread_00", in any case.
#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/geometry.h"

namespace pelmora::engine {

class AssetBundle;
struct AudioClip;
struct PuppetRig;

// A picture inside a texture. Shared and never changed.
struct Sprite {
    std::string name;
    int texture = 0;  // the atlas page; -1: none, a plain white area
    Rect region;      // in its pixels, from the top left
    float scale = 2;  // pixels a unit
    Vec2 size;        // in canvas units
    Vec2 pivot{.5f, .5f};
    float left = 0, top = 0, right = 0,
          bottom = 0;  // borders of a nine-slice, in canvas units; its middle is stored once
    bool IsSliced() const { return left + top + right + bottom > 0; }
    bool opaque = false;  // nothing shows through it anywhere
    Rect trim;  // the part of the size that the region covers, from the lower left: empty edges are not stored
};
using SpriteRef = std::shared_ptr<const Sprite>;

class Assets {
public:
    explicit Assets(std::string folder);  // holds the bundles
    ~Assets();
    // Its assets hide earlier ones of the same name; "pelmora" is added at the start.
    void Add(const std::string& bundle);
    void Add(std::shared_ptr<const AssetBundle> bundle);

    SpriteRef Sprite(std::string_view name);  // null when missing
    // A sheet's pictures in their order; a single one is a sheet too.
    std::vector<SpriteRef> Sprites(std::string_view name);
    std::shared_ptr<const PuppetRig> Rig(std::string_view name);
    std::shared_ptr<const AudioClip> Clip(std::string_view name);
    std::optional<std::string> Bytes(std::string_view name);
    std::optional<std::string> Text(std::string_view name) { return Bytes(name); }
    bool Contains(std::string_view name) const;
    std::vector<std::string> Pictures() const;  // the names of all sheets, in order
    std::vector<std::string> Rigs() const;

    std::string Page(int texture);    // a PNG file
    std::vector<int> TakeNewPages();  // of the pictures that were asked for since the last call, each once
    void ForgetPage(int texture);     // it was released, and is new again when one of its pictures is asked for

    // With its next picture, the screen releases the atlas pages that the picture does not show.
    void UnloadUnusedAssets() { _isUnloadRequested = true; }
    bool TakeUnloadRequest() { return std::exchange(_isUnloadRequested, false); }

private:
    struct Bundle;
    void Note(int texture);
    bool _isUnloadRequested = false;
    std::vector<char> _noted;
    std::vector<int> _newPages;
    std::unique_ptr<Bundle> _bundle;
    std::map<std::string, std::shared_ptr<const PuppetRig>> _rigs;
    std::unordered_map<std::string, std::shared_ptr<const AudioClip>> _clips;
};

}  // namespace pelmora::engine
