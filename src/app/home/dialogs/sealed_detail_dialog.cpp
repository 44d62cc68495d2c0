#include "app/home/dialogs/sealed_detail_dialog.h"

#include "navigation/dialog.h"

namespace pelmora {

class SealedDetailDialog final : public Dialog<SealedDetailDialogModel> {
    Part<SealMarks> _seals{this, "seals"};
    void Bind(SealedDetailDialogModel& model) override { _seals->SetSealed(model.Sealed); }
};
REGISTER_VIEW(SealedDetailDialog, "Dialogs/SealedDetailDialog");

}  // namespace pelmora
