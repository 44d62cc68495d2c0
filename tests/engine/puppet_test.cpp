#include "engine/puppet.h"

#include <gtest/gtest.h>

#include "engine/engine.h"
#include "engine/puppet_rig.h"

using namespace pelmora::engine;

namespace {

// A body with an arm that holds a weapon, seen from the front and from behind.
std::shared_ptr<PuppetRig> Swordsman() {
    auto rig = std::make_shared<PuppetRig>();
    rig->parts = {"body", "armR", "weapon", "cheek"};
    rig->parents = {-1, 0, 1, 0};
    rig->origin = {60, 79};
    const std::vector<PuppetRig::Part> parts{
        {{60, 112}}, {{46, 88}}, {{36, 106}}, {{60, 65}, 1, PuppetRig::Shown::Diagonal}};
    for (auto& view : rig->views) view.parts = parts;
    rig->views[0].parts[0].diagonal = {-7, 0, .88f};
    rig->views[0].parts[1].diagonal = {3, 0, 1};
    rig->views[2].parts[1].pivot = {74, 88};
    const auto track = [&](int part, std::vector<PuppetRig::Key> keys) {
        rig->keys.insert(rig->keys.end(), keys.begin(), keys.end());
        return PuppetRig::Track{part, int(rig->keys.size() - keys.size()), int(keys.size())};
    };
    PuppetRig::Motion idle{"idle", 60, true, {}}, swing{"swing", 20, false, {}};
    const auto body = track(0, {{0, {}}, {4, {7, 0, 0, 1.1f, .9f}}, {10, {-7}}});
    const auto arm = track(1, {{0, {}}, {4, {135, -14, -4}}, {7, {-35, 2, 2, 1, 1, .5f}}});
    const auto weapon = track(2, {{2, {-118}}, {7, {-114}}});
    swing.tracks = {{{body, arm, weapon}, {body, arm, weapon}, {body, track(1, {{0, {10}}}), weapon}}};
    rig->motions = {idle, swing};
    rig->Check();
    return rig;
}

struct Stage {
    Engine engine;
    std::shared_ptr<PuppetRig> rig = Swordsman();
    Puppet& puppet = engine.World().AddChild("Swordsman").AddComponent<Puppet>(rig);
    void Tick(int times) {
        while (times--) engine.Tick();
    }
};

}  // namespace

// Where the drawing's point (36, 50) goes, seen from the feet, as the artists' own tool draws it.
TEST(PuppetRig, PartsFollowTheirKeysAndWhatTheyHangOn) {
    const auto rig = Swordsman();
    struct Case {
        float frame;
        PuppetView view;
        bool diagonal;
        int part;
        Vec2 place;
        float opacity;
    };
    for (const Case& c :
         {Case{0, PuppetView::Front, false, 1, {-24, 74}, 1}, Case{0, PuppetView::Front, false, 2, {-73.4f, -8.3f}, 1},
          Case{3, PuppetView::Front, false, 0, {-20, 71.2f}, 1}, Case{3, PuppetView::Front, false, 1, {16, 29.8f}, 1},
          Case{3, PuppetView::Front, false, 2, {-35.7f, 107.5f}, 1},
          Case{5, PuppetView::Front, true, 0, {-24.1f, 70.3f}, 1},
          Case{5, PuppetView::Front, true, 1, {12.9f, 42.6f}, .87f},
          Case{5, PuppetView::Front, true, 2, {-57.9f, 97.3f}, .87f},
          Case{8.5f, PuppetView::Back, false, 1, {-22.6f, 77.3f}, 1},
          Case{8.5f, PuppetView::Back, false, 2, {-81.8f, 4.4f}, 1},
          Case{15, PuppetView::Front, false, 2, {-32.8f, -38.9f}, .5f},
          Case{0, PuppetView::Front, false, 3, {-24, 74}, 0}}) {
        const auto placed = rig->At(rig->motions[1], c.frame, c.view, c.diagonal)[std::size_t(c.part)];
        const Vec2 at = placed.place({36, 50});
        EXPECT_NEAR(at.x - 60, c.place.x, .06) << rig->parts[std::size_t(c.part)] << " at " << c.frame;
        EXPECT_NEAR(124 - at.y, c.place.y, .06) << rig->parts[std::size_t(c.part)] << " at " << c.frame;
        EXPECT_NEAR(placed.opacity, c.opacity, .006);
    }
}

TEST(Puppet, FramesFollowTheTick) {
    Stage s;
    s.puppet.Play("swing", 1);
    EXPECT_EQ(s.puppet.Frame(), 0);
    s.Tick(7);
    EXPECT_EQ(s.puppet.Frame(), 7);
    s.puppet.Face(Direction::E);  // turning does not begin anew
    s.puppet.Pause(true);
    s.Tick(5);
    EXPECT_EQ(s.puppet.Frame(), 7);
    EXPECT_TRUE(s.puppet.IsPlaying());
    s.puppet.Pause(false);
    s.puppet.Object().SetActive(false);
    s.Tick(5);
    s.puppet.Object().SetActive(true);
    s.Tick(12);
    EXPECT_EQ(s.puppet.Frame(), 19);
    EXPECT_TRUE(s.puppet.IsPlaying());
    s.Tick(1);
    EXPECT_FALSE(s.puppet.IsPlaying());
    EXPECT_EQ(s.puppet.Frame(), 20);  // the last pose stays

    s.puppet.Play("swing", 0, 1.5f);
    s.Tick(20);
    EXPECT_EQ(s.puppet.Frame(), 10);  // the second time round
    s.puppet.Play("swing", 1, 0, 12);
    s.Tick(100);
    EXPECT_EQ(s.puppet.Frame(), 12);
    EXPECT_TRUE(s.puppet.IsPlaying());
    s.puppet.Stop();
    EXPECT_FALSE(s.puppet.IsPlaying());
    EXPECT_EQ(s.puppet.Frame(), 12);

    EXPECT_FALSE(s.puppet.Has("yodel"));
    s.puppet.Play("yodel", 1);
    s.Tick(59);
    EXPECT_TRUE(s.puppet.IsPlaying());  // it idles instead
}

TEST(Puppet, EastIsWestMirrored) {
    Stage s;
    const Vec2 south = s.puppet.PartPosition("weapon");
    EXPECT_FLOAT_EQ(south.x, -24);
    EXPECT_FLOAT_EQ(south.y, -27);
    s.puppet.Face(Direction::W);
    const Vec2 west = s.puppet.PartPosition("weapon");
    s.puppet.Face(Direction::E);
    EXPECT_EQ(s.puppet.PartPosition("weapon"), (Vec2{-west.x, west.y}));
}
