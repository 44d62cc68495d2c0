#include "masterdata/master_repository.h"

#include "base/compact_dictionary.h"
#include "base/identity.h"
#include "base/repository.h"
#include "base/serializer.h"
#include "masterdata/master_tables.h"
#include "masterdata/option_menu.h"
#include "tasks/scheduler.h"

namespace pelmora {

namespace {

template <class Row>
const Row* Address(const Row& row) {
    return &row;
}
template <class Row>
const Row* Address(const std::shared_ptr<Row>& row) {
    return row.get();
}

template <class Row>
using Index = CompactDictionary<std::remove_cvref_t<decltype(IdentityOf(std::declval<const Row&>()))>,
                                decltype(Address(std::declval<const Row&>()))>;

}  // namespace

struct MasterRepository::State {
    MasterTables tables;
    decltype(tables.VisitFields(
        []<class... Row>(std::vector<Row>&...) { return std::tuple<Index<Row>...>(); })) indexes;

    explicit State(MasterTables all) : tables(std::move(all)) {
        tables.VisitFields([this](auto&... table) { (Fill(table), ...); });
    }
    template <class Row>
    void Fill(const std::vector<Row>& table) {
        auto& index = std::get<Index<Row>>(indexes);
        index = Index<Row>(table.size());
        for (const Row& row : table) index.Add(IdentityOf(row), Address(row));
    }
    template <class Row, class Key>
    auto Find(const std::vector<Row>&, const std::optional<Key>& id) const -> decltype(Address(std::declval<Row&>())) {
        const auto* row = id ? std::get<Index<Row>>(indexes).TryGet(*id) : nullptr;
        return row ? *row : nullptr;
    }
};

MasterRepository::MasterRepository(MasterTables tables) : _state(std::make_unique<State>(std::move(tables))) {
    SetRepository(_state->tables, std::as_const(*this));
    LinkProducts();
}
MasterRepository::~MasterRepository() = default;

template <class SerializerFactory>
std::shared_ptr<const MasterRepository> MasterRepository::Load(SerializerFactory codec, const ReadTable& read) {
    MasterTables tables;
    ForEachField(tables, [&]<class Table>(size_t i, Table& table) {
        const auto name = MasterAssetName(FieldKey<MasterTables>(i));
        const auto bytes = read(name);
        auto rows = bytes ? DeserializeFromBytes<Table>(codec, *bytes) : std::nullopt;
        if (!rows) throw FormatException("there is no table " + name);
        table = std::move(*rows);
    });
    return std::make_shared<MasterRepository>(std::move(tables));
}
template std::shared_ptr<const MasterRepository> MasterRepository::Load(MessagePackSerializerFactory, const ReadTable&);
template std::shared_ptr<const MasterRepository> MasterRepository::Load(JsonSerializerFactory, const ReadTable&);

// A product unlocks one thing or is one row's goods. The first that names it counts. The build lets no product pass
// that nothing names; with one, those after it stay without their links, too, and the player is told of the error.
void MasterRepository::LinkProducts() {
    const auto unlocks = [](const auto& table, const ProductMaster& product) -> decltype(&table.front()) {
        for (const auto& row : table)
            if (GetUnlockingForProductMaster(row.UnlockCondition.get()) == &product) return &row;
        return nullptr;
    };
    for (ProductMaster& product : _state->tables.Product) {
        if ((product.CharacterMaster = unlocks(Characters(), product))) continue;
        if ((product.DungeonMaster = unlocks(Dungeons(), product))) continue;
        if ((product.ExpeditionMaster = unlocks(Expeditions(), product))) continue;
        for (const auto& row : Shops())
            if (!product.ShopMaster && row->GetProductMaster() == &product) product.ShopMaster = row.get();
        if (product.ShopMaster) continue;
        return Scheduler::Current().ReportUnhandledException(std::make_exception_ptr(
            std::runtime_error("ProductMasterの逆引きができませんでした id=" + std::to_string(product.Id))));
    }
}

#define TABLE(accessor, table)                                                \
    decltype(MasterTables::table) const& MasterRepository::accessor() const { \
        return _state->tables.table;                                          \
    }
TABLE(Aliass, Alias)
TABLE(Characters, Character)
TABLE(Dramas, Drama)
TABLE(Dungeons, Dungeon)
TABLE(EnemyDropItems, EnemyDropItem)
TABLE(Enemies, Enemy)
TABLE(Expeditions, Expedition)
TABLE(FloorEnemies, FloorEnemy)
TABLE(FloorItems, FloorItem)
TABLE(Floors, Floor)
TABLE(FloorSettings, FloorSetting)
TABLE(FloorTraps, FloorTrap)
TABLE(Galleries, Gallery)
TABLE(Helps, Help)
TABLE(ItemGuides, ItemGuide)
TABLE(Items, Item)
TABLE(Languages, Language)
TABLE(PlayerExps, PlayerExp)
TABLE(Products, Product)
TABLE(Shops, Shop)
TABLE(TipsList, Tips)
TABLE(Traps, Trap)

#define LOOKUP(table, key)                                                           \
    const table##Master* MasterRepository::Get##table(std::optional<key> id) const { \
        return _state->Find(_state->tables.table, id);                               \
    }
LOOKUP(BonusAbilityLottery, ItemCategoryType)
LOOKUP(Character, int32_t)
LOOKUP(Drama, int32_t)
LOOKUP(Dungeon, int32_t)
LOOKUP(Enemy, int32_t)
LOOKUP(Expedition, int32_t)
LOOKUP(FixedFloor, int32_t)
LOOKUP(Floor, int32_t)
LOOKUP(FloorSetting, int32_t)
LOOKUP(Gallery, int32_t)
LOOKUP(GameSetting, int32_t)
LOOKUP(Gift, int32_t)
LOOKUP(Help, int32_t)
LOOKUP(Item, int32_t)
LOOKUP(Language, LanguageCode)
LOOKUP(Product, int32_t)
LOOKUP(Shop, int32_t)
LOOKUP(Tips, int32_t)
LOOKUP(Trap, int32_t)
const TermDefinitionMaster* MasterRepository::GetTermDefinition(std::string_view key) const {
    return _state->Find(_state->tables.TermDefinition, std::optional(key));
}

#define SETTING(name, type)                                                                 \
    const GameSettingMaster##type* MasterRepository::name##SettingMaster() const {          \
        const auto* row = GetGameSetting(int32_t(GameSettingMaster##type::kDiscriminator)); \
        return row ? &dynamic_cast<const GameSettingMaster##type&>(*row) : nullptr;         \
    }
SETTING(Dungeon, Dungeon)
SETTING(Drama, Drama)
SETTING(Storehouse, Storehouse)
SETTING(Gift, Gifts)
SETTING(OptionMenu, OptionMenu)
SETTING(Gallery, GallerySetting)

}  // namespace pelmora
