#include "tables.h"

#include "base/serializer.h"
#include "read_file.h"
#include "rules.h"
#include "scripts.h"

namespace {

using pelmora::MasterTables;

Json ReadRows(const std::filesystem::path& file) {
    const auto text = ReadFile(file);
    try {
        const Json rows = Json::parse(text);
        if (!rows.is_array()) throw std::runtime_error("no list of rows");
        return rows;
    } catch (const std::exception& e) {
        throw std::runtime_error(file.string() + ": " + e.what());
    }
}

// A row without its key is named by all that it holds.
std::string RowName(std::string_view table, const Json& row) {
    const char* key = table == "term_definition"         ? "key"
                      : table == "language"              ? "code"
                      : table == "bonus_ability_lottery" ? "type"
                                                         : "id";
    const Json name = row.is_object() ? row.value(key, row) : row;
    return std::string(table) + " " + (name.is_string() ? name.get<std::string>() : name.dump());
}

// The content lists scenes; the game wants them by category. What is only an outline stays at home.
Json GroupScenes(const Json& scenes) {
    std::map<int, Json> categories;
    for (Json scene : scenes) {
        Json& category = categories[NumberOf(scene, "category")];
        category["id"] = scene["category"];
        category["title"] = KindOfScene(category["id"]);
        if (!scene.contains("librettos")) continue;
        scene.erase("category");
        scene.erase("outline");
        category["dramas"].push_back(scene);
    }
    Json rows = Json::array();
    for (auto& [id, category] : categories) rows.push_back(std::move(category));
    return rows;
}

// Notes of authors stay at home.
template <class Row>
void DropMemo(Row& row) {
    if constexpr (std::is_same_v<Row, pelmora::DramaMaster>)
        for (auto& drama : row.Dramas)
            for (auto& libretto : drama.Librettos)
                for (auto& section : libretto.Sections) section.Memo.clear();
    if constexpr (requires { row->Memo; })
        row->Memo.clear();
    else if constexpr (requires { row.Memo; })
        row.Memo.clear();
}

}  // namespace

void PackTables(const std::filesystem::path& content, Bundle& bundle) {
    std::map<std::string_view, Json> all;
    MasterTables tables;
    pelmora::ForEachField(tables, [&](size_t i, auto&) {
        const auto name = pelmora::FieldKey<MasterTables>(i);
        all[name] = ReadRows(content / "tables" / (std::string(name) + ".json"));
    });

    Faults faults;
    ContentReader::Ids ids;
    std::set<std::string> names;
    for (const auto& [table, rows] : all)
        for (const Json& row : rows) {
            if (table != "drama" && !names.insert(RowName(table, row)).second)
                faults.Add(RowName(table, row), "there are two of them");
            ids[table].insert(NumberOf(row, "id"));
        }
    Scenes scenes;
    for (const Json& scene : all["drama"]) scenes.emplace(NumberOf(scene, "category"), NumberOf(scene, "id"));
    const auto read = [&](const char* language, auto isMeant) {
        ContentReader reader(language, ids, faults);
        pelmora::ForEachField(tables, [&](size_t i, auto& table) {
            const auto name = pelmora::FieldKey<MasterTables>(i);
            table.clear();
            if (!isMeant(name)) return;
            for (const Json& row : all[name]) {
                const auto rowName = RowName(name, row);
                reader.Read(row, table.emplace_back(), {.name = rowName});
            }
        });
        faults.Throw();
    };
    // Scenes and floors rely on the other tables.
    read(kLanguages[0], [](std::string_view name) { return name != "drama" && name != "fixed_floor"; });
    ReadScripts(content, all, ids, faults);
    faults.Throw();
    all["drama"] = GroupScenes(all["drama"]);
    const auto plans = LayFloors(all["fixed_floor"], ids, faults);

    std::map<std::string, std::string> universal;
    for (const char* language : kLanguages) {
        read(language, [](std::string_view) { return true; });
        if (language == kLanguages[0]) {
            CheckRules(tables, plans, scenes, faults);
            CheckPictures(tables, content / "art", faults);
        }
        CheckTexts(tables, language, faults);
        if (language == std::string_view("en")) CheckCast(tables, ReadFile(content / "art/cast.md"), faults);
        faults.Throw();
        pelmora::ForEachField(tables, [&](size_t i, auto& table) {
            // A language has only the tables in which it differs; the others come from the common folder.
            const auto add = [&](const std::string& folder, const char* extension, std::string bytes) {
                const auto name = pelmora::MasterAssetName(pelmora::FieldKey<MasterTables>(i)) + extension;
                if (language == kLanguages[0])
                    bundle.Add(folder + name, universal[folder + name] = std::move(bytes));
                else if (bytes != universal[folder + name])
                    bundle.Add(folder + language + "/" + name, std::move(bytes));
            };
            // The game reads the binary tables, tools/preview those in JSON.
            add("Json/Debug/", ".json", pelmora::ToJson(table));
            for (auto& row : table) DropMemo(row);
            add("Json/Release/", ".json", pelmora::ToJson(table));
            add("Binary/", ".bytes", pelmora::SerializeToBytes(pelmora::MessagePackSerializerFactory(), table));
        });
    }
}
