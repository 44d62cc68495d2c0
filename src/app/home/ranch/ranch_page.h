#pragma once
#include "app/home/ranch/ranch_page_character.h"
#include "app/home/ranch/ranch_page_model.h"
#include "app/home/single_flow.h"
#include "navigation/page_view.h"
#include "ui/view.h"

namespace pelmora {

// One visit of one tab.
class RanchPage final : public View<RanchPageModel, PageViewBase>, public INonrecyclablePage {
public:
    Task<> AwaitReturn() const { return _returnTcs.Task(); }
    Task<RanchEnemyType> AwaitPageChange() const { return _tcs.Task(); }

private:
    void Bind(RanchPageModel& model) override;
    Routine LoadedIterator() override;
    void ChangeEnemyType(RanchEnemyType tab) { _tcs.TrySetResult(tab); }
    Routine TalkToRancherIterator();
    Routine EditFavoritesIterator();
    Task<> ShowEnemyGalleryDialogAsync(int32_t enemyId);

    Part<CommonToggle> _enemyTypeToggles[kRanchEnemyTypeCount]{{this, "beast"},     {this, "demi-human"},
                                                               {this, "inorganic"}, {this, "slime"},
                                                               {this, "other"},     {this, "favorite"}};
    Part<CommonButton> _trainerButton{this, "rancher"}, _editButton{this, "edit"}, _returnButton{this, "return"};
    Part<engine::Animator> _trainerAnimator{this, "rancher"};
    Part<RanchPageCharacter> _current{this, "monsters"};
    Part<> _empty{this, "empty"};
    TaskSource<RanchEnemyType> _tcs;
    TaskSource<> _returnTcs;
    SingleFlow _flow{*this};
};

}  // namespace pelmora
