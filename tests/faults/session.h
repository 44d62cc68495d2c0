// The real game, played by drive's scripts, over a disk that can fail.
#pragma once
#include <gtest/gtest.h>

#include "app/shell/main_scene.h"
#include "drive.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/item_model.h"
#include "player.h"
#include "storage/faulty_storage.h"
#include "storage/temporary_folder.h"

namespace pelmora {

struct Session {
    static constexpr int32_t kTutorial = 1, kFirstDungeon = 2;

    explicit Session(FaultyDisk::Content files = {}) : Disk{std::move(files)} {}

    void Play(const std::string& script) { drive::Play(Player, script); }
    MainScene& Scene() { return Player.Game().Scene(); }
    GameModel& Game() { return Scene().GameModel; }
    DungeonModel& Runs() { return *Game().DungeonModel; }
    bool Shows(const std::string& text) { return Player.Find(text) != nullptr; }
    bool ShowsIOError() { return Shows("Your progress couldn't be read or saved."); }
    void Start() { Play("wait-for Start\n tap start\n wait 40"); }

    // Of somebody who has cleared the tutorial and owns 5,000 gold, two swords in the baggage and one in the
    // storehouse.
    static const FaultyDisk::Content& Household() {
        static const auto files = [] {
            Session first;
            first.Play("wait-for Start");
            auto& game = first.Game();
            game.DungeonModel->SetOpeningRead();
            game.DungeonModel->AddAdventureResult({.DungeonMasterId = kTutorial, .CharacterMasterId = 1});
            const int32_t sword = game.Masters()->Items().front().Id;
            game.ItemModel->ResetItems({{1, sword, 1}}, {{2, sword, 2}, {3, sword, 3}}, {2});
            game.ItemModel->AddGold(5000);
            return first.Disk.Files;
        }();
        return files;
    }

    FaultyDisk Disk;
    const TemporaryFolder Folder;  // stays empty
    drive::Player Player{{.storage = std::make_shared<FaultyStorage>(Disk)}, Folder.Path};
};

}  // namespace pelmora
