// One run: it owns everything on the floor and advances it tick by tick. Acts, skills and views get it as `sys`.
// What is worked out from that are functions beside it, with `sys` last but for defaults, in a header for each topic:
// occupants, sight, room_changes, enemy_changes, drops, dungeon_event, help_and_dramas, run_records. Topics with a
// state or a flow of their own are classes beside it. Both see of it only what is public here.
#pragma once
#include <deque>
#include <functional>
#include <memory>

#include "dungeon/core/config.h"
#include "dungeon/core/damage_cause.h"
#include "dungeon/core/dungeon_achievement_recorder.h"
#include "dungeon/core/logger.h"
#include "dungeon/core/play_timer.h"
#include "dungeon/core/run/dungeon_page_model.h"
#include "dungeon/core/run/game_state.h"
#include "dungeon/core/run/run_talk.h"
#include "dungeon/fwd.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "savedata/replay_manager.h"
#include "storage/sounds.h"

namespace pelmora {

class DashAndStep;
class DungeonDialogs;
class DungeonMenus;
class FloorChanges;
class LayerManager;
class Playback;
class PlayerCommands;
class RunEnds;
class RunEntries;
struct ExpeditionResult;
struct GameSettingMasterDungeon;

class MainSystem final : public IAudioConsumer, public RunTalk {
public:
    MainSystem(const MasterRepository& masters, std::unique_ptr<pelmora::Dungeon> dungeon, engine::SceneObject& stage);
    ~MainSystem() override;
    MainSystem(const MainSystem&) = delete;

    // ── services
    pelmora::Config Config;
    pelmora::Global Global;
    DungeonItemFactory ItemFactory;
    pelmora::ReplayManager ReplayManager;
    DungeonAchievementRecorder AchievementRecorder;
    pelmora::Logger Logger;
    pelmora::HelpQueue HelpQueue;
    pelmora::PlayTimer PlayTimer;
    pelmora::Dungeon& Dungeon() const { return *_dungeon; }
    pelmora::Player& Player() const { return *_player; }
    pelmora::Floor& Floor() const { return *_floor; }
    bool HasFloor() const { return _floor != nullptr && _player != nullptr; }  // not yet, while a run begins
    pelmora::MapView& MapView() const { return *_mapView; }
    pelmora::MasterGetter& MasterGetter() const { return *_masterGetter; }
    const GameSettingMasterDungeon& DungeonSettingMaster() const;
    RandomBase& Random() const;
    VisualRandom TemporaryRandom{1};  // for looks: no rule may draw from it
    pelmora::KeyPad& KeyPad() { return *_keyPad; }
    const EnemyList& GetEnemies() const { return _enemies; }
    bool IsReplaying() const { return ReplayManager.IsReplaying(); }
    TimeSpan ElapsedTime() const { return PlayTimer.ElapsedTime(); }
    bool IsFire(int32_t percent) const;
    bool IsFirePermyriad(int32_t permyriad) const;
    void Play(SoundEffects sound);
    pelmora::AudioPlayer* AudioPlayer() const override { return Audio; }
    pelmora::AudioPlayer* Audio = nullptr;  // none: silence
    void PlaySeDamage(const CharacterBase& target, bool isCritical);

    // Routines that nobody waits for. A flow runs until it ends or the run does, and the run fails with it, since
    // nobody else would lead it on; a picture lasts only as long as the floor.
    void StartCoroutine(Routine flow);
    void PlayAside(Routine picture);

    // ── topics of their own; what is used most of them has a name here, too
    const std::unique_ptr<RunEntries> Entries;
    const std::unique_ptr<FloorChanges> Floors;
    const std::unique_ptr<PlayerCommands> Commands;
    const std::unique_ptr<pelmora::DashAndStep> DashAndStep;
    const std::unique_ptr<DungeonMenus> Menus;
    const std::unique_ptr<pelmora::Playback> Playback;
    const std::unique_ptr<RunEnds> Ends;
    std::shared_ptr<DungeonDialogs> Dialogs;  // the page's; a run of its own closes each at once

    // ── how a run begins. Each task ends with the run, and cancelled with its token.
    Task<> StartDungeonAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token = {});
    Task<> ContinueDungeonAsync(std::shared_ptr<DungeonPageModel> model, const PackedInterruptionData& record,
                                CancellationToken token = {});
    Task<> ReplayDungeonAsync(std::shared_ptr<DungeonPageModel> model, pelmora::ReplayManager replay,
                              CancellationToken token = {});
    Task<> StartExpeditionAsync(std::shared_ptr<DungeonPageModel> model, ExpeditionResult result,
                                CancellationToken token = {});
    Task<> StartOpeningAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token = {});
    std::shared_ptr<DungeonPageModel> Model = std::make_shared<DungeonPageModel>();
    CancellationToken NavigationToken;
    Scope Subscriptions;  // of the run
    // The page's part of the canvas; null when nobody looks. Its views follow the two properties.
    engine::Handle<engine::SceneObject> Screen;
    Property<bool> IsUiVisible{true};
    Property<bool> IsMinimapDisplayed;  // large, while its button is held
    void HideUi() { IsUiVisible = false; }
    void ShowUi() { IsUiVisible = true; }

    // ── states: main_system.cpp
    GameState State() const { return _gameState; }
    void ChangeGameState(GameState next);  // with what entering it does, which may lead on to others
    void Tick();                           // once per tick of the program
    void StopTurn(GameState next);         // drops its acts, and does nothing on entering the next state
    void AddAct(std::unique_ptr<Act> act, ActPriority priority = ActPriority::Normal);
    void AddEnemyActs(Loc playerLoc);  // planned for a player who stands there
    // Asked at every turn's end, with the floor's turn, until it says that it is done; later jobs wait for it.
    void ReserveJob(std::function<bool(int32_t floorTurn)> job) { _jobQueue.push_back(std::move(job)); }

    // ── keys and commands: main_system_input.cpp, player_commands.cpp
    // The one door: keys, pads, menus and replays all come through here. Ignored unless the run waits for a command.
    void Execute(const PlayerActRecord& command);
    void TurnTo(Dir dir);  // costs no turn

    // ── turns: main_system_turn.cpp
    bool IsElapseTurn() const;  // false for the second half of a double-speed turn
    void OnPlayerActFinished();

    // ── the floor, and everybody who is on it: main_system_floor.cpp
    void SetDungeon(std::unique_ptr<pelmora::Dungeon> dungeon);
    void SetPlayer(std::unique_ptr<pelmora::Player> player);
    void SetFloor(std::unique_ptr<pelmora::Floor> floor);  // with its views
    void CleanupFloor();                                   // with everybody who has been on it
    Enemy& AddEnemy(std::unique_ptr<Enemy> enemy);
    void RemoveEnemy(Enemy& enemy, DeathCauseType cause);  // hidden at once, usable until the floor is left
    std::vector<FieldItemRef> FieldItems;
    std::vector<FieldTrapRef> FieldTraps;
    std::vector<FieldTipsRef> FieldTips;
    int32_t EnemyCrystalDropCountdownCounter = 0;  // deaths on this floor
    bool IsTamedEnemy(const Enemy& enemy) const;
    Routine OnCaptureEnemyIfExists(bool isOwnerDied = false);  // whoever comes along as a friend

    // ── bosses: main_system_bosses.cpp
    void OnBossDied(const EnemyMaster& boss);
    void RestoreTurnStartEvent();  // for a run that was closed before the witch had come and gone

    // ── floors, and the run's ends
    void MoveNextFloor(int32_t floorNumber, FloorChange how = {});
    Task<> RunTask() const;  // ends with the run
    void GiveUpDungeon();
    void QuitDungeon(bool isSaveInterruptionData);
    const std::optional<DungeonResultData>& Result() const;  // none when the run was suspended or was a replay

private:
    friend struct DungeonDebugHooks;

    static void DeselectButton();
    void CheckInput();
    void UpdateAct();
    void SysTurnStart();
    void SysTurnEnding();
    void SysTurnEnded();
    Routine TurnStartEventIterator();
    Routine RunEventDevilDied();
    Routine RunEventBossDied();

    std::unique_ptr<pelmora::Dungeon> _dungeon;
    std::unique_ptr<pelmora::MasterGetter> _masterGetter;
    std::unique_ptr<AliasMaker> _aliasMaker;
    std::unique_ptr<pelmora::KeyPad> _keyPad;
    std::unique_ptr<UIView> _uiView;
    std::unique_ptr<LayerManager> _layers;
    std::unique_ptr<pelmora::Floor> _floor;
    std::unique_ptr<pelmora::MapView> _mapView;
    std::unique_ptr<pelmora::Player> _player;
    std::vector<std::unique_ptr<Enemy>> _everybody;  // owns every enemy that has been on this floor
    EnemyList _enemies;                              // who has not been removed; planning sorts them
    EnemyList _removedOnTurn, _capturedEnemiesOnTurn;
    std::unique_ptr<ActUpdater> _actUpdater;
    std::unique_ptr<Strategy> _strategy;
    std::deque<TurnEndedEvent> _turnEndedEventQueue;
    std::deque<std::function<bool(int32_t floorTurn)>> _jobQueue;
    GameState _gameState = GameState::None;
    TurnStartEvent _turnStartEvent = TurnStartEvent::None;
    RoutineRunner _flows;
    std::unique_ptr<RoutineRunner> _pictures = std::make_unique<RoutineRunner>();
};

}  // namespace pelmora
