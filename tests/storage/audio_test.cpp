#include "storage/audio.h"

#include <gtest/gtest.h>

#include <cstring>

#include "engine/engine.h"
#include "tasks/combinators.h"

namespace pelmora {
namespace {

using enum EnsembleMode;
constexpr auto kSecond = TimeSpan::FromSeconds(1);

// Sounds that nobody hears: "bell 60" lasts 60 ticks.
struct SilentSounds : IResourceProvider {
    Task<AssetList> Load(const std::string& path, AssetKind) override {
        const auto length = path.find(' ');
        if (length == path.npos) return {};
        const int ticks = std::stoi(path.substr(length));
        return FromResult(AssetList{std::make_shared<engine::AudioClip>(engine::AudioClip{path, 6000, 100 * ticks})});
    }
};

PlayListRef List(std::string file, const AudioCategory& category = AudioCategories::Bgm,
                 LoopCount times = LoopCount::Once()) {
    return std::make_shared<PlayList>(PlayList{file, category, {{file, 1, {}, times}}});
}

struct Audio : testing::Test {
    Audio() {
        listener = engine.SoundBegan.Subscribe([this](const auto& sound) { heard.push_back(sound); });
        errors = engine.UnhandledException().Subscribe([this](const auto&) { failures++; });
    }
    void Ticks(int count) {
        while (count-- > 0) engine.Tick();
    }
    // What is heard now: "bell 1.00, flute 0.50".
    std::string Heard() {
        std::string all;
        for (const auto& sound : heard) {
            if (sound->stopped) continue;
            char text[80];
            std::snprintf(text, sizeof text, "%s%s %.2f", all.empty() ? "" : ", ",
                          sound->clip->name.substr(0, sound->clip->name.find(' ')).c_str(), sound->volume);
            all += text;
        }
        return all;
    }
    engine::Engine engine;
    std::vector<std::shared_ptr<const engine::Sound>> heard;
    int failures = 0;
    Subscription listener, errors;
    AudioPlayer player{std::make_shared<SilentSounds>()};
};

TEST_F(Audio, EachModeTreatsWhatPlaysAlreadyInItsWay) {
    struct Case {
        EnsembleMode mode;
        const char* plays;
        const char* heard;
        bool goesOn;
        float time;  // of what plays the list then
    };
    const Case cases[] = {
        {None, "bell 60", "bell 1.00, flute 1.00, bell 1.00", false, 0},
        {Ignore, "bell 60", "bell 1.00, flute 1.00", true, .5f},
        {Ignore, "drum 60", "bell 1.00, flute 1.00, drum 1.00", false, 0},
        {IgnoreInCategory, "drum 60", "bell 1.00, flute 1.00", true, .5f},
        {Replace, "bell 60", "flute 1.00, bell 1.00", false, 0},
        {Replace, "drum 60", "bell 1.00, flute 1.00, drum 1.00", false, 0},
        {ReplaceInCategory, "drum 60", "drum 1.00", false, 0},
        {IgnoreOrReplaceInCategory, "bell 60", "bell 1.00", true, .5f},
        {IgnoreOrReplaceInCategory, "drum 60", "drum 1.00", false, 0},
        {Rewind, "bell 60", "flute 1.00, bell 1.00", true, 0},
        {RewindInCategory, "bell 60", "bell 1.00", true, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::to_string(int(c.mode)) + " " + c.plays);
        player.StopAll();
        heard.clear();
        const auto bell = player.Play(List("bell 60"), None), flute = player.Play(List("flute 60"), None);
        Ticks(30);
        const auto played = player.Play(List(c.plays), c.mode);
        EXPECT_EQ(Heard(), c.heard);
        EXPECT_EQ(played == bell || played == flute, c.goesOn);
        EXPECT_FLOAT_EQ(played->Channel()->Time(), c.time);
    }
}

TEST_F(Audio, SoundsLastAsLongAsTheirClipsAndThenFreeTheirChannels) {
    const auto three = player.Play(List("bell 20", AudioCategories::SoundEffect, LoopCount(3)), None);
    const auto endless = player.Play(List("song 20", AudioCategories::Bgm, LoopCount::Infinity()), None);
    const auto two = player.Play(
        std::make_shared<PlayList>(PlayList{"two", AudioCategories::Voice, {{"a 20"}, {"b 20", .5f, kSecond}}}), None);
    Ticks(59);
    EXPECT_TRUE(three->IsPlaying());
    EXPECT_EQ(Heard(), "bell 1.00, song 1.00, a 1.00");
    Ticks(1);
    EXPECT_FALSE(three->IsPlaying());
    EXPECT_TRUE(three->Task().IsCompleted());
    Ticks(25);
    EXPECT_EQ(Heard(), "bell 1.00, song 1.00, a 1.00, b 0.50");
    Ticks(1000);
    EXPECT_FALSE(two->IsPlaying());
    EXPECT_EQ(player.AudioSequencers(), std::vector{endless});
    endless->Channel()->SetTime(0.25f);
    EXPECT_FLOAT_EQ(endless->Channel()->Time(), 0.25f);
}

TEST_F(Audio, StoppedMusicCanPlayAgainInTheSameTick) {
    const auto song = List("song 60", AudioCategories::Bgm, LoopCount::Infinity());
    const auto first = player.Play(song, IgnoreOrReplaceInCategory);
    player.Stop(AudioCategories::Bgm);
    const auto second = player.Play(song, IgnoreOrReplaceInCategory);
    EXPECT_TRUE(first->Task().IsCompleted());
    EXPECT_EQ(Heard(), "song 1.00");
    player.FadeOut(*second, {});
    EXPECT_EQ(player.Play(song, IgnoreOrReplaceInCategory)->IsPlaying(), true);
    EXPECT_EQ(Heard(), "song 1.00");
}

TEST_F(Audio, AnEffectThatHasJustEndedStartsAnew) {
    player.Play(List("click 10", AudioCategories::SoundEffect), Rewind);
    Ticks(9);
    engine.Queue().Post([&] {
        player.Play(List("click 10", AudioCategories::SoundEffect), Rewind);
    });  // before sounds are looked after
    Ticks(5);
    EXPECT_EQ(player.AudioSequencers().size(), 1u);
    EXPECT_FALSE(player.AudioSequencers()[0]->Channel()->HasEnded());
}

TEST_F(Audio, MusicFadesIntoMusic) {
    const auto old = player.Play(List("old 6000"), IgnoreOrReplaceInCategory);
    Ticks(1);
    const auto fresh = player.Play(List("new 6000"), IgnoreOrReplaceInCategory, kSecond, .8f);
    EXPECT_EQ(Heard(), "old 1.00, new 0.00");
    Ticks(30);
    EXPECT_EQ(Heard(), "old 0.50, new 0.40");
    EXPECT_EQ(player.Play(List("old 6000"), IgnoreOrReplaceInCategory, kSecond), old) << "comes back from half-way";
    Ticks(30);
    EXPECT_EQ(Heard(), "old 0.75, new 0.20");
    Ticks(31);
    EXPECT_EQ(Heard(), "old 1.00");
    EXPECT_FALSE(fresh->IsPlaying());

    const auto silence = player.FadeOut(&AudioCategories::Bgm, kSecond);
    Ticks(30);
    old->Stop();
    Ticks(2);
    EXPECT_EQ(silence.Status(), TaskStatus::Completed) << "whatever ended the sound";

    player.FadeOut(*player.Play(List("last 6000"), None), kSecond);
    player.Play(List("next 6000"), IgnoreOrReplaceInCategory);
    EXPECT_EQ(Heard(), "next 1.00") << "without a fade, what was still fading ends at once";
    EXPECT_EQ(failures, 0);
}

TEST_F(Audio, VolumesMultiply) {
    const auto song = std::make_shared<PlayList>(PlayList{"song", AudioCategories::Bgm, {{"song 60", .8f}}});
    const auto playing = player.Play(song, None, {}, .5f);
    player.Engine.SetVolume(AudioCategories::Bgm, .4f);
    player.Engine.SetVolume(AudioCategories::SoundEffect, 0);
    EXPECT_FLOAT_EQ(heard[0]->volume, .16f);

    std::string told;
    const auto status =
        playing->Channel()->IsPlaying().Subscribe([&](bool isPlaying) { told += isPlaying ? "on " : "off"; });
    playing->Stop();
    EXPECT_EQ(told, "on off");
}

TEST_F(Audio, AFullCategoryGivesUpItsFirstChannel) {
    std::vector<std::shared_ptr<AudioSequencer>> all;
    for (int i = 0; i < 18; i++)
        all.push_back(player.Play(List(std::string(1, char('a' + i)) + " 60", AudioCategories::SoundEffect), Rewind));
    for (size_t i = 0; i < all.size(); i++) EXPECT_EQ(all[i]->IsPlaying(), i != 0 && i != 16) << i;
    EXPECT_TRUE(all[16]->Task().IsCompleted());
}

TEST_F(Audio, ASoundThatBeginsWhenAnotherGivesWayHasAChannelOfItsOwn) {
    const auto begin = [&](char name) {
        return player.Play(List(std::string(1, name) + " 60", AudioCategories::SoundEffect), Rewind);
    };
    std::vector<std::shared_ptr<AudioSequencer>> all;
    for (char name = 'a'; name < 'q'; name++) all.push_back(begin(name));
    std::shared_ptr<AudioSequencer> next;
    OnSuccess(all[0]->Task(), [&] { next = begin('y'); }).FireAndForget();
    const auto last = begin('z');
    ASSERT_TRUE(next && next->IsPlaying() && last->IsPlaying());
    EXPECT_NE(next->Channel(), last->Channel());
}

TEST_F(Audio, AMissingSoundIsReportedAndSilent) {
    const auto missing = player.Play(List("missing"), None);
    EXPECT_FALSE(missing->IsPlaying());
    EXPECT_TRUE(missing->Task().IsFaulted());
    EXPECT_EQ(failures, 1);
    EXPECT_FALSE(
        player.Play(std::make_shared<PlayList>(PlayList{"empty", AudioCategories::Bgm, {}}), None)->IsPlaying());
}

TEST_F(Audio, APlayerMayGoWhileItsSoundsFade) {
    auto gone = std::make_unique<AudioPlayer>(std::make_shared<SilentSounds>());
    const auto song = gone->Play(List("song 60"), None, kSecond);
    const auto silence = gone->FadeOut(nullptr, kSecond);
    gone.reset();
    Ticks(2);
    EXPECT_TRUE(song->Task().IsCompleted());
    EXPECT_TRUE(silence.IsCompleted());
    song->Stop();
}

TEST_F(Audio, ATokenStopsItsList) {
    CancellationTokenSource source;
    const auto bell = player.Engine.Play(List("bell 60"), source.Token());
    Ticks(5);
    EXPECT_EQ(Heard(), "bell 1.00");
    source.Cancel();
    EXPECT_FALSE(player.Engine.Play(List("drum 60"), source.Token())->IsPlaying());
    Ticks(1);
    EXPECT_EQ(Heard(), "");
    EXPECT_TRUE(player.AudioSequencers().empty());
    EXPECT_EQ(failures, 0);
}

}  // namespace
}  // namespace pelmora
