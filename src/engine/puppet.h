// A figure or an effect made of parts that key frames move. Frames follow the tick, sixty a second, whether it is drawn
// or not, so rules may ask for them.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphic.h"

namespace pelmora::engine {

enum class Direction { N, NE, E, SE, S, SW, W, NW };

struct PuppetRig;

class Puppet final : public Renderer {
public:
    explicit Puppet(std::shared_ptr<const PuppetRig> rig);  // from Assets::Rig

    // A motion that the rig lacks becomes its first one, "idle". Times 0 repeats for ever; speed 0 holds the frame.
    void Play(std::string_view motion, int times = 0, float speed = 1, int fromFrame = 0);
    void Stop();  // keeps the frame that it shows
    void Pause(bool pause);
    bool IsPlaying() const;  // false once the last frame of the last time was reached
    int Frame() const;
    bool Has(std::string_view motion) const;
    int Length(std::string_view motion) const;

    void Face(Direction direction) { _direction = direction; }  // the motion goes on
    Direction Facing() const { return _direction; }

    // Puts a picture of the equipment into a slot: Wear("weapon", "Images/Kinetra/Equipment/sword_01"). None takes it
    // off.
    void Wear(std::string_view slot, std::string_view picture);
    void Show(std::string_view part, bool show);  // with everything that hangs on it
    void SetAlpha(float alpha) { Tint.a = alpha; }
    void Blend(Color color) { _blend = color; }  // laid over every part; its alpha is the strength, 0 takes it away

    Vec2 PartPosition(std::string_view part) const;  // of its joint now, in the object's own coordinates
    Rect Area() const;                               // that it covers now, in the object's own coordinates

    void Draw(Painter& painter) override;

protected:
    void Enabled() override;
    void Disabled() override;

private:
    struct Worn {
        int part;
        std::vector<SpriteRef> views;  // one for all, or "front", "side" and "back"
    };
    struct Placed {
        const Sprite* sprite;
        Matrix place;
        float opacity;
    };
    std::vector<Placed> Pieces() const;  // that are seen, from back to front
    double Elapsed() const;              // frames since the motion's beginning, over all its times
    void Restart(double frame);          // time counts from here on, as far as it counts
    Matrix ToObject() const;             // from the drawing

    std::shared_ptr<const PuppetRig> _rig;
    int _motion = 0, _times = 0;
    float _speed = 1;
    double _from = 0;  // the frame at the tick _since
    int64_t _since = 0;
    bool _running = false, _stopped = false, _paused = false;
    Direction _direction = Direction::S;
    Color _blend{1, 1, 1, 0};
    std::vector<Worn> _worn;
    std::vector<char> _hidden;  // by part
};

}  // namespace pelmora::engine
