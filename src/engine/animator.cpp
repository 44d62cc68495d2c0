#include "engine/animator.h"

#include <cmath>

#include "engine/graphic.h"
#include "tasks/routine.h"

namespace pelmora::engine {

namespace {

float Shaped(Curve curve, float t) {
    t = std::clamp(t, 0.f, 1.f);
    const float left = 1 - t;
    switch (curve) {
        case Curve::In:
            return t * t;
        case Curve::Out:
            return 1 - left * left;
        case Curve::InOut:
            return t < .5f ? 2 * t * t : 1 - 2 * left * left;
        case Curve::Back:
            return 1 - left * left * (left * 2.7f - 1.7f);
        default:
            return t;
    }
}

}  // namespace

const AnimatorState* Animator::Find(std::string_view name) const {
    for (const auto& state : _states)
        if (state.Name == name) return &state;
    return nullptr;
}

void Animator::SetTrigger(std::string_view name) {
    if (Find(name)) _trigger = name;
}

void Animator::SetFloat(std::string_view name, float value) {
    _parameters.insert_or_assign(std::string(name), value);
}

float Animator::GetFloat(std::string_view name) const {
    const auto found = _parameters.find(name);
    return found == _parameters.end() ? 0 : found->second;
}

void Animator::Start() {
    if (!_current && !_states.empty() && _states.front().Loop) Enter(&_states.front());
}

void Animator::Play(std::string_view name, bool isForward) {
    _trigger.clear();
    Enter(name.empty() && !_states.empty() ? &_states.front() : Find(name), isForward);
}

void Animator::Finish() {
    if (_current) Apply(*_current, 1);
    Enter(nullptr);
}

void Animator::Enter(const AnimatorState* state, bool isForward) {
    const auto* left = std::exchange(_current, state);
    _time = 0;
    _isForward = isForward;
    if (state) Apply(*state, 0);
    if (left) _exited.OnNext(*left);
    if (state && _current == state) _entered.OnNext(*state);
}

void Animator::LateStep() {
    if (!_trigger.empty()) {
        Enter(Find(std::exchange(_trigger, {})));
    } else if (_current && !_current->While.empty() && !GetBool(_current->While)) {
        Enter(Find(_current->Next));
    } else {
        for (const auto& state : _states)
            if (!state.While.empty() && &state != _current && GetBool(state.While)) {
                Enter(&state);
                break;
            }
    }
    if (!_current) return;
    const AnimatorState& state = *_current;
    _time += Speed / kTicksPerSecond;
    const bool over = _time >= state.Length - 1e-4f;
    if (over && state.Loop && state.Length > 0) _time = std::fmod(_time, state.Length);
    Apply(state, over && !state.Loop ? 1 : _time / std::max(state.Length, 1e-4f));
    if (over && !state.Loop && state.While.empty()) Enter(_isForward ? Find(state.Next) : nullptr);
}

void Animator::Apply(const AnimatorState& state, float share) {
    if (!_isForward) share = 1 - share;
    for (const auto& track : state.Tracks) {
        auto* target = track.Target.empty() ? &Object() : Object().FindDeep(track.Target);
        if (!target) continue;
        const float t = Shaped(track.Shape, (share - track.Start) / std::max(track.End - track.Start, 1e-4f));
        const Vec2 value = track.From + (track.To - track.From) * t;
        switch (track.What) {
            case Track::Kind::Alpha:
                if (auto* group = target->GetComponent<CanvasGroup>())
                    group->Alpha = value.x;
                else if (auto* graphic = target->GetComponent<Graphic>())
                    graphic->State.a = value.x;
                break;
            case Track::Kind::Scale:
                target->SetLocalScale(value);
                break;
            case Track::Kind::Rotation:
                target->SetRotation(value.x);
                break;
            case Track::Kind::Place: {
                auto& place = _places[track.Target];
                // Moved by others meanwhile.
                place.home = place.home + (target->Rect()->AnchoredPosition() - place.shown);
                place.shown = place.home + value;
                target->Rect()->SetAnchoredPosition(place.shown);
            }
        }
    }
}

}  // namespace pelmora::engine
