#include "navigation/text_row.h"

#include "ui/buttons.h"
#include "ui/view.h"

namespace pelmora {

class TextRow final : public View<TextRowModel, CommonButton> {
    Part<engine::Text> _title{this, "title"};
    void Bind(TextRowModel& row) override { Show(_title, row.Title); }
};
REGISTER_VIEW(TextRow, "Contents/TextRow");

}  // namespace pelmora
