/*
 * Works out where the parts of a key-framed figure stand at the current tick and hands the visible
 * pictures to the Painter. Elapsed derives the time from a starting frame and the engine's tick
 * count, so nothing needs updating from tick to tick; Play, Stop, Pause and switching on or off
 * set that starting point anew. Frame folds the time into one repeat, At turns it into a matrix
 * and an opacity for each part, and Pieces adds the direction faced, hidden parts and worn
 * pictures. Draw and Area both build on Pieces, so they agree about what is seen.
 */
#include "engine/puppet.h"

#include <cmath>
#include <stdexcept>

#include "engine/engine.h"
#include "engine/painter.h"
#include "engine/puppet_rig.h"

namespace pelmora::engine {

// ── the drawing's sums

void PuppetRig::Check() const {
    bool good = parents.size() == parts.size() && !motions.empty();
    // At reads a parent's finished matrix in the same pass, so each parent needs a smaller index
    // than its child.
    for (std::size_t i = 0; good && i < parents.size(); i++) good = parents[i] < int(i);
    for (const View& view : views) {
        good = good && view.parts.size() == parts.size();
        for (const Piece& piece : view.pieces) good = good && piece.part >= 0 && piece.part < int(parts.size());
    }
    // A length of 0 would break the remainder in Frame. With 10 keys and a count of 4, `first` may
    // be 6 at most; subtracting avoids an overflowing sum.
    for (const Motion& motion : motions) {
        good = good && motion.length > 0;
        for (const auto& tracks : motion.tracks)
            for (const Track& t : tracks)
                good = good && t.first >= 0 && t.count > 0 && t.first <= int(keys.size()) - t.count;
    }
    if (!good) throw std::runtime_error("A rig is damaged");
}

int PuppetRig::FindPart(std::string_view name) const {
    for (std::size_t i = 0; i < parts.size(); i++)
        if (parts[i] == name) return int(i);
    return -1;
}

int PuppetRig::FindMotion(std::string_view name) const {
    for (std::size_t i = 0; i < motions.size(); i++)
        if (motions[i].name == name) return int(i);
    return -1;
}

namespace {

// Needs at least one key, sorted by frame. Before the first and after the last key the end poses
// hold; of keys on the same frame the last counts, so the divisor below is above zero.
PuppetRig::Pose Between(const PuppetRig::Key* keys, int count, float frame) {
    int next = 0;
    while (next < count && keys[next].frame <= frame) next++;
    if (next == 0) return keys[0].pose;
    if (next == count) return keys[count - 1].pose;
    const auto &a = keys[next - 1], &b = keys[next];
    float t = (frame - a.frame) / (b.frame - a.frame);
    // Eases in and out: a quarter of the way, .25, becomes .0625 * 2.5 = .156.
    t = t * t * (3 - 2 * t);
    const auto mix = [t](float from, float to) { return from + (to - from) * t; };
    return {mix(a.pose.turn, b.pose.turn),     mix(a.pose.x, b.pose.x),           mix(a.pose.y, b.pose.y),
            mix(a.pose.scaleX, b.pose.scaleX), mix(a.pose.scaleY, b.pose.scaleY), mix(a.pose.opacity, b.pose.opacity)};
}

Matrix Turned(float degrees) {
    const float turn = degrees * 0.0174532925f, c = std::cos(turn), s = std::sin(turn);
    return {c, s, -s, c};
}

}  // namespace

std::vector<PuppetRig::Placed> PuppetRig::At(const Motion& motion, float frame, PuppetView view, bool diagonal) const {
    const auto& tracks = motion.tracks[std::size_t(view)];
    const auto& about = views[std::size_t(view)].parts;
    std::vector<Placed> all(parts.size());
    for (std::size_t i = 0; i < parts.size(); i++) {
        const Part& part = about[i];
        Pose pose;
        // Holds only for a part without a track; a track replaces the whole pose, opacity
        // included.
        pose.opacity = part.opacity;
        for (const Track& track : tracks)
            if (track.part == int(i)) pose = Between(&keys[std::size_t(track.first)], track.count, frame);
        for (const Shift* shift : {&part.shift, diagonal ? &part.diagonal : nullptr})
            if (shift) pose.x += shift->x, pose.y += shift->y, pose.scaleX *= shift->squeeze;
        // The part is still placed, but its zero opacity is multiplied into everything that hangs
        // on it.
        if (part.shown != Shown::Always && part.shown != (diagonal ? Shown::Diagonal : Shown::Straight))
            pose.opacity = 0;

        // Works from right to left: the pivot goes to the origin, then scale and turn apply, then
        // it moves back. A pivot at (10, 20) with pose.x 3 lands on (13, 20) whatever the turn.
        Matrix own = Turned(pose.turn) * Matrix{pose.scaleX, 0, 0, pose.scaleY} *
                     Matrix{1, 0, 0, 1, -part.pivot.x, -part.pivot.y};
        own.x0 += part.pivot.x + pose.x;
        own.y0 += part.pivot.y + pose.y;
        const Placed above = parents[i] < 0 ? Placed{} : all[std::size_t(parents[i])];
        all[i] = {above.place * own, above.opacity * pose.opacity};
    }
    return all;
}

// ── the player

Puppet::Puppet(std::shared_ptr<const PuppetRig> rig) : _rig(std::move(rig)), _hidden(_rig->parts.size()) {
    SortingLayer = "Sprites";
}

// With _from 10, 30 ticks at speed .5 give 25. A limited number of times caps the result at its
// very end.
double Puppet::Elapsed() const {
    const bool moves = _running && !_stopped && !_paused;
    const double now = _from + (moves ? double(Engine().Frame() - _since) * _speed : 0);
    return _times == 0 ? now : std::min(now, double(_times) * _rig->motions[std::size_t(_motion)].length);
}

void Puppet::Restart(double frame) {
    _from = frame;
    _since = Engine().Frame();
}

// Time stands still for what is switched off.
void Puppet::Enabled() {
    // Starting again from _from drops the ticks that passed while it was off.
    Restart(_from);
    _running = true;
}
void Puppet::Disabled() {
    // Elapsed must be read before the flag falls, or the frames since _since would be lost. Stop
    // and Pause keep the same order.
    Restart(Elapsed());
    _running = false;
}

// Leaves _running alone: while switched off, the motion waits at fromFrame until Enabled.
void Puppet::Play(std::string_view motion, int times, float speed, int fromFrame) {
    _motion = std::max(0, _rig->FindMotion(motion));
    _times = times;
    _speed = speed;
    _stopped = _paused = false;
    Restart(fromFrame);
}

void Puppet::Stop() {
    Restart(Elapsed());
    _stopped = true;
}

void Puppet::Pause(bool pause) {
    // On resuming, Elapsed still returns the held frame, so the paused ticks do not count.
    Restart(Elapsed());
    _paused = pause;
}

bool Puppet::IsPlaying() const {
    return !_stopped && (_times == 0 || Elapsed() < double(_times) * _rig->motions[std::size_t(_motion)].length);
}

int Puppet::Frame() const {
    const double elapsed = Elapsed(), length = _rig->motions[std::size_t(_motion)].length;
    // A finished motion rests on its full length instead of wrapping to 0: length 20 played twice
    // gives 5 at 25 and 20 at 40.
    const bool ended = _times > 0 && elapsed >= length * _times;
    return int(ended ? length : std::fmod(elapsed, length));
}

bool Puppet::Has(std::string_view motion) const {
    return _rig->FindMotion(motion) >= 0;
}

int Puppet::Length(std::string_view motion) const {
    const int found = _rig->FindMotion(motion);
    return found < 0 ? 0 : _rig->motions[std::size_t(found)].length;
}

// ── looks

void Puppet::Wear(std::string_view slot, std::string_view picture) {
    const int part = _rig->FindPart(slot);
    // The old picture goes first, so a part has one entry at most, and a picture that is not found
    // leaves the slot empty.
    std::erase_if(_worn, [&](const Worn& w) { return w.part == part; });
    if (part < 0 || picture.empty()) return;
    if (auto views = Engine().Assets().Sprites(picture); !views.empty()) _worn.push_back({part, std::move(views)});
}

void Puppet::Show(std::string_view part, bool show) {
    if (const int found = _rig->FindPart(part); found >= 0) _hidden[std::size_t(found)] = !show;
}

namespace {
PuppetView ViewOf(const PuppetRig& rig, Direction direction) {
    constexpr PuppetView views[] = {PuppetView::Back,  PuppetView::Back,  PuppetView::Side, PuppetView::Front,
                                    PuppetView::Front, PuppetView::Front, PuppetView::Side, PuppetView::Back};
    return rig.turns > 0 ? PuppetView::Front : views[int(direction)];
}

bool IsDiagonal(Direction direction) {
    // NE, SE, SW and NW have the odd numbers.
    return int(direction) & 1;
}

constexpr std::string_view kViewNames[] = {"front", "side", "back"};
}  // namespace

Matrix Puppet::ToObject() const {
    // Flips y and brings the drawing's origin to zero: a point 10 above it gets y = 10.
    const Matrix upright{1, 0, 0, -1, -_rig->origin.x, _rig->origin.y};
    if (_rig->turns > 0) {
        const float scale = IsDiagonal(_direction) ? _rig->turns : 1;
        // South is 4, so 180 - 180 leaves the drawing unturned; east is 2 and gives a quarter
        // turn.
        return Turned(180 - 45 * float(_direction)) * Matrix{scale, 0, 0, scale} * upright;
    }
    const bool east = _direction == Direction::NE || _direction == Direction::E || _direction == Direction::SE;
    return Matrix{east ? -1.f : 1.f, 0, 0, 1} * upright;  // the side is drawn looking west
}

Vec2 Puppet::PartPosition(std::string_view part) const {
    // An unknown name falls back to the first part.
    const int found = std::max(0, _rig->FindPart(part));
    const auto view = ViewOf(*_rig, _direction);
    const auto placed =
        _rig->At(_rig->motions[std::size_t(_motion)], float(Frame()), view, IsDiagonal(_direction) && _rig->turns == 0);
    const Vec2 joint = _rig->views[std::size_t(view)].parts[std::size_t(found)].pivot;
    return ToObject()(placed[std::size_t(found)].place(joint)) * Unit;
}

std::vector<Puppet::Placed> Puppet::Pieces() const {
    const auto view = ViewOf(*_rig, _direction);
    auto placed =
        _rig->At(_rig->motions[std::size_t(_motion)], float(Frame()), view, IsDiagonal(_direction) && _rig->turns == 0);
    // Runs forward so that a zero set on a parent reaches its children and then theirs.
    for (std::size_t i = 0; i < placed.size(); i++)
        if (_hidden[i] || (_rig->parents[i] >= 0 && placed[std::size_t(_rig->parents[i])].opacity == 0))
            placed[i].opacity = 0;

    std::vector<Placed> pieces;
    const Matrix toObject = ToObject(), upright{1, 0, 0, -1};
    for (const auto& piece : _rig->views[std::size_t(view)].pieces) {
        const auto& part = placed[std::size_t(piece.part)];
        if (part.opacity <= 0) continue;
        const Sprite* sprite = &piece.sprite;
        // A slot shows nothing until something is worn there. A single picture serves all views;
        // among several, the name must match the view.
        if (piece.slot) {
            sprite = nullptr;
            for (const Worn& worn : _worn)
                if (worn.part == piece.part)
                    for (const auto& one : worn.views)
                        if (worn.views.size() == 1 || one->name == kViewNames[int(view)]) sprite = one.get();
            if (!sprite) continue;
        }
        // The last flip cancels the one in ToObject, so that the sprites themselves do not stand
        // on their heads.
        pieces.push_back({sprite, toObject * part.place * piece.slotPlace * upright, part.opacity});
    }
    return pieces;
}

namespace {
template <class Pieces>
Rect AreaOf(const Pieces& pieces) {
    Rect area;
    for (const auto& piece : pieces) {
        // The pivot is told in shares of the size, so this is the sprite's corner as seen from its
        // pivot.
        const Vec2 corner = Vec2{} - piece.sprite->pivot * piece.sprite->size;
        area = area.Union(Around(piece.place, {corner.x, corner.y, piece.sprite->size.x, piece.sprite->size.y}));
    }
    return area;
}
}  // namespace

Rect Puppet::Area() const {
    const Rect area = AreaOf(Pieces());
    return {area.x * Unit, area.y * Unit, area.w * Unit, area.h * Unit};
}

void Puppet::Draw(Painter& painter) {
    const auto pieces = Pieces();
    // The figure's own alpha applies once to the whole, while each part brings only its own
    // opacity; otherwise overlapping parts would shine through.
    painter.Together(Tint.a, AreaOf(pieces), [&] {
        for (const auto& [sprite, place, opacity] : pieces) {
            painter.Picture(*sprite, place, Tint.WithAlpha(opacity));
            if (_blend.a > 0) painter.Silhouette(*sprite, place, _blend.WithAlpha(_blend.a * opacity));
        }
    });
}

}  // namespace pelmora::engine
