#include "storage/sounds.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "engine/speaker.h"
#include "storage/musics.h"
#include "storage/sound_effects.h"

namespace pelmora {
namespace {

// The real sounds, from the build's bundles, as a player would hear them.
struct Sounds : testing::Test, IAudioConsumer {
    pelmora::AudioPlayer* AudioPlayer() const override { return &player; }

    float Tick() {  // the loudest sample
        engine.Tick();
        speaker.Update();
        float peak = 0;
        for (const float sample : speaker.Heard()) peak = std::max(peak, std::abs(sample));
        return peak;
    }
    engine::Engine engine{{.assetFolder = BINARY_DIR "/assets"}};
    engine::Speaker speaker{engine, engine::Speaker::Output::Memory};
    AssetManager assets;
    mutable pelmora::AudioPlayer player{assets.Sounds()};
};

std::vector<PlayListRef> AllPlayLists() {
    std::vector<PlayListRef> all;
    for (auto music = Musics::BgmNormal; music <= Musics::BgmHome; music = Musics(int(music) + 1))
        all.push_back(GetPlayList(music));
    for (auto effect = SoundEffects::None; effect <= SoundEffects::Cat3; effect = SoundEffects(int(effect) + 1))
        if (auto list = GetPlayList(effect)) all.push_back(list);
    return all;
}

TEST_F(Sounds, EachIsThereInTimeAndWithinLevel) {
    std::set<std::string> known;
    for (const auto& list : AllPlayLists()) {
        const auto& track = list->Tracks[0];
        if (!known.insert(track.Name).second) continue;
        SCOPED_TRACE(track.Name);
        const auto sound = Play(*this, list);
        ASSERT_TRUE(sound->IsPlaying());
        float peak = 0;
        int ticks = 0, silentAtFirst = 0;
        for (; sound->IsPlaying() && ticks < 300; ticks++) {
            peak = std::max(peak, Tick());
            if (peak < .003f) silentAtFirst++;
        }
        EXPECT_LT(silentAtFirst, 25);
        EXPECT_GT(peak, .1f);
        EXPECT_LT(peak, .9f);
        EXPECT_EQ(ticks == 300, track.LoopCount.IsInfinity());
        player.StopAll();
        for (int i = 0; i < 8; i++) peak = Tick();
        EXPECT_LT(peak, .003f) << "goes on after its end";
    }
}

TEST_F(Sounds, AreThoseOfTheCatalogue) {
    std::map<std::string, std::set<std::string>> played, listed;
    for (const auto& list : AllPlayLists()) played[list->Tracks[0].Name].insert(list->Name);
    std::ifstream file(SOURCE_DIR "/content/sound/catalogue.txt");
    for (std::string line, path, name; std::getline(file, line);) {
        std::istringstream words(line);
        if (!(words >> path) || path == "//") continue;
        while (words >> name) listed[path].insert(name);
    }
    for (const auto& [path, names] : listed) {
        EXPECT_TRUE(played.contains(path)) << path;
        for (const auto& name : played[path]) EXPECT_TRUE(names.contains(name)) << path << " " << name;
    }
    EXPECT_EQ(played.size(), listed.size());
}

TEST_F(Sounds, OfAFightSeldomReachTheLimiter) {
    Play(*this, GetPlayList(Musics::BgmNormal));
    int loud = 0, limited = 0;
    for (int i = 0; i < 2400; i++) {  // sixty blows on either side
        for (const auto& [tick, sound] : {std::pair(7, SoundEffects::PlayerWeaponSwing),
                                          {7, SoundEffects::EnemyDamage},
                                          {24, SoundEffects::EnemyAttackSwing},
                                          {30, SoundEffects::PlayerDamage}})
            if (i % 40 == tick) Play(*this, GetPlayList(sound));
        const float peak = Tick();
        loud += peak > .5f;
        limited += peak > .98f;
    }
    EXPECT_GT(loud, 60);
    EXPECT_LT(limited, 10);
}

TEST_F(Sounds, ManyAtOnceAreRoundedOffAndAStoppedOneDoesNotClick) {
    for (int i = 0; i < 12; i++) player.Play(GetPlayList(SoundEffects::PlayerDamage), EnsembleMode::None);
    float peak = 0;
    for (int i = 0; i < 20; i++) peak = std::max(peak, Tick());
    EXPECT_GT(peak, .8f);
    EXPECT_LT(peak, 1.0001f);  // the limiter rounds

    const auto steepest = [&] {
        float jump = 0;
        for (size_t i = 2; i < speaker.Heard().size(); i++)
            jump = std::max(jump, std::abs(speaker.Heard()[i] - speaker.Heard()[i - 2]));
        return jump;
    };
    float before = 0, after = 0;
    Play(*this, GetPlayList(Musics::BgmHome));
    for (int i = 0; i < 120; i++) Tick(), before = std::max(before, steepest());
    player.StopAll();
    for (int i = 0; i < 2; i++) Tick(), after = std::max(after, steepest());
    EXPECT_LE(after, before);
    EXPECT_EQ(Tick(), 0);
}

TEST_F(Sounds, MusicBeginsWithoutAClick) {
    Play(*this, GetPlayList(Musics::BgmBoss));  // its last notes ring on into its first
    for (int i = 0; i < 60 && Tick() == 0; i++) {
    }
    const auto& heard = speaker.Heard();
    const auto begin = std::ranges::find_if(heard, [](float sample) { return sample != 0; });
    ASSERT_GT(heard.end() - begin, 60);
    EXPECT_LT(std::abs(begin[50]), .01f);
}

TEST_F(Sounds, ABlowIsNeverTheSameTwiceWhileTunesStayInTune) {
    const auto record = [&](SoundEffects effect) {
        std::vector<float> all;
        Play(*this, GetPlayList(effect));
        for (int i = 0; i < 30; i++) {
            Tick();
            all.insert(all.end(), speaker.Heard().begin(), speaker.Heard().end());
        }
        player.StopAll();
        for (int i = 0; i < 10; i++) Tick();
        return all;
    };
    const auto blow = record(SoundEffects::EnemyDamage);
    for (int i = 0; i < 5; i++) {
        const auto next = record(SoundEffects::EnemyDamage);
        EXPECT_NE(next, blow);
        EXPECT_NEAR(std::ranges::max(next), std::ranges::max(blow), .3f * std::ranges::max(blow));
    }
    EXPECT_EQ(record(SoundEffects::PlayerLevelUp), record(SoundEffects::PlayerLevelUp));
}

TEST_F(Sounds, ViewsPlayByCategory) {
    const auto home = GetPlayList(Musics::BgmHome);
    Play(*this, home);
    Play(*this, GetPlayList(SoundEffects::SystemOk));
    EXPECT_EQ(Play(*this, GetPlayList(SoundEffects::SystemUnlock)), nullptr) << "has no sound";
    EXPECT_EQ(Play(*this, home), player.AudioSequencers()[0]) << "goes on";
    EXPECT_EQ(GetCurrentBgm(*this), home);
    const auto silence = FadeOut(*this, AudioCategories::Bgm);
    for (int i = 0; i < 50; i++) Tick();
    EXPECT_TRUE(silence.IsCompleted());
    EXPECT_EQ(GetCurrentBgm(*this), nullptr);
    PlayExclusive(*this, home);
    EXPECT_EQ(GetCurrentBgm(*this), home);
}

}  // namespace
}  // namespace pelmora
