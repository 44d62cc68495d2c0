#include "storage/audio.h"

#include "base/enum_members.h"
#include "storage/resource_loader_exception.h"
#include "tasks/task_helper.h"
#include "tasks/timeline.h"

namespace pelmora {

// ── AudioChannel

void AudioChannel::Play(const Track& track, std::shared_ptr<const engine::AudioClip> clip) {
    _source.Stop();  // what still rings keeps its volume
    _trackVolume = track.Volume;
    _source.Clip = std::move(clip);
    _source.Times = track.LoopCount.Count;
    UpdateOutput();
    _source.Play();
    _isPlaying = true;
}

void AudioChannel::Stop() {
    StopFade();
    _source.Stop();
    _isPlaying = false;
}

void AudioChannel::UpdateOutput() {
    _source.SetVolume(_engine.Volume(_category) * _volume * _trackVolume);
}

void AudioChannel::SetVolume(float volume) {
    StopFade();
    _volume = volume;
    UpdateOutput();
}

void AudioChannel::StopFade() {
    _isFadingOut = false;
    if (auto fade = std::exchange(_fade, std::nullopt)) fade->Cancel();
}

Task<> AudioChannel::Fade(TimeSpan duration, float from, float to) {
    SetVolume(duration == TimeSpan{} ? to : from);
    if (duration == TimeSpan{}) co_return;
    const auto token = _fade.emplace().Token();  // once it is cancelled, the channel may be gone
    if (!_isPlaying) co_await WaitUntil([this] { return _isPlaying.Value(); }, token);
    const auto fade = std::make_shared<FloatAnimation>(from, to, duration);
    fade->IsActive = [this, token] { return !token.IsCancellationRequested() && _isPlaying; };
    const auto follow = [this, &fade] {
        _volume = fade->Value();
        UpdateOutput();
    };
    co_await StartAsync(fade, follow, token);
    token.ThrowIfCancellationRequested();
}

Task<> AudioChannel::FadeOut(TimeSpan duration) {
    const auto fade = Fade(duration, _volume, 0);
    _isFadingOut = true;
    co_await fade;
    User->Stop();
}

// ── AudioSequencer

AudioSequencer::AudioSequencer(AudioEngine& engine, PlayListRef list, AudioChannel& channel)
    : _engine(engine), _list(std::move(list)), _channel(&channel), _routine(PlayRoutine()) {
    channel.User = this;
    channel.SetVolume(1);
}

Routine AudioSequencer::PlayRoutine() {
    std::vector<pelmora::Task<std::shared_ptr<const engine::AudioClip>>> loading;
    for (const auto& track : _list->Tracks)
        loading.push_back(_engine._sounds->LoadAsync<engine::AudioClip>(track.Name));
    for (size_t i = 0; i < loading.size(); i++)
        if (!loading[i] || !co_await loading[i]) throw ResourceLoaderException(_list->Tracks[i].Name, "");
    for (size_t i = 0; i < loading.size(); i++) {
        co_await Seconds(float(_list->Tracks[i].Interval.TotalSeconds()));
        _channel->Play(_list->Tracks[i], loading[i].Result());
        co_await Until([this] { return _channel->HasEnded(); });
    }
}

bool AudioSequencer::Step() {
    try {
        return _routine.Step();
    } catch (...) {
        _error = std::current_exception();
        return true;
    }
}

void AudioSequencer::Stop() {
    if (!_channel) return;
    const auto keep = shared_from_this();
    _channel->User = nullptr;
    std::exchange(_channel, nullptr)->Stop();
    std::erase(_engine._sequencers, keep);
    _error ? _end.TrySetException(_error) : _end.TrySetResult();
}

// ── AudioEngine

AudioEngine::~AudioEngine() {
    for (const auto& sequencer : std::vector(_sequencers)) sequencer->Stop();
    _life.Cancel();
}

std::shared_ptr<AudioSequencer> AudioEngine::Play(PlayListRef list, const CancellationToken& token) {
    auto& channel = GetBlankChannel(list->Category);
    const auto sequencer = std::make_shared<AudioSequencer>(*this, std::move(list), channel);
    sequencer->Task().FireAndForget();
    _sequencers.push_back(sequencer);
    sequencer->_cancellation = token.Register([playing = sequencer.get()] { playing->Stop(); });
    if (sequencer->IsPlaying() && sequencer->Step()) sequencer->Stop();
    if (!std::exchange(_isStepping, true))
        WaitUntil([this] { return Step(), !(_isStepping = !_sequencers.empty()); }, _life.Token()).FireAndForget();
    return sequencer;
}

void AudioEngine::Step() {
    std::vector<std::shared_ptr<AudioSequencer>> over;
    for (const auto& sequencer : _sequencers)
        if (sequencer->Step()) over.push_back(sequencer);
    for (const auto& sequencer : over) sequencer->Stop();
}

AudioChannel& AudioEngine::GetBlankChannel(const AudioCategory& category) {
    auto& channels = _categories[&category].channels;
    for (const auto& channel : channels)
        if (!channel->User) return *channel;
    // Stop resumes whoever awaits that sound's end, who may at once play another one on its channel.
    for (size_t i = 0; channels.size() >= category.Channels && i < channels.size(); i++) {
        if (channels[i]->User) channels[i]->User->Stop();
        if (!channels[i]->User) return *channels[i];
    }
    return *channels.emplace_back(std::make_unique<AudioChannel>(*this, category));
}

float AudioEngine::Volume(const AudioCategory& category) const {
    const auto found = _categories.find(&category);
    return found == _categories.end() ? 1 : found->second.volume;
}

void AudioEngine::SetVolume(const AudioCategory& category, float volume) {
    _categories[&category].volume = volume;
    for (const auto& channel : _categories[&category].channels) channel->UpdateOutput();
}

// ── AudioPlayer

namespace {

// What a mode does with a running sound: equal ones play the same list, others belong to the same category.
struct Ensemble {
    enum Fate { Untouched, Kept, Ended };
    Fate equal, others;
    bool rewinds = false;
};
constexpr Ensemble kEnsembles[] = {
    {Ensemble::Untouched, Ensemble::Untouched},   // None
    {Ensemble::Kept, Ensemble::Untouched},        // Ignore
    {Ensemble::Kept, Ensemble::Kept},             // IgnoreInCategory
    {Ensemble::Ended, Ensemble::Untouched},       // Replace
    {Ensemble::Ended, Ensemble::Ended},           // ReplaceInCategory
    {Ensemble::Kept, Ensemble::Ended},            // IgnoreOrReplaceInCategory
    {Ensemble::Kept, Ensemble::Untouched, true},  // Rewind
    {Ensemble::Kept, Ensemble::Ended, true},      // RewindInCategory
};
static_assert(std::size(kEnsembles) == CountMembers<EnsembleMode>());

}  // namespace

std::shared_ptr<AudioSequencer> AudioPlayer::Play(PlayListRef list, EnsembleMode mode, TimeSpan fadeIn,
                                                  TimeSpan fadeOut, float volume) {
    if (!list) return nullptr;
    const auto& ensemble = kEnsembles[size_t(mode)];
    std::shared_ptr<AudioSequencer> kept;
    for (const auto& running : std::vector(AudioSequencers())) {
        if (running->PlayList()->Category != list->Category || !running->IsPlaying() || running->Channel()->HasEnded())
            continue;
        const auto fate = *running->PlayList() == *list ? ensemble.equal : ensemble.others;
        if (fate == Ensemble::Ended) FadeOut(*running, fadeOut);
        if (fate == Ensemble::Kept && (!kept || ensemble.others == Ensemble::Ended)) kept = running;
    }
    if (kept && ensemble.rewinds) kept->Channel()->Rewind();
    const auto sequencer = kept ? kept : Engine.Play(std::move(list));
    if (auto* channel = sequencer->Channel())
        channel->Fade(fadeIn, kept ? channel->Volume() : 0, volume).FireAndForget();
    return sequencer;
}

void AudioPlayer::FadeOut(AudioSequencer& sequencer, TimeSpan duration) {
    if (sequencer.IsPlaying() && (duration == TimeSpan{} || !sequencer.Channel()->IsFadingOut()))
        sequencer.FadeOut(duration).FireAndForget();
}

Task<> AudioPlayer::FadeOut(const AudioCategory* category, TimeSpan duration) {
    std::vector<Task<>> fades;
    for (const auto& running : std::vector(AudioSequencers()))
        if (!category || running->PlayList()->Category == *category) fades.push_back(running->FadeOut(duration));
    for (const auto& fade : fades) co_await fade.NoThrow();  // a sound that something else stops has ended, too
}

void AudioPlayer::Stop(const AudioCategory& category) {
    for (const auto& running : std::vector(AudioSequencers()))
        if (running->PlayList()->Category == category) running->Stop();
}

void AudioPlayer::StopAll() {
    for (const auto& running : std::vector(AudioSequencers())) running->Stop();
}

}  // namespace pelmora
