// Beside the FIELDS of a record that names others by id:
//
//     struct RewardItem {
//         int32_t ItemMasterId = 0;
//         int32_t Value = 0;
//         FIELDS(ItemMasterId, Value)
//         MASTERS
//         const pelmora::ItemMaster* ItemMaster() const;  // _masters->GetItem(ItemMasterId)
//     };
//
// The repository links every record that it loads; whoever makes one by hand calls SetRepository.
#pragma once

namespace pelmora {
class MasterRepository;
}

#define MASTERS                                                    \
    const pelmora::MasterRepository* _masters = nullptr;           \
    void SetRepository(const pelmora::MasterRepository& masters) { \
        _masters = &masters;                                       \
    }
