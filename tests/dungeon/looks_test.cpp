// What a run shows, without anybody who looks.
#include <gtest/gtest.h>

#include "dungeon/actors/acts/act_enemy_arrow.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/view/blows.h"
#include "dungeon/view/character_status_view.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/key_pad.h"
#include "dungeon/view/motion.h"
#include "dungeon/view/ui_view.h"
#include "fixture.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

const std::vector<std::string> kHall = {"#######", "#.....#", "#.@s..#", "#.....#", "#######"};

int TicksUntil(TestRun& run, const std::function<bool()>& test) {
    for (int ticks = 0; ticks < 1000; ticks++, run.Tick())
        if (test()) return ticks;
    return -1;
}
int Length(TestRun& run, Routine routine) {
    return TicksUntil(run, [&] { return routine.Step(); });
}

TEST(Tweens, FollowTheirCurves) {
    const struct {
        EaseType type;
        float t, value;
    } kCases[] = {{EaseType::InQuad, 0.5f, 2.5f},
                  {EaseType::OutQuad, 0.5f, 7.5f},
                  {EaseType::InOutQuad, 0.75f, 8.75f},
                  {EaseType::InCubic, 0.5f, 1.25f},
                  {EaseType::OutQuint, 0.5f, 9.6875f},
                  {EaseType::InSine, 0.5f, 2.92893f},
                  {EaseType::OutExpo, 0.1f, 5},
                  {EaseType::InCirc, 0.6f, 2},
                  {EaseType::OutElastic, 0.15f, 13.5355f},
                  {EaseType::InOutElastic, 0.5f, 5},
                  {EaseType::OutBack, 0.5f, 10.876975f},
                  {EaseType::OutBounce, 1 / 2.75f, 10},
                  {EaseType::InBounce, 0.5f, 2.34375f},
                  {EaseType::InOutSine, 2, 10},
                  {EaseType::InBack, -1, 0}};
    for (const auto& [type, t, value] : kCases)
        EXPECT_NEAR(UTween::Ease(type, 0, 10, t), value, 1e-4f) << int(type) << " at " << t;
}

TEST(Motions, ABlowIsShownWhenItLands) {
    TestRun run(kHall);
    auto& player = run.Sys.Player();
    player.Dir = Dir::SE;
    const Vec3 cell = player.Loc().ToPosition(), front = player.Front().ToPosition();
    int frame = -1;
    const auto note = [](Player& striker, int& noted) -> Routine {
        noted = striker.View().Frame();
        co_return;
    };
    Length(run, Parallel(CharacterUtils::SwingingDownFist(player, note(player, frame)),
                         CharacterUtils::MoveDuringDirectAttack(player)));
    EXPECT_EQ(frame, 7);
    EXPECT_EQ(player.Position(), cell);
    EXPECT_TRUE(player.View().IsWalking());
    EXPECT_NEAR(CharacterUtils::CalcPlayerAttackDstPosition(player).x, cell.x + (front.x - cell.x) * 0.4f, 0.01f);
    EXPECT_FLOAT_EQ(CharacterUtils::GetAttackPositionZ(player), cell.z - Depth::ThresholdZ);
    player.Dir = Dir::N;  // in front of the row that the arm reaches into
    EXPECT_FLOAT_EQ(CharacterUtils::GetAttackPositionZ(player), player.Front().ToPosition().z - Depth::ThresholdZ);
}

TEST(Motions, WhoeverStrikesUnseenStaysOnItsCell) {
    TestRun run(kHall);
    auto& slime = run.First();
    slime.SetVisible(false);
    Length(run, PretendAttack(slime, run.Sys.Player(), run.Sys));
    EXPECT_EQ(slime.Position(), slime.Loc().ToPosition());
}

TEST(Motions, AFrameThatTheGameWaitsForComesOnItsTick) {
    TestRun run(kHall);
    auto& player = run.Sys.Player();
    for (const Motion motion : {Motion::Attack, Motion::Skill, Motion::Shoot}) {
        player.Play(motion);
        EXPECT_EQ(Length(run, player.WaitAnimation(10)), 10);
    }
    for (const auto& [effect, frame] : {std::pair(Effect::Heal, 52), {Effect::GravityBall, 50}, {Effect::Curse, 60}}) {
        EffectSpriteObject object(effect, {}, run.Sys);
        object.Play("play");
        EXPECT_EQ(Length(run, object.WaitAnimation(frame)), frame);
    }
}

TEST(Motions, WhoEatsLooksAtUsAndThenAheadAgain) {
    TestRun run(kHall);
    auto& player = run.Sys.Player();
    player.Dir = Dir::E;
    auto meal = player.ActionEat();
    meal.Step();
    EXPECT_EQ(player.View().Root()->Facing(), engine::Direction::S);
    Length(run, std::move(meal));
    EXPECT_EQ(player.View().Root()->Facing(), engine::Direction::E);
}

TEST(Motions, WhoWasAimedAtShowsThatHeHasTurned) {
    TestRun run({"#######", "#@.s.g#", "#######"});
    auto& player = run.Sys.Player();
    ActEnemyShootArrowAttack shot(*FindEnemy({1, 5}, run.Sys), player, player.Loc(), {.Damage = 1});
    Length(run, shot.Run(run.Sys));
    EXPECT_LT(run.First().Hp(), run.First().MaxHp()) << "somebody has stepped between";
    EXPECT_EQ(player.View().Root()->Facing(), engine::Direction::E);
}

TEST(Motions, AWalkIsEvenFromCellToCell) {
    TestRun run({"#######", "#@....#", "#######"});
    auto& player = run.Sys.Player();
    float last = player.Position().x;
    for (int cell = 0; cell < 3; cell++) {
        run.Sys.Execute({PlayerActType::Move, Dir::E});
        while (run.Sys.State() == GameState::Act) {
            run.Tick();
            EXPECT_FLOAT_EQ(player.Position().x - last, Config::ActualMapChipSize / 12);
            last = player.Position().x;
        }
    }
}

TEST(Motions, SleepersSleepOnAndTheBeatenStayDown) {
    TestRun run(kHall);
    auto& slime = run.First();
    slime.ForceApplyStatus(StatusType::DeepSleep, 10);
    slime.Dir = Dir::E;
    Length(run, slime.ActionDamage());
    EXPECT_EQ(slime.View().State(), Motion::Sleep);
    EXPECT_EQ(slime.Dir, Dir::E);
    Length(run, slime.ActionDamage(true, Dir::W));
    EXPECT_TRUE(slime.View().IsWalking());
    slime.DamageHp(99, {}, {}, run.Sys.Random());
    Length(run, slime.ActionDamage(true, Dir::W));
    EXPECT_EQ(slime.View().State(), Motion::Damage);
}

TEST(Motions, OneThatHasBegunIsNotCutShortByTheEndOfABlow) {
    TestRun run(kHall);
    auto& slime = run.First();
    auto restoring = CharacterUtils::RestoreWalk(slime);
    slime.Play(Motion::Attack);
    restoring.Step();
    slime.PlayDamage();
    Length(run, std::move(restoring));
    EXPECT_EQ(slime.View().State(), Motion::Damage);
}

TEST(Motions, FitWhoeverSomebodyHasBecome) {
    TestMasters masters;
    masters.Enemies['s'].StrategyValue1 = 'g';
    TestRun run(kHall, masters);
    const SkillBase transformation(SkillType::RaccoonTransformation, {}, {});
    Length(run, transformation.Apply(run.First(), run.Sys.Player(), run.Sys));  // there is nobody to become
    EXPECT_TRUE(run.First().View().IsWalking());
    run.First().ForceApplyStatus(StatusType::DeepSleep, 99);
    Length(run, AttributeChangerTransformation(run.First(), false, run.Sys));
    EXPECT_EQ(run.First().Id(), 'g');
    EXPECT_EQ(run.First().View().State(), Motion::Sleep);
}

TEST(Motions, NobodyWaitsForTheHiddenNorForEver) {
    TestRun run(kHall);
    auto& slime = run.First();
    slime.PlaySleep();
    EXPECT_EQ(Length(run, slime.WaitAnimation()), 5 * kTicksPerSecond);
    slime.SetVisible(false);
    EXPECT_EQ(Length(run, slime.WaitAnimation()), 0);
}

// Everything that is made for a moment goes with it, also when the floor is left too early.
TEST(Effects, LeaveNothingBehind) {
    TestRun run(kHall);
    auto& slime = run.First();
    const auto& view = *run.Sys.Global.KinetraView;
    const auto before = view.Children().size();
    const std::vector<std::function<Routine()>> kAll = {
        [&] { return EffectAnim::PopupDamageValue(slime, 105, false); },
        [&] { return EffectAnim::PopupMiss(slime); },
        [&] { return EffectSprite::Play(Effect::Heal, slime); },
        [&] { return EffectSprite::Blast(slime.Loc(), run.Sys); },
        [&] { return CAction::Fly(kArrowFlight, {}, {300, 0}, Dir::E, 0, run.Sys); },
    };
    for (const auto& make : kAll) {
        {
            auto cut = make();
            cut.Step();
            EXPECT_GT(view.Children().size(), before);
        }
        run.Tick();
        EXPECT_EQ(view.Children().size(), before);
        EXPECT_GT(Length(run, make()), 0);
        run.Tick();
        EXPECT_EQ(view.Children().size(), before);
    }
}

TEST(Effects, ExplosionsStopAtWalls) {
    TestRun run(kHall);
    const auto explosions = [&](Loc center) {
        const auto before = run.Sys.Global.KinetraView->Children().size();
        auto blast = EffectSprite::Blast(center, run.Sys);
        blast.Step();
        return run.Sys.Global.KinetraView->Children().size() - before;
    };
    EXPECT_EQ(explosions({2, 3}), 9u);
    EXPECT_EQ(explosions({1, 1}), 4u);
}

TEST(StatusMarks, TakeTurnsFromTheNewest) {
    TestRun run({"###", "#@#", "###"});
    auto& stage = run.Engine.World().AddChild("somebody");
    CharacterStatusView marks(stage);
    const auto seen = [&] {
        std::string names;
        for (const auto& mark : stage.Children())
            if (mark->ActiveSelf()) names += mark->Name().substr(mark->Name().rfind('_') + 1) + " ";
        return names;
    };
    marks.Add(StatusType::Confusion);
    marks.Add(StatusType::OffenseUp);  // has none
    EXPECT_TRUE(marks.Contains(StatusType::OffenseUp));
    EXPECT_EQ(seen(), "confusion ");
    marks.Add(StatusType::Seal);
    EXPECT_EQ(seen(), "seal ");
    EXPECT_NEAR(TicksUntil(run, [&] { return seen() == "confusion "; }), kTicksPerSecond, 1);
    marks.Remove(StatusType::Confusion);
    run.Tick();
    EXPECT_EQ(seen(), "seal ");
    marks.Deactivate();
    EXPECT_EQ(seen(), "");
}

TEST(Log, ShowsTwoLinesAndScrollsTheRest) {
    DungeonMessageView log;
    const auto wait = [&](float seconds) {
        for (int i = 0; i < TicksOf(seconds); i++) log.Update();
    };
    using Lines = std::vector<std::string>;
    for (const char* text : {"one", "two", "three"}) log.Enqueue({text});
    wait(0.01f);
    EXPECT_EQ(log.Lines.Value(), Lines{"one"});
    wait(0.1f);
    EXPECT_EQ(log.Lines.Value(), (Lines{"one", "two"}));
    EXPECT_TRUE(log.HasNextMessage());
    wait(0.1f);
    EXPECT_EQ(log.Lines.Value(), (Lines{"one", "two", "three"}));
    EXPECT_FALSE(log.HasNextMessage());
    wait(0.2f);
    EXPECT_NEAR(log.ScrollValue, 0.4f, 0.05f);
    wait(0.15f);
    EXPECT_EQ(log.Lines.Value(), (Lines{"two", "three"}));
    EXPECT_EQ(log.ScrollValue, 1);
    wait(3.6f);
    EXPECT_EQ(log.State(), DungeonMessageView::ScrollState::Hidden);
}

TEST(Log, KeepsUpWithWhoeverStrikesAsSoonAsPossible) {
    DungeonMessageView log;
    int latest = -1;
    for (int tick = 0; tick < 600; tick++) {
        if (tick % 20 == 0) log.Enqueue({std::to_string(tick)});  // a blow and its answer take 40 ticks
        log.Update();
        if (log.State() != DungeonMessageView::ScrollState::ScrollFinished) continue;
        if (const int shown = std::stoi(log.Lines.Value().back()); shown != latest) {
            latest = shown;
            EXPECT_LE(tick - latest, 40);
        }
    }
}

TEST(Log, BreaksWideLinesAndKeepsTheLatest) {
    TestRun run(kHall);
    auto& log = run.Sys.Msg();
    const std::string name = "<color=#BB55FF>" + std::string(5, 'W') + " " + std::string(20, 'W') + "</color>";
    log.Message("Mmm " + name + "!\nend");
    log.View.Update();
    EXPECT_EQ(log.View.Lines.Value(),
              (std::vector<std::string>{"Mmm <color=#BB55FF>WWWWW </color>",
                                        "<color=#BB55FF>WWWWWWWWWWWWWWWWWWWW</color>!", "end"}));
    log.View.Clear();
    log.Message(std::string(24, 'W'));
    log.View.Update();
    EXPECT_EQ(log.View.Lines.Value(), std::vector<std::string>{"<size=26>" + std::string(24, 'W') + "</size>"});
    MessageManager small(3);
    for (const char* text : {"A", "B", "C", "D"}) small.Message(text);
    EXPECT_EQ(small.Messages(), (std::deque<std::string>{"B", "C", "D"}));
}

TEST(Alerts, HungerIsAnnouncedAndLowNumbersBlinkTogether) {
    TestMasters masters;
    masters.Setting.PlayerHpAlertThreshold = 30;
    masters.Setting.PlayerSatietyAlertThreshold = 20;
    TestRun run(kHall, masters);
    auto& player = run.Sys.Player();
    UIView alerts;
    alerts.Init(run.Sys);
    const auto before = run.Log().size();
    player.DecreaseSatiety(79);
    EXPECT_FALSE(alerts.IsSatietyAlert);
    player.UpdateHp(7);
    EXPECT_FALSE(alerts.IsHpAlert);
    EXPECT_EQ(run.Log().size(), before);
    player.DecreaseSatiety(1);
    player.UpdateHp(6);
    EXPECT_TRUE(alerts.IsSatietyAlert && alerts.IsHpAlert && alerts.IsHpRed && !alerts.IsSatietyRed);
    EXPECT_EQ(run.Log().back(), "NoticeHungry");
    const auto blink = [&] {
        for (int i = 0; i < TicksOf(1.4f); i++) alerts.Update();
    };
    blink();
    EXPECT_TRUE(!alerts.IsHpRed && !alerts.IsSatietyRed);
    blink();
    EXPECT_TRUE(alerts.IsHpRed && alerts.IsSatietyRed);
    player.IncreaseSatiety(1);
    player.UpdateHp(20);
    EXPECT_TRUE(!alerts.IsHpRed && !alerts.IsSatietyRed);
    player.DecreaseSatiety(99);
    EXPECT_EQ(run.Log().back(), "WarningHungry");
}

TEST(Keys, TurningSwitchesNoDash) {
    KeyPad keys;
    KeyPad::Touches now;
    keys.Now = [&] { return now; };
    std::vector<bool> told;
    const auto dash = keys.Dash.Subscribe([&](bool isOn) { told.push_back(isOn); });

    now.IsTurn = true;
    EXPECT_TRUE(keys.IsTurnPressed());
    EXPECT_FALSE(keys.TurnDirection());
    now.Pointed = Dir::W;
    EXPECT_EQ(keys.TurnDirection(), Dir::W);
    keys.OnTurnClicked();  // the finger goes up
    now = {};
    EXPECT_FALSE(keys.IsTurnPressed());
    EXPECT_FALSE(keys.IsDashMode);
    keys.OnTurnClicked();
    EXPECT_TRUE(keys.IsDashMode);
    keys.SetupDashModeDisabled(true);
    keys.OnTurnClicked();
    EXPECT_EQ(told, (std::vector{true, false}));

    now.Held = Dir::N;
    now.Stick = now.Steady = Dir::E;
    Dir dir{};
    EXPECT_TRUE(keys.IsMove(dir) && !keys.WasMoveHeld());
    EXPECT_EQ(dir, Dir::E);
    EXPECT_TRUE(keys.IsMove(dir) && keys.WasMoveHeld());
}

}  // namespace
}  // namespace pelmora
