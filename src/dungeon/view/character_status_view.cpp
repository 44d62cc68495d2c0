#include "dungeon/view/character_status_view.h"

#include "base/format.h"
#include "masterdata/status_type.h"
#include "tasks/interval_updater.h"

namespace pelmora {

namespace {

constexpr std::pair<StatusType, std::string_view> kIcons[] = {
    {StatusType::LightSleep, "sleep"},
    {StatusType::DeepSleep, "sleep"},
    {StatusType::Sleep, "sleep"},
    {StatusType::Blindness, "blindness"},
    {StatusType::Eyewash, "eyewash"},
    {StatusType::Confusion, "confusion"},
    {StatusType::DoubleSpeed, "fast"},
    {StatusType::HalfSpeed, "slow"},
    {StatusType::Seal, "seal"},
    {StatusType::Invincible, "invincible"},
    {StatusType::PersistentPoison, "poison"},
    {StatusType::PromiseCrystalDrop, "crystal"},
    {StatusType::Shadowbind, "shadowbind"},
    {StatusType::DirectAttackReflection, "reflection"},
    {StatusType::Awakening, "awakening"},
    {StatusType::TimeBomb, "destruct"},
    {StatusType::Adversity, "adversity"},
    {StatusType::EnemyCaptureSuccessRateUp, "capture_rate_up"},
    {StatusType::EnemyCaptureSuccessPromise, "capture_rate_up"},
};

std::unique_ptr<KinetraObject> CreateIcon(StatusType type, engine::SceneObject* parent) {
    const auto* icon = std::ranges::find(kIcons, type, &std::pair<StatusType, std::string_view>::first);
    if (icon == std::end(kIcons) || !parent) return nullptr;
    const auto path = Format("Kinetra/effect_status/Prefab/effect_status_{0}", icon->second);
    constexpr float kMark = 59;  // the middle of the mark above its place
    const auto* figure = parent->GetComponent<engine::Puppet>();
    const engine::Rect area = figure ? figure->Area() : engine::Rect{};
    const float barOfABoss = area.h > 2 * Config::ActualMapChipSize ? 30 : 0;  // the large ones have one on their head
    auto object = std::make_unique<KinetraObject>(path, *parent, Vec3(0, area.Top() + barOfABoss + 18 - kMark));
    object->Play("play", 0);
    return object;
}

}  // namespace

void CharacterStatusView::Add(StatusType type) {
    _statusList.push_back({type, CreateIcon(type, _parent.Get())});
    Activate();
}
void CharacterStatusView::Remove(StatusType type) {
    const auto found = std::ranges::find(_statusList, type, &StatusDatum::Type);
    if (found != _statusList.end()) _statusList.erase(found);
    Activate();
}
bool CharacterStatusView::Contains(StatusType type) const {
    return std::ranges::count(_statusList, type, &StatusDatum::Type) > 0;
}
void CharacterStatusView::Clear() {
    _statusList.clear();
    _iconSwitchingAnimation.Dispose();
}

void CharacterStatusView::Activate() {
    std::vector<KinetraObject*> icons;
    for (const auto& status : _statusList)
        if (status.Icon) icons.push_back(status.Icon.get());
    _iconSwitchingAnimation.Dispose();
    if (icons.size() == 1) icons[0]->SetVisible(true);
    if (icons.size() < 2) return;
    _iconSwitchingAnimation = IntervalUpdater::Start(
        [icons, shown = icons.size() - 1]() mutable {
            for (std::size_t i = 0; i < icons.size(); i++) icons[i]->SetVisible(i == shown);
            icons[shown]->Play("play", 0);
            shown = (shown + 1) % icons.size();
        },
        TimeSpan::FromSeconds(1));
}
void CharacterStatusView::Deactivate() {
    _iconSwitchingAnimation.Dispose();
    for (const auto& status : _statusList)
        if (status.Icon) status.Icon->SetVisible(false);
}

}  // namespace pelmora
