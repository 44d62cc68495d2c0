// What the game plays. A play list names a sound and its category; each category has a few channels and a volume that
// the player sets; an ensemble mode says what becomes of the sounds that play already.
//     AudioPlayer player(assets.Sounds());
//     player.Play(GetPlayList(Musics::BgmHome), EnsembleMode::IgnoreOrReplaceInCategory, TimeSpan::FromSeconds(1));
#pragma once
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/date_time.h"
#include "engine/audio.h"
#include "storage/resource_provider.h"
#include "tasks/routine.h"

namespace pelmora {

struct AudioCategory {
    const char* Name;
    size_t Channels;  // the most sounds at once
    bool operator==(const AudioCategory& other) const { return this == &other; }
};
namespace AudioCategories {
inline constexpr AudioCategory Default{"", 4}, SoundEffect{"se", 16}, Bgm{"bgm", 4}, Voice{"voice", 2};
}

struct LoopCount {
    explicit LoopCount(int count) : Count(count) {
        if (count < 1) throw std::out_of_range("count");
    }
    static LoopCount Once() { return LoopCount(1); }
    static LoopCount Infinity() {
        LoopCount endless(1);
        endless.Count = 0;
        return endless;
    }
    bool IsInfinity() const { return Count == 0; }
    int Count;
};

enum class StorageType : int32_t { InMemory = 0, Streaming = 1 };

struct Track {
    std::string Name;  // the sound's path
    float Volume = 1;
    TimeSpan Interval;  // the silence before it
    pelmora::LoopCount LoopCount = LoopCount::Once();
    pelmora::StorageType StorageType{};  // playback reads neither of these
    int32_t Priority = 0;
};

struct PlayList {
    std::string Name;
    const AudioCategory& Category;
    std::vector<Track> Tracks;
    bool operator==(const PlayList& other) const { return Name == other.Name && Category == other.Category; }
};
using PlayListRef = std::shared_ptr<const PlayList>;

class AudioEngine;
class AudioSequencer;

// One voice, with a volume of its own that fades move. Another fade, SetVolume and Stop cancel the one that runs.
class AudioChannel {
public:
    AudioChannel(const AudioEngine& engine, const AudioCategory& category) : _engine(engine), _category(category) {}
    ~AudioChannel() { Stop(); }

    void Play(const Track& track, std::shared_ptr<const engine::AudioClip> clip);
    void Stop();
    const Property<bool>& IsPlaying() const {
        return _isPlaying;
    }  // until it is stopped, though the clip may end before
    bool HasEnded() const { return _isPlaying && !_source.IsPlaying(); }
    float Time() const { return _source.Time(); }
    void SetTime(float seconds) { _source.SetTime(seconds); }
    void Rewind() { SetTime(0); }

    float Volume() const { return _volume; }
    void SetVolume(float volume);
    Task<> Fade(TimeSpan duration, float from, float to);
    Task<> FadeOut(TimeSpan duration);  // stops its user in the end
    bool IsFadingOut() const { return _isFadingOut; }
    void UpdateOutput();

    AudioSequencer* User = nullptr;

private:
    void StopFade();
    const AudioEngine& _engine;
    const AudioCategory& _category;
    engine::AudioSource _source;
    float _volume = 1, _trackVolume = 1;
    Property<bool> _isPlaying;
    bool _isFadingOut = false;
    std::optional<CancellationTokenSource> _fade;
};

// Plays one play list, once.
class AudioSequencer : public std::enable_shared_from_this<AudioSequencer> {
public:
    AudioSequencer(AudioEngine& engine, PlayListRef list, AudioChannel& channel);
    const PlayListRef& PlayList() const { return _list; }
    bool IsPlaying() const { return _channel; }
    AudioChannel* Channel() const { return _channel; }  // null when it has ended
    void Stop();
    pelmora::Task<> Task() const { return _end.Task(); }  // ends with the last track, or when stopped
    pelmora::Task<> FadeOut(TimeSpan duration) { return _channel ? _channel->FadeOut(duration) : CompletedTask(); }

private:
    friend AudioEngine;
    Routine PlayRoutine();
    bool Step();  // true when there is nothing more to play
    AudioEngine& _engine;
    PlayListRef _list;
    AudioChannel* _channel;
    Routine _routine;
    std::exception_ptr _error;
    TaskSource<> _end;
    Subscription _cancellation;
};

class AudioEngine {
public:
    explicit AudioEngine(std::shared_ptr<IResourceProvider> sounds) : _sounds(std::move(sounds)) {}
    ~AudioEngine();
    AudioEngine(const AudioEngine&) = delete;

    // A category without a free channel gives up what plays on its first one. Cancelling the token stops the list.
    std::shared_ptr<AudioSequencer> Play(PlayListRef list, const CancellationToken& token = {});
    // Those that play, in the order in which they began.
    const std::vector<std::shared_ptr<AudioSequencer>>& AudioSequencers() const { return _sequencers; }

    float Volume(const AudioCategory& category) const;
    void SetVolume(const AudioCategory& category, float volume);

private:
    friend AudioSequencer;
    struct Category {
        float volume = 1;
        std::vector<std::unique_ptr<AudioChannel>> channels;
    };
    AudioChannel& GetBlankChannel(const AudioCategory& category);
    void Step();

    std::shared_ptr<IResourceProvider> _sounds;
    std::unordered_map<const AudioCategory*, Category> _categories;
    std::vector<std::shared_ptr<AudioSequencer>> _sequencers;
    CancellationTokenSource _life;
    bool _isStepping = false;
};

enum class EnsembleMode : int32_t {
    None = 0,                       // plays beside the others
    Ignore = 1,                     // goes on when it plays already
    IgnoreInCategory = 2,           // goes on with whatever the category plays
    Replace = 3,                    // from the beginning, while the one that plays fades out
    ReplaceInCategory = 4,          // the whole category fades out for it
    IgnoreOrReplaceInCategory = 5,  // goes on when it plays already; others of the category fade out
    Rewind = 6,                     // as Ignore, from the beginning
    RewindInCategory = 7            // as IgnoreOrReplaceInCategory, from the beginning
};

class AudioPlayer {
public:
    explicit AudioPlayer(std::shared_ptr<IResourceProvider> sounds) : Engine(std::move(sounds)) {}
    AudioEngine Engine;
    PlayListRef ComingMusic;  // while the old one fades out to make room for it
    const std::vector<std::shared_ptr<AudioSequencer>>& AudioSequencers() const { return Engine.AudioSequencers(); }

    // Gives what now plays the list, be it new or not. No list is silent.
    std::shared_ptr<AudioSequencer> Play(PlayListRef list, EnsembleMode mode, TimeSpan fadeIn, TimeSpan fadeOut,
                                         float volume = 1);
    std::shared_ptr<AudioSequencer> Play(PlayListRef list, EnsembleMode mode, TimeSpan fade = {}, float volume = 1) {
        return Play(std::move(list), mode, fade, fade, volume);
    }

    void FadeOut(AudioSequencer& sequencer, TimeSpan duration);
    Task<> FadeOut(const AudioCategory* category, TimeSpan duration);  // null: all; ends when all are silent
    void Stop(const AudioCategory& category);
    void StopAll();
};

}  // namespace pelmora
