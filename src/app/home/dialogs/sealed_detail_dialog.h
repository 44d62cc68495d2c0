// Lists the eight seals and checks those that were kept, in one run or in all clears of a dungeon.
#pragma once
#include "masterdata/seal_type.h"
#include "ui/common_view.h"

namespace pelmora {

struct SealedDetailDialogModel : BindableBase {
    explicit SealedDetailDialogModel(SealType sealed) : Sealed(sealed) {}
    const SealType Sealed;
};

// A mark for each seal, found by name below it and shown when the seal was kept.
class SealMarks final : public CommonView {
public:
    void SetSealed(SealType sealed) {
        for (const auto& row : _rows) row.Check->SetActive(HasFlag(sealed, row.Flag));
    }

private:
    struct Row {
        SealType Flag;
        Part<> Check;
    };
    Row _rows[8] = {{SealType::Weapon, {this, "weapon"}},   {SealType::Shield, {this, "shield"}},
                    {SealType::Wand, {this, "wand"}},       {SealType::Potion, {this, "potion"}},
                    {SealType::Magic, {this, "magic"}},     {SealType::Food, {this, "food"}},
                    {SealType::Crystal, {this, "crystal"}}, {SealType::Continue, {this, "continue"}}};
};

}  // namespace pelmora
