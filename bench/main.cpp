#include <benchmark/benchmark.h>

#include <string_view>

int StartAsked(std::string_view what);

// Programs that a benchmark starts to measure a whole run are this one again.
int main(int argc, char** argv) {
    if (argc == 3 && std::string_view(argv[1]) == "start") return StartAsked(argv[2]);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
