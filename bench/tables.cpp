// Players wait for the tables at every start and change of language.
#include <zip.h>

#include "masterdata/tables.h"
#include "peers.h"

using namespace pelmora;

namespace {

// The same files unpacked by libzip, and thrown away. The folders beside them hold the translations.
void UnpackTables() {
    zip* const file = zip_open(BINARY_DIR "/assets/AssetBundles/Linux/pelmora", ZIP_RDONLY, nullptr);
    std::string bytes;
    for (zip_int64_t i = 0; i < zip_get_num_entries(file, 0); i++) {
        zip_stat_t entry;
        zip_stat_index(file, zip_uint64_t(i), 0, &entry);
        const std::string_view name = entry.name, folder = "/Binary/";
        const size_t at = name.find(folder);
        if (at == name.npos || name.find('/', at + folder.size()) != name.npos) continue;
        bytes.resize(entry.size);
        zip_file_t* const packed = zip_fopen_index(file, zip_uint64_t(i), 0);
        zip_fread(packed, bytes.data(), bytes.size());
        zip_fclose(packed);
    }
    zip_discard(file);
}

void LoadAllTables(benchmark::State& state) {
    Compare(state, [] { benchmark::DoNotOptimize(LoadTables("")); }, UnpackTables);
}
BENCHMARK(LoadAllTables);

}  // namespace
