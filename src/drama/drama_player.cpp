#include "drama/drama_player.h"

#include <map>

#include "base/random.h"
#include "drama/animation.h"
#include "engine/text.h"
#include "tasks/combinators.h"
#include "tasks/task_helper.h"

namespace pelmora::drama {

namespace {

using Token = CancellationToken;

TimeSpan Milliseconds(int32_t count) {
    return TimeSpan::FromMilliseconds(count);
}

template <class Target>
Task<> ShakeAsync(std::shared_ptr<Target> target, Shake shake, Token token) {
    const Vec2 home = target->Position;
    const auto& scheduler = Scheduler::Current();
    const auto end = scheduler.Now() + Milliseconds(shake.Duration);
    VisualRandom random(uint32_t(scheduler.Now().Ticks));
    const auto offset = [&] { return random.Range(-shake.Distance / 2, shake.Distance / 2); };
    while (scheduler.Now() < end && !token.IsCancellationRequested()) {
        const float x = offset();
        target->Position = home + Vec2{x, offset()};
        co_await DelayFrame(0, token);
    }
    target->Position = home;
    token.ThrowIfCancellationRequested();
}

// Character by character, each with the tags before it. The rest of the text is there already, transparent, so that no
// word jumps to the next line while it is typed.
Task<> TypeAsync(MessageRef message, std::string text, int32_t wait, Token token) {
    const auto [plain, places] = engine::WithoutTags(text);
    for (size_t end = 0; end < plain.size();) {
        do end++;
        while (end < plain.size() && (plain[end] & 0xC0) == 0x80);
        token.ThrowIfCancellationRequested();
        message->Text = text.substr(0, places[end - 1] + 1) + "<color=#00000000>" + plain.substr(end) + "</color>";
        co_await Delay(Milliseconds(wait), token);
    }
}

// One play of a drama. Instructions that nobody waits for may outlive the play and the player, and keep this alive.
class DramaContext : public std::enable_shared_from_this<DramaContext> {
public:
    DramaContext(Drama drama, std::shared_ptr<Scene> scene, AudioPlayer& audio,
                 std::shared_ptr<DramaPlayer::WaitingChannel> waiting, IDramaSelectionStateHolder* selections,
                 CancellationToken page)
        : _drama(std::move(drama)),
          _scene(std::move(scene)),
          _audio(audio),
          _waiting(std::move(waiting)),
          _selections(selections),
          _page(std::move(page)) {
        _root->Size = _scene->Size.Value();
        _scene->Root = _root;
    }

    Task<> PlayFrom(size_t index, Token token) {
        for (; index < _drama.Procedures.size() && !_isExitRequested; index++) {
            const auto& procedure = _drama.Procedures[index];
            const Vec2 size = _scene->Size;
            _scene->Name = procedure.Name;
            _scene->Size = Vec2{procedure.Width ? float(*procedure.Width) : size.x,
                                procedure.Height ? float(*procedure.Height) : size.y};
            co_await Dispatch(procedure.Instruction, token);
        }
    }

private:
    // A kind that takes time has a PlayAsync, the others an Apply. Instructions are passed by reference: they belong
    // to _drama.
    Task<> Dispatch(const Instruction& instruction, Token token) {
        token.ThrowIfCancellationRequested();
        if (_isExitRequested) return CompletedTask();
        const auto play = [&](const auto& kind) {
            if constexpr (requires { this->Apply(kind); })
                return Apply(kind), CompletedTask();
            else
                return PlayAsync(kind, token);
        };
        return std::visit(play, static_cast<const Instruction::variant&>(instruction));
    }
    Task<> DispatchAside(const Instruction& instruction, Token token) {
        return Then(Dispatch(instruction, std::move(token)), [alive = shared_from_this()](Task<>) {});
    }

    // ── the order of things

    void Apply(const InstructionNone&) {}
    void Apply(const InstructionExit&) { _isExitRequested = true; }
    Task<> PlayAsync(const InstructionWait& wait, Token token) { return Delay(Milliseconds(wait.Duration), token); }
    Task<> PlayAsync(const InstructionAsync& async, Token token) {
        (void)DispatchAside(*async.Instruction, token);
        return CompletedTask();
    }
    Task<> PlayAsync(const InstructionSequential& sequence, Token token) {
        for (const auto& child : sequence.Instructions)
            if (!_isExitRequested) co_await Dispatch(child, token);
    }
    Task<> PlayAsync(const InstructionParallel& parallel, Token token) {
        std::vector<Task<>> children;
        if (parallel.Mode == ParallelMode::All) {
            // A child that throws at once must not end the play while its siblings still run.
            for (const auto& child : parallel.Instructions) children.push_back(DispatchAsync(child, token));
            co_return co_await WhenAll(std::move(children));
        }
        CancellationTokenSource others(token);
        const Subscription stopOthers([&] { others.Cancel(); });
        for (const auto& child : parallel.Instructions) children.push_back(DispatchAside(child, others.Token()));
        if (!children.empty()) (void)co_await WhenAny(std::move(children));
    }
    Task<> DispatchAsync(const Instruction& instruction, Token token) { co_await Dispatch(instruction, token); }
    Task<> PlayAsync(const InstructionLoadProcedure& load, Token token) {
        const auto name = load.ProcedureName.value_or(_selectedProcedureName);
        const auto found = std::ranges::find(_drama.Procedures, name, &Procedure::Name);
        if (found == _drama.Procedures.end())
            throw std::invalid_argument("Drama Procedure \"" + name + "\" is not found.");
        return PlayFrom(size_t(found - _drama.Procedures.begin()), token);
    }
    Task<> PlayAsync(const InstructionWaitReaction& reaction, Token token) {
        std::vector<MessageRef> candidates;
        for (const auto& item : reaction.Items) {
            const auto candidate = Get<Message>(item.ElementName);
            if (std::ranges::count(candidates, candidate))
                throw std::invalid_argument("Drama Element \"" + item.ElementName + "\" is offered twice.");
            candidates.push_back(candidate);
        }
        for (const auto& candidate : candidates) candidate->State = kSelectionState;
        const auto chosen = co_await _waiting->Receive(candidates, token);
        const auto found = std::ranges::find(candidates, chosen);
        if (found == candidates.end()) co_return;
        for (const auto& candidate : candidates) candidate->State = candidate == chosen ? "Selected" : "Unselected";
        const auto& item = reaction.Items[size_t(found - candidates.begin())];
        if (reaction.Id && _selections) _selections->Select(*reaction.Id, item.Id);
        if (item.ProcedureName) _selectedProcedureName = *item.ProcedureName;
    }
    // Until the function has ended or the player taps. The caller sets the final state itself.
    Task<> RunSkippableAsync(AsyncAction function, Token token) {
        const auto alive = shared_from_this();
        CancellationTokenSource skip(token);
        const Subscription stopTheOther([&] { skip.Cancel(); });
        const auto tap = Then(_waiting->Receive({}, skip.Token()), [](Task<MessageRef>) {});
        (void)co_await WhenAny(std::vector{tap, function(skip.Token())});
    }

    // ── the whole scene

    std::shared_ptr<Background> SceneBackground() const { return {_scene, &_scene->Background}; }
    void Apply(const InstructionBackgroundImage& i) { _scene->Background.Image = i.Image; }
    Task<> PlayAsync(const InstructionBackgroundColor& i, Token token) {
        return Animate(SceneBackground(), &Background::Color, i.Color, i.Color ? i.Duration : 0, token);
    }
    Task<> PlayAsync(const InstructionBackgroundImageOpacity& i, Token token) {
        return Animate(SceneBackground(), &Background::Opacity, i.Opacity, i.Duration, token);
    }
    Task<> PlayAsync(const InstructionDisplayEffect& i, Token token) {
        return PlayEffect(i.Effect, _scene, _root, token);
    }
    template <class Shaken>
    static Task<> PlayEffect(const Effect& effect, std::shared_ptr<Shaken> shaken, ElementRef faded, Token token) {
        if (const auto* shake = std::get_if<Shake>(&effect)) return ShakeAsync(shaken, *shake, token);
        const auto& fade = std::get<Fade>(effect);
        return Animate(faded, &Element::Opacity, fade.Opacity, fade.Duration, token);
    }

    // ── elements

    template <class T = Element>
    std::shared_ptr<T> Get(const std::string& name) const {
        const auto found = _elements.find(name);
        const auto element = found == _elements.end() ? nullptr : std::dynamic_pointer_cast<T>(found->second);
        if (!element) throw std::invalid_argument("Drama Element \"" + name + "\" is not found.");
        return element;
    }
    void Apply(const InstructionElementAddition& i) {
        const auto parent = i.ParentName.empty() ? _root : Get<Panel>(i.ParentName);
        const ElementRef element = i.ElementType == ElementType::Panel   ? ElementRef(std::make_shared<Panel>())
                                   : i.ElementType == ElementType::Actor ? ElementRef(std::make_shared<Image>())
                                                                         : std::make_shared<Message>();
        if (!_elements.emplace(i.Name, element).second)
            throw std::invalid_argument("Drama Element \"" + i.Name + "\" exists already.");
        parent->Children.Add(element);
    }
    void Apply(const InstructionElementRemoves& i) {
        const auto found = _elements.find(i.Name);
        if (found == _elements.end() || !std::ranges::count(_root->Children, found->second)) return;
        const auto element = found->second;
        _root->Children.Remove(element);
        Forget(element);
    }
    void Forget(const ElementRef& element) {
        std::erase_if(_elements, [&](const auto& entry) { return entry.second == element; });
        if (const auto* panel = dynamic_cast<const Panel*>(element.get()))
            for (const auto& child : panel->Children) Forget(child);
    }
    Task<> PlayAsync(const InstructionPosition& i, Token token) {
        return Animate(Get(i.Name), &Element::Position, {float(i.X), float(i.Y)}, i.Duration, token);
    }
    Task<> PlayAsync(const InstructionSize& i, Token token) {
        return Animate(Get(i.Name), &Element::Size, Vec2{float(i.Width), float(i.Height)}, i.Duration, token);
    }
    Task<> PlayAsync(const InstructionRotation& i, Token token) {
        const auto turn = Quaternion::Turn(i.Angle, i.AxisX, i.AxisY, i.AxisZ);
        return Animate(Get(i.Name), &Element::Rotation, turn, i.Duration, token);
    }
    Task<> PlayAsync(const InstructionScale& i, Token token) {
        return Animate(Get(i.Name), &Element::Scale, {i.ScaleX, i.ScaleY}, i.Duration, token);
    }
    Task<> PlayAsync(const InstructionOpacity& i, Token token) {
        return Animate(Get(i.Name), &Element::Opacity, i.Opacity, i.Duration, token);
    }
    Task<> PlayAsync(const InstructionEffect& i, Token token) {
        return PlayEffect(i.Effect, Get(i.Name), Get(i.Name), token);
    }
    void Apply(const InstructionOrder& i) { Get(i.Name)->ZIndex = i.Order; }
    void Apply(const InstructionVisibility& i) { Get(i.Name)->IsVisible = i.IsVisible; }
    void Apply(const InstructionState& i) { Get(i.Name)->State = i.StateName; }
    void Apply(const InstructionActorImage& i) {
        const auto image = Get<Image>(i.Name);
        image->Source = i.Image;
        image->Mask = i.Mask;
    }

    // ── text

    void Apply(const InstructionDialogTextColor& i) { Get<Message>(i.Name)->TextColor = i.Color; }
    void Apply(const InstructionDialogFont& i) { Get<Message>(i.Name)->FontSize = float(i.FontSize); }
    void Apply(const InstructionDialogMargin& i) { Get<Message>(i.Name)->Margin = i.Margin; }
    void Apply(const InstructionDialogAlignment& i) {
        const auto message = Get<Message>(i.Name);
        message->HorizontalTextAlignment = i.Horizontal;
        message->VerticalTextAlignment = i.Vertical;
    }
    void Apply(const InstructionDialogBackgroundImage& i) {
        if (!i.Image.empty()) Get<Message>(i.Name)->Background.Image = i.Image;
    }
    void Apply(const InstructionDialogBackgroundColor& i) {
        if (i.Color) Get<Message>(i.Name)->Background.Color = i.Color;
    }
    Task<> PlayAsync(const InstructionDialogMessage& i, Token token) {
        const auto message = Get<Message>(i.Name);
        message->IsTyping = true;
        co_await (i.EffectDuration ? PlayMessageEffectAsync(message, i, token) : ShowMessageAsync(message, i, token));
        message->Text = i.Message;
        message->IsTyping = false;
    }
    Task<> PlayMessageEffectAsync(MessageRef message, const InstructionDialogMessage& i, Token token) {
        const Color color = message->TextColor;
        const auto fade = [&](Color to, Token skip) {
            return Animate(message, &Message::TextColor, to, i.EffectDuration, skip);
        };
        co_await RunSkippableAsync([&](Token skip) { return fade(color.WithAlpha(0), skip); }, token);
        message->TextColor = color.WithAlpha(0);
        message->Text = "";
        co_await RunSkippableAsync(
            [&](Token skip) { return WhenAll({fade(color, skip), ShowMessageAsync(message, i, skip)}); }, token);
        message->TextColor = color;
    }
    Task<> ShowMessageAsync(MessageRef message, const InstructionDialogMessage& i, Token token) {
        if (i.TextDuration > 0)
            return RunSkippableAsync([&](Token skip) { return TypeAsync(message, i.Message, i.TextDuration, skip); },
                                     token);
        message->Text = i.Message;
        return CompletedTask();
    }

    // ── audio

    Task<> PlayAsync(const InstructionPlayBgm& i, Token token) {
        return PlayAudio(i, AudioCategories::Bgm, EnsembleMode::IgnoreOrReplaceInCategory, 0, token);
    }
    Task<> PlayAsync(const InstructionPlaySound& i, Token token) {
        return PlayAudio(i, AudioCategories::SoundEffect, EnsembleMode::None, 1, token);
    }
    Task<> PlayAudio(const InstructionPlayAudio& i, const AudioCategory& category, EnsembleMode mode,
                     int32_t defaultLoopCount, Token token) {
        const int32_t count = i.LoopCount.value_or(defaultLoopCount);
        const Track track{i.Audio, float(i.Volume.value_or(1)), {}, count ? LoopCount(count) : LoopCount::Infinity()};
        const auto list = std::make_shared<PlayList>(PlayList{i.Audio, category, {track}});
        const auto sound = _audio.Play(list, mode, Milliseconds(i.FadeDuration));
        return StopWithTokens(sound, sound->Task(), token, _page);
    }
    // Weak, since the sequencer's task keeps this wait alive.
    static Task<> StopWithTokens(std::weak_ptr<AudioSequencer> sound, Task<> end, Token token, Token page) {
        const auto stop = [sound] {
            if (const auto playing = sound.lock()) playing->Stop();
        };
        const Subscription cut = token.Register(stop), left = page.Register(stop);
        co_await end;
    }
    Task<> PlayAsync(const InstructionStopBgm& i, Token) { return StopAll(AudioCategories::Bgm, i.FadeDuration); }
    Task<> PlayAsync(const InstructionStopAllSounds& i, Token) {
        return StopAll(AudioCategories::SoundEffect, i.FadeDuration);
    }
    Task<> StopAll(const AudioCategory& category, int32_t fadeDuration) {
        if (fadeDuration) return _audio.FadeOut(&category, Milliseconds(fadeDuration));
        _audio.Stop(category);
        return CompletedTask();
    }
    Task<> PlayAsync(const InstructionStopSound& i, Token) {
        std::vector<Task<>> fades;
        for (const auto& sound : std::vector(_audio.AudioSequencers())) {
            const auto& list = *sound->PlayList();
            if (list.Category != AudioCategories::SoundEffect ||
                !std::ranges::count(list.Tracks, i.Audio, &Track::Name))
                continue;
            fades.push_back(sound->Task());
            i.FadeDuration ? _audio.FadeOut(*sound, Milliseconds(i.FadeDuration)) : sound->Stop();
        }
        return WhenAll(std::move(fades));
    }

    const Drama _drama;
    const std::shared_ptr<Scene> _scene;
    AudioPlayer& _audio;
    const std::shared_ptr<DramaPlayer::WaitingChannel> _waiting;
    IDramaSelectionStateHolder* const _selections;
    const Token _page;
    const std::shared_ptr<Panel> _root = std::make_shared<Panel>();
    std::map<std::string, ElementRef> _elements;
    std::string _selectedProcedureName;
    bool _isExitRequested = false;
};

}  // namespace

Task<> DramaPlayer::PlayAsync(Drama drama, CancellationToken token, CancellationToken page) {
    if (_isPlaying) throw std::logic_error("DramaPlayer is playing other drama already.");
    _isPlaying = true;
    const Subscription ending([this] { _isPlaying = false; });
    const auto context =
        std::make_shared<DramaContext>(std::move(drama), _scene, _audio, _waiting, _selections, std::move(page));
    co_await context->PlayFrom(0, std::move(token));
}

}  // namespace pelmora::drama
