#include "app/home/dialogs/sealed_detail_dialog.h"

#include "navigation/dialog.h"

namespace pelmora {

class SealedDetailDialog final : public Dialog<SealedDetailDialogModel> {
    struct Row {
        SealType Flag;
        Part<> Check;
    };
    Row _rows[8] = {{SealType::Weapon, {this, "weapon"}},   {SealType::Shield, {this, "shield"}},
                    {SealType::Wand, {this, "wand"}},       {SealType::Potion, {this, "potion"}},
                    {SealType::Magic, {this, "magic"}},     {SealType::Food, {this, "food"}},
                    {SealType::Crystal, {this, "crystal"}}, {SealType::Continue, {this, "continue"}}};

    void Bind(SealedDetailDialogModel& model) override {
        for (const auto& row : _rows) ShowIf(row.Check, HasFlag(model.Sealed, row.Flag));
    }
};
REGISTER_VIEW(SealedDetailDialog, "Dialogs/SealedDetailDialog");

}  // namespace pelmora
