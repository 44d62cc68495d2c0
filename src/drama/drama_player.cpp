#include "drama/drama_player.h"

#include "base/format.h"
#include "base/random.h"
#include "drama/animation.h"
#include "drama/portrait.h"
#include "tasks/combinators.h"
#include "tasks/task_helper.h"

namespace pelmora::drama {

namespace {

// A background, which belongs to somebody.
template <class Owner>
std::shared_ptr<Background> BackgroundOf(const std::shared_ptr<Owner>& owner) {
    return {owner, &owner->Background};
}

engine::Color ToColor(const Color& color) {
    return {float(color.R) / 255, float(color.G) / 255, float(color.B) / 255, float(color.A.value_or(255)) / 255};
}

void Place(Element& element, Vec2 position, Vec2 size, int32_t order) {
    element.Position = position;
    element.Size = size;
    element.ZIndex = order;
}

template <class Target>
Task<> Shake(std::shared_ptr<Target> target, float distance, int32_t milliseconds, CancellationToken token) {
    const Vec2 home = target->Position;
    VisualRandom random(1);
    const auto offset = [&] { return random.Range(-distance / 2, distance / 2); };
    for (int ticks = milliseconds * kTicksPerSecond / 1000; ticks > 0 && !token.IsCancellationRequested(); ticks--) {
        const float x = offset();
        target->Position = home + Vec2{x, offset()};
        co_await DelayFrame(1, token);
    }
    target->Position = home;
    token.ThrowIfCancellationRequested();
}

}  // namespace

// ── the stage

DramaPlayer::DramaPlayer(std::shared_ptr<Scene> scene, AudioPlayer& audio, const GameSettingMasterDrama& settings,
                         const DramaLibretto& libretto, CancellationToken token)
    : _scene(std::move(scene)), _audio(audio), _settings(settings), _libretto(libretto), _token(std::move(token)) {
    const Vec2 size = _scene->Size;
    const float windowHeight = std::trunc(size.y * 0.3f), top = size.y - windowHeight;
    SetUpWindow({size.x, windowHeight}, top);
    SetUpPortraits(top);

    Place(*_narration, {}, size, 2000);
    _narration->Opacity = 0;
    _narration->FontSize = FontSize();
    _narration->HorizontalTextAlignment = HorizontalAlignment::Center;
    _narration->VerticalTextAlignment = VerticalAlignment::Center;
    _root->Children.Add(_narration);

    _root->Size = size;
    _scene->Root = _root;
}

void DramaPlayer::SetUpWindow(Vec2 size, float top) {
    _window->IsVisible = false;
    _window->ZIndex = 200;
    Place(*_words, {0, top}, size, 0);
    _words->Margin = {20, 10, 20, 10};
    _words->Background.Image = "Message/MessageWindow";
    Place(*_caption, {0, top - 50}, {std::trunc(size.x / 2), 50}, 1);
    _caption->Margin = {20, 5, 5, 0};
    _caption->HorizontalTextAlignment = HorizontalAlignment::Center;
    _caption->VerticalTextAlignment = VerticalAlignment::Center;
    _caption->Background.Image = "Message/NamePlateLeft";
    for (const auto& message : {_caption, _words}) {
        message->FontSize = FontSize();
        _window->Children.Add(message);
    }
    _root->Children.Add(_window);
}

// They stand behind the window, whose upper edge hides where they end.
void DramaPlayer::SetUpPortraits(float windowTop) {
    const Vec2 scene = _scene->Size, size{std::trunc(scene.x * 0.5f), std::trunc(scene.y * 0.3333f)};
    const float y = windowTop + 38 - size.y;
    const auto setUp = [&](PortraitAlignment alignment, float x, float side) {
        auto& portrait = _portraits[size_t(alignment)];
        portrait.Home = {x, y};
        portrait.Beside = {x + side * size.x, y};
        Place(*portrait.Figure, portrait.Home, size, 100);
        portrait.Figure->Opacity = 0;
        portrait.Figure->IsVisible = false;
        _root->Children.Add(portrait.Figure);
    };
    setUp(PortraitAlignment::Right, scene.x - size.x, 1);
    setUp(PortraitAlignment::Left, 0, -1);
    setUp(PortraitAlignment::Center, std::trunc((scene.x - size.x) / 2), 1);
}

// ── sections

Task<> DramaPlayer::PlayFrom(size_t section) {
    for (; section < _libretto.Sections.size() && !_isExitRequested; section++) {
        _token.ThrowIfCancellationRequested();
        _scene->Name = _libretto.Sections[section].Identifier;
        co_await PlaySection(_libretto.Sections[section]);
    }
}

// From there to the end; then the scene goes on where it was.
Task<> DramaPlayer::PlayFrom(std::string identifier) {
    const auto& all = _libretto.Sections;
    const auto found = std::ranges::find(all, identifier, &DramaSection::Identifier);
    if (found == all.end()) throw std::invalid_argument("Drama Procedure \"" + identifier + "\" is not found.");
    return PlayFrom(size_t(found - all.begin()));
}

Task<> DramaPlayer::PlaySection(const DramaSection& section) {
    std::vector<Task<>> tracks;
    for (const auto& action : section.Actions)
        if (!_isExitRequested)
            VisitMember(std::as_const(*action), [&](const auto& one) { tracks.push_back(Play(one)); });
    if (section.TalkActor && !_isExitRequested) tracks.push_back(Talk(*section.TalkActor));
    return WhenAll(std::move(tracks));
}

int32_t DramaPlayer::Milliseconds(const DramaAction& action) const {
    return int32_t(action.Duration.value_or(_settings.DefaultActionDuration) * 1000);
}

// ── words

Task<> DramaPlayer::Talk(const DramaTalk& talk) {
    if (talk.Alignment) Focus(*talk.Alignment);
    for (const auto& message : talk.Messages) {
        if (_isExitRequested) break;
        _words->FontSize = FontSize(message.FontSize);
        if (message.DramaMessageAnchor) {
            _words->HorizontalTextAlignment = HorizontalAlignment(int(*message.DramaMessageAnchor) / 3);
            _words->VerticalTextAlignment = VerticalAlignment(int(*message.DramaMessageAnchor) % 3);
        }
        _caption->IsVisible = !talk.Name.empty();
        _caption->Text = talk.Name;
        _window->IsVisible = true;

        const auto voice = message.VoiceName.empty()
                               ? nullptr
                               : PlaySound(message.VoiceName, AudioCategories::SoundEffect, {}, {}, {});
        const double seconds = message.WaitDuration.value_or(_settings.DefaultMessageWaitDuration);
        co_await Type(message.Message, TimeSpan::FromMilliseconds(int64_t(seconds * 1000)));
        co_await WaitReaction();
        if (voice) voice->Stop();
    }
}

void DramaPlayer::Focus(PortraitAlignment alignment) {
    for (size_t i = 0; i < _portraits.size(); i++) _portraits[i].Figure->ZIndex = i == size_t(alignment) ? 101 : 100;
}

// Sign by sign, until the player is impatient. What is still to come is there already, unseen, so that no word jumps to
// the next line halfway.
Task<> DramaPlayer::Type(std::string text, TimeSpan wait) {
    _words->IsTyping = true;
    CancellationTokenSource listening(_token);
    const Subscription ending([&] { listening.Cancel(); });
    if (wait > TimeSpan()) {
        const auto tap = Waiting.Receive({}, listening.Token());
        for (size_t end = 0; end < text.size() && !tap.IsCompleted();) {
            end = text[end] == '<' ? std::min(text.find('>', end), text.size() - 1) + 1 : end + 1;
            while (end < text.size() && (text[end] & 0xC0) == 0x80) end++;
            std::string rest;
            for (size_t i = end; i < text.size(); i++) {
                if (text[i] == '<')
                    i = std::min(text.find('>', i), text.size());
                else
                    rest += text[i];
            }
            _words->Text = text.substr(0, end) + "<color=#00000000>" + rest + "</color>";
            co_await Delay(wait, _token);
        }
    }
    _words->Text = std::move(text);
    _words->IsTyping = false;
}

Task<> DramaPlayer::WaitReaction() {
    co_await Waiting.Receive({}, _token);
}

float DramaPlayer::FontSize(std::optional<FontSizeType> size) const {
    const auto& sizes = _settings.FontSizeSetting;
    switch (size.value_or(_settings.DefaultFontSize)) {
        case FontSizeType::Small:
            return float(sizes.SmallSize);
        case FontSizeType::Large:
            return float(sizes.LargeSize);
        case FontSizeType::ExtraLarge:
            return float(sizes.ExtraLargeSize);
        default:
            return float(sizes.NormalSize);
    }
}

Task<> DramaPlayer::Play(const DramaActionMessageWindow& action) {
    if (action.Visibility) _window->IsVisible = *action.Visibility;
    return CompletedTask();
}

Task<> DramaPlayer::Play(const DramaActionShowNarration& action) {
    const int32_t duration = Milliseconds(action);
    _narration->Background.Image = Format("Narration/{0:D5}", action.NarrationId.value_or(1));
    if (action.BackgroundColor) _narration->Background.Color = ToColor(*action.BackgroundColor);
    for (const auto& message : action.Messages) {
        const bool isFirst = &message == &action.Messages.front();
        const auto color = _narration->TextColor.Value();
        if (!isFirst) co_await Animate(_narration, &Message::TextColor, color.WithAlpha(0), duration, _token);
        _narration->Text = message.Message;
        if (isFirst)
            co_await Animate(_narration, &Element::Opacity, 1, duration, _token);
        else
            co_await Animate(_narration, &Message::TextColor, color, duration, _token);
        co_await WaitReaction();
    }
    co_await Animate(_narration, &Element::Opacity, 0, duration, _token);
}

// ── people

void DramaPlayer::Display(Portrait& portrait, const DramaActorDisplay& actor) {
    const auto has = [&](SpriteEffects flip) {
        return (actor.SpriteEffects.value_or(SpriteEffects::None) & flip) == flip;
    };
    const bool isMirrored = has(SpriteEffects::FlipHorizontally), isUpsideDown = has(SpriteEffects::FlipVertically);
    portrait.Figure->Source = GetPortraitPath(actor);
    if (isMirrored || isUpsideDown)
        portrait.Figure->Rotation = isMirrored && isUpsideDown ? Quaternion::Turn(180, 0, 0, -1)
                                                               : Quaternion::Turn(180, isUpsideDown, isMirrored, 0);
    if (actor.FacialId) portrait.Figure->State = Format("{0:D2}", *actor.FacialId);
}

Task<> DramaPlayer::Appear(Portrait& portrait, bool isThere, std::optional<ActorAnimation> animation,
                           int32_t duration) {
    const auto figure = portrait.Figure;
    const auto way = animation.value_or(_settings.DefaultAnimation);
    if (way == ActorAnimation::Slide) {
        if (isThere) figure->Position = portrait.Beside, figure->Opacity = 1;
        co_await Animate(figure, &Element::Position, isThere ? portrait.Home : portrait.Beside, duration, _token);
        figure->Position = portrait.Home;
    }
    co_await Animate(figure, &Element::Opacity, isThere, way == ActorAnimation::Fade ? duration : 0, _token);
    figure->IsVisible = isThere;
}

Task<> DramaPlayer::Play(const DramaActionShowActor& action) {
    auto& portrait = _portraits.at(size_t(action.Alignment));
    portrait.Figure->IsVisible = true;
    if (action.Actor) Display(portrait, *action.Actor);
    return Appear(portrait, true, action.Animation, Milliseconds(action));
}
Task<> DramaPlayer::Play(const DramaActionHideActor& action) {
    return Appear(_portraits.at(size_t(action.Alignment)), false, action.Animation, Milliseconds(action));
}
Task<> DramaPlayer::Play(const DramaActionEffectActor& action) {
    if (action.Actor) Display(_portraits.at(size_t(action.Alignment)), *action.Actor);
    return CompletedTask();
}

// ── the picture

template <class Target>
Task<> DramaPlayer::PlayEffect(const DramaEffect& effect, std::shared_ptr<Target> shaken, ElementRef faded,
                               int32_t duration) {
    if (const auto* shake = dynamic_cast<const DramaEffectShake*>(&effect))
        co_await Shake(shaken, float(shake->Distance.value_or(1)), duration, _token);
    if (const auto* fade = dynamic_cast<const DramaEffectFade*>(&effect))
        co_await Animate(faded, &Element::Opacity, fade->Mode == FadeMode::In, duration, _token);
    if (effect.IsWaitReactionAfterEffect.value_or(false)) co_await WaitReaction();
}
Task<> DramaPlayer::Play(const DramaActionEffectDisplay& action) {
    return PlayEffect(*action.Effect, _scene, _root, Milliseconds(action));
}
Task<> DramaPlayer::Play(const DramaActionEffectMessageWindow& action) {
    return PlayEffect(*action.Effect, _window, _window, Milliseconds(action));
}

Task<> DramaPlayer::Play(const DramaActionBackgroundColor& action) {
    return Animate(BackgroundOf(_scene), &Background::Color, ToColor(action.Color), Milliseconds(action), _token);
}
// The old picture goes in the first half of the time, the new one comes in the second.
Task<> DramaPlayer::Play(const DramaActionBackgroundImage& action) {
    const auto background = BackgroundOf(_scene);
    const int32_t duration = Milliseconds(action), first = action.ImageId ? duration / 2 : duration;
    co_await Animate(background, &Background::Opacity, 0, first, _token);
    background->Image = action.ImageId ? Format("Background/{0:D5}", *action.ImageId) : "";
    if (action.ImageId) co_await Animate(background, &Background::Opacity, 1, first, _token);
}

// ── sounds, for whose end nobody waits

std::shared_ptr<AudioSequencer> DramaPlayer::PlaySound(const std::string& path, const AudioCategory& category,
                                                       std::optional<int32_t> times, std::optional<double> volume,
                                                       TimeSpan fade) {
    const bool isMusic = category == AudioCategories::Bgm;
    const int32_t count = times.value_or(isMusic ? 0 : 1);  // 0: without end
    const auto list = std::make_shared<PlayList>(PlayList{
        path, category, {{path, float(volume.value_or(1)), {}, count ? LoopCount(count) : LoopCount::Infinity()}}});
    const auto sound = _audio.Play(list, isMusic ? EnsembleMode::IgnoreOrReplaceInCategory : EnsembleMode::None, fade);
    _sounds += _token.Register([sound] { sound->Stop(); });
    return sound;
}

namespace {
TimeSpan FadeOf(const DramaAction& action) {
    return TimeSpan::FromMilliseconds(int64_t(action.Duration.value_or(0) * 1000));
}
}  // namespace

Task<> DramaPlayer::Play(const DramaActionPlayMusic& action) {
    PlaySound("Musics/" + action.Name, AudioCategories::Bgm, action.LoopCount, action.Volume, FadeOf(action));
    return CompletedTask();
}
Task<> DramaPlayer::Play(const DramaActionPlaySoundEffect& action) {
    PlaySound("SoundEffects/" + action.Name, AudioCategories::SoundEffect, action.LoopCount, action.Volume,
              FadeOf(action));
    return CompletedTask();
}
Task<> DramaPlayer::Play(const DramaActionStopMusic& action) {
    _audio.FadeOut(&AudioCategories::Bgm, FadeOf(action)).FireAndForget();
    return CompletedTask();
}
Task<> DramaPlayer::Play(const DramaActionStopAllSoundEffects& action) {
    _audio.FadeOut(&AudioCategories::SoundEffect, FadeOf(action)).FireAndForget();
    return CompletedTask();
}
Task<> DramaPlayer::Play(const DramaActionStopSoundEffect& action) {
    const auto path = "SoundEffects/" + action.Name;
    for (const auto& sound : std::vector(_audio.AudioSequencers())) {
        const auto& list = *sound->PlayList();
        if (list.Category == AudioCategories::SoundEffect && std::ranges::count(list.Tracks, path, &Track::Name))
            _audio.FadeOut(*sound, FadeOf(action));
    }
    return CompletedTask();
}

// ── where it goes

Task<> DramaPlayer::Play(const DramaActionExit&) {
    _isExitRequested = true;
    return CompletedTask();
}
Task<> DramaPlayer::Play(const DramaActionLoadSection& action) {
    co_await PlayFrom(action.SectionIdentifier);
}

// One below the other, above the window.
Task<> DramaPlayer::Play(const DramaActionBranchSection& action) {
    constexpr float kMargin = 20;
    const float size = FontSize();
    std::vector<MessageRef> choices;
    for (const auto& item : action.Items) {
        const auto choice = std::make_shared<Message>();
        Place(*choice, {kMargin, kMargin + float(choices.size()) * (size + 3 * kMargin)},
              {_scene->Size.Value().x - 2 * kMargin, size + 2 * kMargin}, 1000);
        choice->Margin = {20, 10, 20, 10};
        choice->FontSize = size;
        choice->Text = item.Description;
        choice->TextColor = engine::Color::Hex(0x2b1b3d);
        choice->HorizontalTextAlignment = HorizontalAlignment::Center;
        choice->VerticalTextAlignment = VerticalAlignment::Center;
        choice->State = "Selection";
        choices.push_back(choice);
        _root->Children.Add(choice);
    }
    const auto chosen = co_await Waiting.Receive(choices, _token);
    for (const auto& choice : choices) _root->Children.Remove(choice);
    const auto item = std::ranges::find(choices, chosen) - choices.begin();
    if (chosen) co_await PlayFrom(action.Items.at(size_t(item)).SectionIdentifier);
}

}  // namespace pelmora::drama
