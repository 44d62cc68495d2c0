// A figure or an effect made of parts that key frames move. Frames follow the tick, sixty a second, whether it is drawn
// or not, so rules may ask for them.
#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphic.h"

namespace pelmora::engine {

// Counted clockwise, as the game does.
enum class Direction { N, NE, E, SE, S, SW, W, NW };

struct PuppetRig;

class Puppet final : public Renderer {
public:
    explicit Puppet(std::shared_ptr<const PuppetRig> rig) : _rig(std::move(rig)) {}
    explicit Puppet(std::string rigName) : _name(std::move(rigName)) {}

    // A motion that the rig lacks shows its first one, which is "idle". Times 0 repeats for ever; speed 0 holds the frame.
    void Play(std::string_view motion, int times = 0, float speed = 1, int fromFrame = 0);
    void Stop();               // keeps the frame it shows
    void Pause(bool pause);
    bool IsPlaying() const;    // false once the last frame of the last time is reached
    int Frame() const;
    bool Has(std::string_view motion) const;
    int Length(std::string_view motion) const;

    void Face(Direction direction) { _direction = direction; }  // the motion goes on
    Direction Facing() const { return _direction; }

    // Puts a picture of the equipment into a slot: Wear("weapon", "sword_01"). An empty one takes it off.
    void Wear(std::string_view slot, std::string_view picture);
    void Show(std::string_view part, bool show);  // with everything that hangs on it
    void SetAlpha(float alpha) { Tint.a = alpha; }
    void Blend(Color color) { _blend = color; }   // laid over every part; its alpha is the strength, 0 takes it away

    // Where a part's joint is now, in the object's own coordinates.
    Vec2 PartPosition(std::string_view part) const;

    void Draw(Painter& painter) override;

protected:
    void Wake() override;
    void Enabled() override;
    void Disabled() override;

private:
    float Elapsed() const;  // frames since Play, before it wraps
    std::string _name;
    std::shared_ptr<const PuppetRig> _rig;
    int _motion = 0, _times = 0;
    float _speed = 1, _from = 0;
    int64_t _since = 0;
    bool _running = false, _paused = false;
    Direction _direction = Direction::S;
    Color _blend{1, 1, 1, 0};
    std::vector<SpriteRef> _worn[3];  // by view, then part
    std::vector<char> _hidden;
};

}  // namespace pelmora::engine
