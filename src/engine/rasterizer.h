// Draws quads into memory, for machines without a graphics card. SDL's own software renderer takes several times as
// long, and does not smooth what is turned.
#pragma once
#include <span>
#include <vector>

#include "engine/pages.h"
#include "engine/painter.h"

namespace pelmora::engine {

class Rasterizer {
public:
    void Clear(int width, int height);  // to black, and without a clip
    const Pixels& Picture() const { return _picture; }
    void SetClip(int left, int top, int right, int bottom);

    // Four corners to a quad, in pixels. The texture's colours are multiplied with their alpha; null is plain white.
    // `isOpaque` promises that the quads' texels are.
    void Draw(const Pixels* texture, std::span<const Vertex> corners, bool isOpaque);

    // What is drawn in between, within the clip, is put onto the picture as one, in the tint's colour. Not nested.
    void BeginGroup();
    void EndGroup(const Vertex& tint);

private:
    // An upright rectangle of one colour, which most quads are.
    void FillUpright(const Pixels& texture, std::span<const Vertex> corners, bool isOpaque);
    // A triangle, or a parallelogram of one colour: the pixels whose middle is inside.
    void Fill(const Pixels* texture, std::span<const Vertex> corners);

    Pixels _picture, _sheet;  // swapped during a group
    int _left = 0, _top = 0, _right = 0, _bottom = 0;
    std::vector<int32_t> _columns;        // of the texture, for each pixel across an upright rectangle
    std::vector<uint32_t> _stretched[2];  // an even and an odd row of the texture, at that width
};

}  // namespace pelmora::engine
