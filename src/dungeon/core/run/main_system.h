// One run: it owns everything on the floor, advances it tick by tick and answers the queries of acts, skills and views.
// Its operations lie in main_system_<topic>.cpp, under the headings below. Topics with a state or a flow of their own
// are classes beside it, which see of it only what is public here.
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
class RunCamera;
class RunEnds;
class RunEntries;
struct ExpeditionResult;
struct ExpeditionReward;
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
    bool IsPlayerInEnemyHouse() const;
    bool IsSuppressPopupEnemy();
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

    // ── topics of their own; what the rest uses of them has a name here, too
    const std::unique_ptr<RunCamera> Camera;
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

    // ── the player's commands: main_system_input.cpp
    // The one door: keys, pads, menus and replays all come through here. Ignored unless the run waits for a command.
    void Execute(const PlayerActRecord& command);
    void TurnTo(Dir dir);  // costs no turn

    // ── items that are found, known and dropped: main_system_items.cpp
    void AcquiredItem(const DungeonItem& item);        // an item that is used underfoot counts as acquired, too
    bool AddPlayerItem(ItemRef item);                  // noting the acquisition; false when it does not fit
    bool DropItemToFloor(FieldItemRef item, Loc loc);  // on the nearest free cell; false: it is lost
    bool DropItemToFloor(ItemRef item, Loc loc);
    bool DropItemToFloor(int32_t itemMasterId, int32_t value, Loc loc);

    // ── turns: main_system_turn.cpp
    bool IsElapseTurn() const;  // false for the second half of a double-speed turn
    void OnPlayerActFinished();

    // ── who and what is where: main_system_occupants.cpp
    void SetDungeon(std::unique_ptr<pelmora::Dungeon> dungeon);
    void SetPlayer(std::unique_ptr<pelmora::Player> player);
    void SetFloor(std::unique_ptr<pelmora::Floor> floor);  // with its views
    void CleanupFloor();                                   // with everybody who has been on it
    Enemy& AddEnemy(std::unique_ptr<Enemy> enemy);
    Enemy* FindEnemy(Loc loc) const;
    LocatableObjectFinder<Enemy> CreateEnemyFinder() const;  // for many cells at once
    int32_t CountEnemies(const std::function<bool(const Enemy&)>& test) const;
    std::vector<FieldItemRef> FieldItems;
    std::vector<FieldTrapRef> FieldTraps;
    std::vector<FieldTipsRef> FieldTips;
    bool RemoveFieldItem(const FieldItemRef& item);  // whether it was there
    void RemoveFieldTrap(const FieldTrapRef& trap);
    FieldItemRef FindFieldItem(Loc loc) const;
    FieldItemRef FindFieldItemById(int32_t itemId) const;
    FieldTrapRef FindFieldTrap(Loc loc) const;
    FieldTipsRef FindFieldTips(Loc loc) const;
    FindFrontResult FindFrontEnemy(Loc src, Dir front, int32_t range) const;
    FindFrontResult FindFrontCharacter(Loc src, Dir front, int32_t range) const;  // the player, too
    Loc FindFrontWall(Loc src, Dir front) const;
    EnemyList CollectFrontEnemyThroughToWall(Loc src, Dir front) const;
    EnemyList CollectFrontEnemyThroughToEdge(Loc src, Dir front) const;
    EnemyList CollectNeighborEnemies(Loc loc) const;
    EnemyList CollectEnemyInRoom(const Room& room, bool isIncludingOuterEntrance = false) const;
    bool CanPlaceCharacter(Loc loc, bool disallowWater) const;
    bool CanPlaceItem(Loc loc) const;
    std::optional<Loc> ChooseFreeNeighbor(Loc loc) const;  // for somebody who cannot swim

    // ── enemies that come, change and react: main_system_enemies.cpp
    const GuardianEvent* FindLastGuardianEvent() const;  // of this floor: its guardian is the next one to come
    Enemy* PlaceEnemy(int32_t enemyMasterId, Loc loc, Dir dir, bool isActImmediately);
    int32_t GetPlaceableEnemyRemainCount() const;
    std::vector<int32_t> PickUpSummonEnemyIds(int32_t count, bool isFromEverywhere = false);  // else of this floor
    std::optional<int32_t> PickUpEnemyTransformationId(const std::function<bool(const EnemyMaster&)>& exclude,
                                                       bool onlyFloorPopup);
    Routine DivideEnemy(Enemy& enemy, int32_t cloneMasterId, Loc loc, bool isActImmediately);
    void PassiveEnemyActionIf();

    // ── what the fallen leave, and who comes along: main_system_drops.cpp
    void RemoveEnemy(Enemy& enemy, DeathCauseType cause);  // hidden at once, usable until the floor is left
    bool DropItemFromProbability(const EnemyMaster& enemy, Loc loc, int32_t bonus, bool isPromised);
    bool DropCrystalFromProbability(const EnemyMaster& enemy, Loc loc, bool isPromised);
    bool StepEnemyCrystalDropCountdown();
    int32_t EnemyCrystalDropCountdownCounter = 0;  // deaths on this floor: some of them leave a crystal for sure
    ItemRef ChooseDropItemOrNull(const EnemyMaster& enemy);
    Routine OnCaptureEnemyIfExists(bool isOwnerDied = false);
    bool IsTamedEnemy(const Enemy& enemy) const;

    // ── bosses, and whoever becomes somebody else: main_system_bosses.cpp
    void OnBossDied(const EnemyMaster& boss);
    void RestoreTurnStartEvent();  // for a run that was closed before the witch had come and gone
    Routine AttributeChangerTransformation(Enemy& enemy, bool isActImmediately);

    // ── what the player sees: main_system_visibility.cpp
    void UpdateEnemyVisible(const Room* room, Loc playerLoc);
    void UpdateEnemyVisible();
    bool IsVisibleFromPlayer(Loc target, Loc playerLoc) const;
    bool InScreen(const CharacterBase& target) const;
    bool CanSkipEnemyMoveAnimation(Loc from, Loc to, Loc playerLoc) const;
    void UpdateFieldItemVisible();
    void UpdateFieldTrapVisible();
    void LookAround();  // from where the player stands, after arriving there
    void UpdateMinimap();
    void ForgetMinimap();
    void RevealFloorEnemyAll();
    void RevealFloorItemAll();
    void UpdateSpotlight(Loc loc);
    void UpdatePassageSpotlightPosition(Vec3 position);
    void OnPlayerStatusAdded(StatusType type);
    void OnPlayerStatusRemoved(StatusType type);
    Routine PostPlayerStatusAdded(StatusType type);
    void TurnAroundTargetIfNeeded(CharacterBase& target, const CharacterBase& actor);

    // ── rooms and warps: main_system_rooms.cpp
    void OnPlayerMoving(Loc from, Loc to);  // before a step, with the hook of the rooms that it joins
    bool OnPlayerMoved(Loc from, Loc to);   // after it; whether a room was entered or left
    void OnRoomEntering(Room& room, Loc playerNextLoc);
    void OnRoomEntered(Room& room);
    void OnPassageMoving(Loc playerNextLoc);
    Routine Warp(CharacterBase& target);
    Routine WarpStairsRoom();
    bool IsPlayerStandingOnWater() const;

    // ── help and scripted moments: main_system_events.cpp
    bool NeedsPlayHelp(int32_t helpMasterId) const;
    Routine PlayHelpIf(int32_t helpMasterId, std::optional<int32_t> characterMasterId = {});
    void ReserveHelpIf(GameState next, int32_t helpMasterId);
    bool TransferDramaQueue(GameState target) { return _helpQueue.Transfer(target); }
    bool ExistsPlayHelp() const { return _helpQueue.ExistsPlayHelp(); }
    Routine ShowAlarmIterator();
    Routine PlayOpeningDrama(int32_t dramaId);
    Routine PlayEndingDrama(int32_t dramaId);
    Task<> EndingAsync(const std::function<Routine(CancellationToken)>& sequence, CancellationToken token);
    Task<> PlayCredit(CancellationToken token);  // ends when the credits have rolled and closed themselves
    Routine PlayBossDrama(std::optional<int32_t> dramaId);
    Routine ShowTips(FieldTipsRef tips);  // once
    Routine ShowExpeditionResultDialogIterator(std::vector<ExpeditionReward> rewards);

    // ── floors, and the run's ends
    void MoveNextFloor(int32_t floorNumber, FloorChange how = {});
    Task<> RunTask() const;  // ends with the run
    void GiveUpDungeon();
    void QuitDungeon(bool isSaveInterruptionData);
    const std::optional<DungeonResultData>& Result() const;  // none when the run was suspended or was a replay

    // ── how it is stored: main_system_records.cpp
    DungeonInterruptionData ToInterruptionData() const;
    void SaveInterruptionData(const DungeonInterruptionData& data);
    void SaveSnapshot(std::optional<int32_t> replayTurnsOnFloorMoved = {});  // where a replay can begin

private:
    friend struct DungeonDebugHooks;

    static void DeselectButton();
    void CheckInput();
    void UpdateAct();
    void SysTurnStart();
    void SysTurnEnding();
    void SysTurnEnded();
    bool PopupEnemyIfNeeded();
    bool PutCountdownEventIf();
    Routine PlayHelps();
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
    EnemyList _enemies;                              // the living; planning sorts them
    EnemyList _removedOnTurn, _capturedEnemiesOnTurn;
    std::unique_ptr<ActUpdater> _actUpdater;
    std::unique_ptr<Strategy> _strategy;
    std::deque<TurnEndedEvent> _turnEndedEventQueue;
    std::deque<std::function<bool(int32_t floorTurn)>> _jobQueue;
    HelpQueue _helpQueue;
    GameState _gameState = GameState::None;
    TurnStartEvent _turnStartEvent = TurnStartEvent::None;
    RoutineRunner _flows;
    std::unique_ptr<RoutineRunner> _pictures = std::make_unique<RoutineRunner>();
};

}  // namespace pelmora
