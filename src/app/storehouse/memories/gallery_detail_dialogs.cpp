#include "app/storehouse/memories/gallery_detail_dialogs.h"

#include "base/format.h"
#include "base/random.h"
#include "dungeon/view/character_sprite.h"
#include "dungeon/view/motion.h"
#include "masterdata/status_type.h"
#include "navigation/dialog.h"
#include "storage/sound_effects.h"
#include "texts/terms/enemy_gallery_detail_dialog.h"
#include "texts/value_texts.h"
#include "ui/images.h"
#include "ui/turn_character.h"

namespace pelmora {

template <class Model, class Row>
class GalleryDetailDialog : public Dialog<Model> {
protected:
    virtual void ShowRow(const Row& row) = 0;
    void Bind(Model& model) override {
        this->ShowIf(_prev, model.CanPage());
        this->ShowIf(_next, model.CanPage());
        this->OnClick(_prev, [&model] { model.AddIndex(-1); });
        this->OnClick(_next, [&model] { model.AddIndex(1); });
        this->Follow(model.Current, [this](const Row* row) { ShowRow(*row); });
    }
    Part<engine::Text> _title{this, "title"}, _description{this, "description"};

private:
    Part<CommonButton> _prev{this, "prev"}, _next{this, "next"};
};

class ItemGalleryDetailDialog final
    : public GalleryDetailDialog<ItemGalleryDetailDialogModel, ItemGallerySelectionContentModel> {
    Part<engine::Image> _thumbnail{this, "thumbnail"};

    void ShowRow(const ItemGallerySelectionContentModel& row) override {
        Put(*_title, row.ItemMaster.Name);
        Put(*_description, row.ItemMaster.Description);
        SetItemIcon(*_thumbnail, row.ItemMaster);
    }
};
REGISTER_VIEW(ItemGalleryDetailDialog, "Dialogs/ItemGalleryDetailDialog");

// An enemy that idles, attacks now and then and falls asleep. A tap nudges it, a drag turns it.
class GalleryEnemyView final : public CommonView {
public:
    void CreateSSCharacter(const EnemyMaster& enemy) {
        Clear();
        const float zoom = enemy.IsQuad ? 1.15f : 1.8f;
        _stage->SetLocalScale({zoom, zoom});
        _character = CharacterSprite::Create(CharacterType::HomeEnemy, enemy.ImageId, *_stage);
        _character->UpdatePosition({0, enemy.IsQuad ? 68.f : 45.f});  // its origin's height above its feet
        _character->OnStatusAdded(StatusType::Sleep);
        _character->DeactivateStatusIcon();
        _turn.emplace(*_character, _nudge->Object());
        Animate(WaitAnimationIterator());
    }

protected:
    void StartInternal() override {
        CommonView::StartInternal();
        _nudge->Sound = GetPlayList(SoundEffects::EnemyDamage);
        Disposables() += _nudge->Click().Subscribe([this](CommonView&) {
            if (_character) Animate(WaitNudgeAnimationIterator());
        });
    }
    void Step() override { _animation.Step(); }
    void OnDestroyInternal() override { Clear(); }

private:
    void Animate(Routine animation) {
        _animation = std::move(animation);
        _animation.Step();
    }
    void Clear() {
        _animation = {};
        _turn.reset();
        _character.reset();
    }
    Routine PlayOnce(Motion motion) {
        _character->Play(motion, _turn->Dir());
        co_await _character->WaitAnimation();
        _character->PlayWalk(_turn->Dir());
    }
    Routine WaitAnimationIterator() {
        constexpr int attacksBeforeSleep = 10;
        VisualRandom random(uint32_t(Engine().Now().Ticks));
        for (int attacks = 0;; attacks++) {
            co_await Seconds(float(random.Range(3, 5)));
            if (attacks == attacksBeforeSleep) break;
            co_await PlayOnce(Motion::Attack);
        }
        _turn->ResetDir();
        _character->ActivateStatusIcon();
        _character->Play(Motion::Sleep, Dir::S);
    }
    Routine WaitNudgeAnimationIterator() {
        _character->DeactivateStatusIcon();
        co_await PlayOnce(Motion::Damage);
        co_await WaitAnimationIterator();
    }

    Part<> _stage{this, "stage"};
    Part<CommonButton> _nudge{this, "nudge"};
    std::unique_ptr<CharacterSprite> _character;
    std::optional<TurnCharacter<CharacterSprite>> _turn;
    Routine _animation;
};

class EnemyGalleryDetailDialog final
    : public GalleryDetailDialog<EnemyGalleryDetailDialogModel, EnemyGallerySelectionContentModel> {
    using Texts = TermDefinition::EnemyGalleryDetailDialog;
    Part<engine::Text> _type{this, "type"}, _killedCount{this, "killed"}, _crystalCount{this, "crystals"},
        _crystalDescription{this, "crystal-description"};
    Part<GalleryEnemyView> _enemy{this, "enemy"};

    void ShowRow(const EnemyGallerySelectionContentModel& row) override {
        const auto& enemy = row.EnemyMaster;
        const auto counted = [](const std::string& format, int32_t count) {
            return Format(format, Format("{0:N0}", count));
        };
        _enemy->CreateSSCharacter(enemy);
        Put(*_title, enemy.Name);
        Put(*_description, enemy.Description);
        Put(*_type, TermExtensions::Format(enemy.Type));
        Put(*_killedCount, counted(Texts::KilledCountsFormat(), row.EnemyAchievement.KilledCount));
        if (row.IsDropCrystal()) {
            Put(*_crystalCount, counted(Texts::CrystalCountsFormat(), row.EnemyAchievement.CrystalDroppedCount));
            Put(*_crystalDescription,
                Texts::CrystalDescription() +
                    (row.IsAcquiredCrystal() ? enemy.DropCrystal->ItemMaster()->Description : "???"));
        } else {
            Put(*_crystalCount, Texts::NotDropped());
            Put(*_crystalDescription, "");
        }
    }
};
REGISTER_VIEW(EnemyGalleryDetailDialog, "Dialogs/EnemyGalleryDetailDialog");

}  // namespace pelmora
