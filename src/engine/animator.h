// Named states with a length, each a small timeline of opacity, scale and place. Setting a trigger enters the state of
// that name; when a state's time is over it is left for the next one, or for none, and its last values stay.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene.h"

namespace pelmora::engine {

enum class Curve { Linear, In, Out, InOut, Back };  // Back goes a little too far and comes back

// Moves one thing from a first to a last value while its state runs. Places are offsets from where the template puts
// it.
struct Track {
    enum class Kind { Alpha, Scale, Place, Rotation };
    std::string Target;  // a name below the animator's object; empty: the object itself
    Kind What = Kind::Alpha;
    Vec2 From, To;
    float Start = 0, End = 1;  // shares of the state's length
    Curve Shape = Curve::Out;
};

struct AnimatorState {
    std::string Name;
    float Length = 0;  // seconds
    bool Loop = false;
    std::string Next;   // entered when the time is over
    std::string While;  // entered as soon as this flag is set, left when it is not
    std::vector<Track> Tracks;
};

class Animator final : public Component {
public:
    explicit Animator(std::vector<AnimatorState> states = {}) : _states(std::move(states)) {}

    void SetTrigger(std::string_view name);
    void SetBool(std::string_view name, bool value) { SetInteger(name, value); }
    void SetInteger(std::string_view name, int value) { SetFloat(name, float(value)); }
    void SetFloat(std::string_view name, float value);
    bool GetBool(std::string_view name) const { return GetInteger(name) != 0; }
    int GetInteger(std::string_view name) const { return int(GetFloat(name)); }
    float GetFloat(std::string_view name) const;

    // Enters the state at once; without a name, the first one. Played backwards, it leads to no next state.
    void Play(std::string_view name, bool isForward = true);
    void Finish();  // shows the last values of the current state and leaves it for none

    const AnimatorState* CurrentState() const { return _current; }  // null before the first and after the last one
    bool HasState(std::string_view name) const { return Find(name) != nullptr; }
    const Subject<const AnimatorState&>& StateEntered() const { return _entered; }
    const Subject<const AnimatorState&>& StateExited() const { return _exited; }
    float Speed = 1;

protected:
    void Start() override;
    void LateStep() override;

private:
    const AnimatorState* Find(std::string_view name) const;
    void Enter(const AnimatorState* state, bool isForward = true);
    void Apply(const AnimatorState& state, float share);

    std::vector<AnimatorState> _states;
    std::map<std::string, float, std::less<>> _parameters;
    const AnimatorState* _current = nullptr;
    std::string _trigger;
    float _time = 0;
    bool _isForward = true;
    struct Place {
        Vec2 home, shown;
    };
    std::map<std::string, Place, std::less<>> _places;  // of what is moved, by its name
    Subject<const AnimatorState&> _entered, _exited;
};

}  // namespace pelmora::engine
