// The records of the drawn half of a bundle.
#pragma once
#include "engine/packed.h"
#include "engine/puppet_rig.h"

namespace pelmora::engine {

struct SpriteSheet {   // an asset of one or more pictures
    std::string name;  // in lower case
    std::vector<Sprite> sprites;
};

template <class A>
void Fields(A& a, Vec2& v) {
    a(v.x, v.y);
}
template <class A>
void Fields(A& a, Rect& r) {
    a(r.x, r.y, r.w, r.h);
}
template <class A>
void Fields(A& a, Matrix& m) {
    a(m.a, m.b, m.c, m.d, m.x0, m.y0);
}
template <class A>
void Fields(A& a, Sprite& s) {
    a(s.name, s.texture, s.region, s.scale, s.size, s.pivot, s.left, s.top, s.right, s.bottom, s.opaque, s.trim);
}
template <class A>
void Fields(A& a, SpriteSheet& s) {
    a(s.name, s.sprites);
}

template <class A>
void Fields(A& a, PuppetRig::Pose& p) {
    a(p.turn, p.x, p.y, p.scaleX, p.scaleY, p.opacity);
}
template <class A>
void Fields(A& a, PuppetRig::Key& k) {
    a(k.frame, k.pose);
}
template <class A>
void Fields(A& a, PuppetRig::Shift& s) {
    a(s.x, s.y, s.squeeze);
}
template <class A>
void Fields(A& a, PuppetRig::Part& p) {
    a(p.pivot, p.opacity, p.shown, p.shift, p.diagonal);
}
template <class A>
void Fields(A& a, PuppetRig::Piece& p) {
    a(p.part, p.sprite, p.slot, p.slotPlace);
}
template <class A>
void Fields(A& a, PuppetRig::View& v) {
    a(v.parts, v.pieces);
}
template <class A>
void Fields(A& a, PuppetRig::Track& t) {
    a(t.part, t.first, t.count);
}
template <class A>
void Fields(A& a, PuppetRig::Motion& m) {
    a(m.name, m.length, m.loop, m.tracks[0], m.tracks[1], m.tracks[2]);
}
template <class A>
void Fields(A& a, PuppetRig& r) {
    a(r.parts, r.parents, r.views[0], r.views[1], r.views[2], r.motions, r.keys, r.origin, r.turns);
}

}  // namespace pelmora::engine
