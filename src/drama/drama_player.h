#pragma once
#include "drama/instructions.h"
#include "storage/audio.h"
#include "tasks/channel.h"

namespace pelmora::drama {

// Is told of every choice whose InstructionWaitReaction has an id.
struct IDramaSelectionStateHolder {
    virtual void Select(int32_t branchSectionId, std::optional<int32_t> branchId) = 0;

protected:
    ~IDramaSelectionStateHolder() = default;
};

// Walks the instructions of a drama and changes the view models. It draws nothing and reads no input: for a tap or a
// choice it asks through Waiting. What is given by reference or pointer must outlive the play.
class DramaPlayer {
public:
    // Asks with the elements to choose from and is answered with one of them; without any, it waits for a tap.
    using WaitingChannel = Channel<std::vector<MessageRef>, MessageRef>;

    DramaPlayer(std::shared_ptr<Scene> scene, AudioPlayer& audio, IDramaSelectionStateHolder* selections = nullptr)
        : _scene(std::move(scene)), _audio(audio), _selections(selections) {}

    WaitingChannel& Waiting() { return *_waiting; }
    bool IsPlaying() const { return _isPlaying; }
    // The scene keeps what the drama has left in it. What still sounds ends with the page.
    Task<> PlayAsync(Drama drama, CancellationToken token, CancellationToken page = {});

private:
    const std::shared_ptr<Scene> _scene;
    AudioPlayer& _audio;
    IDramaSelectionStateHolder* const _selections;
    const std::shared_ptr<WaitingChannel> _waiting = std::make_shared<WaitingChannel>();
    bool _isPlaying = false;
};

}  // namespace pelmora::drama
