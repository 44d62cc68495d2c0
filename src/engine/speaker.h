// Plays the program's sounds on a device. Optional, like a Screen; make it before the first sound.
#pragma once
#include <future>
#include <memory>
#include <vector>

#include "engine/engine.h"

namespace pelmora::engine {

class Speaker {
public:
    enum class Output {
        SoundCard,  // silent when there is none
        Memory,     // each tick's samples, for whoever measures or records them
    };
    explicit Speaker(Engine& engine, Output output = Output::SoundCard);
    ~Speaker();

    void Update();  // after every tick

    static constexpr int kRate = 44100, kSamplesPerTick = kRate / kTicksPerSecond;
    const std::vector<float>& Heard() const;  // the last tick's samples, left and right in turn

private:
    struct Device;
    Engine& _engine;
    std::future<std::unique_ptr<Device>> _opening;  // a sound card takes a while; the window does not wait for it
    std::unique_ptr<Device> _device;
    std::vector<std::shared_ptr<const Sound>> _begun;  // and not given a voice yet
    Scope _scope;
};

}  // namespace pelmora::engine
