// The game's tables in one language. Rows never change, so everybody holds them by plain pointers; a repository
// therefore stays alive after another language has replaced it.
//
// Whole tables come in table order. A look-up answers null for an absent id and for one that no row has.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace pelmora {

enum class ItemCategoryType : int32_t;
enum class LanguageCode : int32_t;
struct AliasMaster;
struct BonusAbilityLotteryMaster;
struct CharacterMaster;
struct DramaMaster;
struct DungeonMaster;
struct EnemyDropItemMaster;
struct EnemyMaster;
struct ExpeditionMaster;
struct FixedFloorMaster;
struct FloorEnemyMaster;
struct FloorItemMaster;
struct FloorMaster;
struct FloorSettingMaster;
struct FloorTrapMaster;
struct GalleryMaster;
struct GameSettingMaster;
struct GameSettingMasterDrama;
struct GameSettingMasterDungeon;
struct GameSettingMasterGallerySetting;
struct GameSettingMasterGifts;
struct GameSettingMasterOptionMenu;
struct GameSettingMasterStorehouse;
struct GiftMaster;
struct HelpMaster;
struct ItemGuideMaster;
struct ItemMaster;
struct LanguageMaster;
struct MasterTables;
struct PlayerExpMaster;
struct ProductMaster;
struct ShopMaster;
struct TermDefinitionMaster;
struct TipsMaster;
struct TrapMaster;

class MasterRepository {
public:
    // Gives a table's bytes by its asset name, such as "ItemMaster.ItemMaster"; nothing when there are none.
    using ReadTable = std::function<std::optional<std::string>(const std::string& name)>;

    // Throws when a table is missing or malformed.
    template <class SerializerFactory>
    static std::shared_ptr<const MasterRepository> Load(SerializerFactory, const ReadTable& read);

    explicit MasterRepository(MasterTables tables);  // master_tables.h
    ~MasterRepository();
    MasterRepository(const MasterRepository&) = delete;

    const std::vector<AliasMaster>& Aliass() const;
    const std::vector<CharacterMaster>& Characters() const;
    const std::vector<DramaMaster>& Dramas() const;
    const std::vector<DungeonMaster>& Dungeons() const;
    const std::vector<EnemyDropItemMaster>& EnemyDropItems() const;
    const std::vector<EnemyMaster>& Enemies() const;
    const std::vector<ExpeditionMaster>& Expeditions() const;
    const std::vector<FloorEnemyMaster>& FloorEnemies() const;
    const std::vector<FloorItemMaster>& FloorItems() const;
    const std::vector<FloorMaster>& Floors() const;
    const std::vector<FloorSettingMaster>& FloorSettings() const;
    const std::vector<FloorTrapMaster>& FloorTraps() const;
    const std::vector<std::shared_ptr<GalleryMaster>>& Galleries() const;
    const std::vector<HelpMaster>& Helps() const;
    const std::vector<ItemGuideMaster>& ItemGuides() const;
    const std::vector<ItemMaster>& Items() const;
    const std::vector<LanguageMaster>& Languages() const;
    const std::vector<PlayerExpMaster>& PlayerExps() const;
    const std::vector<ProductMaster>& Products() const;
    const std::vector<std::shared_ptr<ShopMaster>>& Shops() const;
    const std::vector<TipsMaster>& TipsList() const;
    const std::vector<TrapMaster>& Traps() const;

    const BonusAbilityLotteryMaster* GetBonusAbilityLottery(std::optional<ItemCategoryType> category) const;
    const CharacterMaster* GetCharacter(std::optional<int32_t> id) const;
    const DramaMaster* GetDrama(std::optional<int32_t> id) const;
    const DungeonMaster* GetDungeon(std::optional<int32_t> id) const;
    const EnemyMaster* GetEnemy(std::optional<int32_t> id) const;
    const ExpeditionMaster* GetExpedition(std::optional<int32_t> id) const;
    const FixedFloorMaster* GetFixedFloor(std::optional<int32_t> id) const;
    const FloorMaster* GetFloor(std::optional<int32_t> id) const;
    const FloorSettingMaster* GetFloorSetting(std::optional<int32_t> id) const;
    const GalleryMaster* GetGallery(std::optional<int32_t> id) const;
    const GameSettingMaster* GetGameSetting(std::optional<int32_t> id) const;
    const GiftMaster* GetGift(std::optional<int32_t> id) const;
    const HelpMaster* GetHelp(std::optional<int32_t> id) const;
    const ItemMaster* GetItem(std::optional<int32_t> id) const;
    const LanguageMaster* GetLanguage(std::optional<LanguageCode> code) const;
    const ProductMaster* GetProduct(std::optional<int32_t> id) const;
    const ShopMaster* GetShop(std::optional<int32_t> id) const;
    const TermDefinitionMaster* GetTermDefinition(std::string_view key) const;
    const TipsMaster* GetTips(std::optional<int32_t> id) const;
    const TrapMaster* GetTrap(std::optional<int32_t> id) const;

    const GameSettingMasterDungeon* DungeonSettingMaster() const;
    const GameSettingMasterDrama* DramaSettingMaster() const;
    const GameSettingMasterStorehouse* StorehouseSettingMaster() const;
    const GameSettingMasterGifts* GiftSettingMaster() const;
    const GameSettingMasterOptionMenu* OptionMenuSettingMaster() const;
    const GameSettingMasterGallerySetting* GallerySettingMaster() const;

private:
    void LinkProducts();
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace pelmora
