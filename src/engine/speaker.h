// Plays the program's sounds on a device. Optional, like a Screen; make it before the first sound.
#pragma once
#include <future>
#include <memory>
#include <vector>

#include "base/random.h"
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
    struct Waiting {  // for a voice
        std::shared_ptr<const Sound> sound;
        int64_t place;  // the sample to begin with
    };
    void Reopen();

    std::future<std::unique_ptr<Device>> _opening;  // a sound card takes a while, and no tick waits for it
    std::unique_ptr<Device> _device;                // null while one is opened
    std::vector<Waiting> _waiting;
    VisualRandom _variety{1};
    Scope _scope;
};

}  // namespace pelmora::engine
