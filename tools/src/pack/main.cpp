// pack CONTENT BUILD: writes the asset bundles; what did not change is taken from the run before.
#include <cstdio>
#include <exception>

#include "art.h"
#include "bundle.h"

int main(int argc, char** argv) {
    if (argc != 3) return std::fprintf(stderr, "pack CONTENT-FOLDER BUILD-FOLDER\n"), 2;
    try {
        const std::filesystem::path content = argv[1], build = argv[2];
        Bundle bundle;
        PackArt(content / "art", build / "cache/art", bundle);
        bundle.Save(build / "AssetBundles/Linux/pelmora");
    } catch (const std::exception& e) {
        return std::fprintf(stderr, "%s\n", e.what()), 1;
    }
}
