// Players wait for the tables at every start and change of language.
#include <benchmark/benchmark.h>

#include "masterdata/tables.h"

namespace {

void LoadAllTables(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(pelmora::LoadTables("en"));
}
BENCHMARK(LoadAllTables)->Unit(benchmark::kMillisecond);

}  // namespace
