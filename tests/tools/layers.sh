#!/bin/bash
# An include that points up fails the check of the layers, which names it; one that points down passes.
set -eu
sources=$(mktemp -d)
trap 'rm -r "$sources"' EXIT
check() { cmake -DSOURCES="$sources" -P tools/cmake/check_layers.cmake 2>&1; }
cp src/layers.txt "$sources"
mkdir -p "$sources/ui/lists"

echo '#include "engine/scene.h"' >"$sources/ui/lists/row.h"
check
echo '#include "app/shell/main_scene.h"' >>"$sources/ui/lists/row.h"
if said=$(check); then echo "an include that points up has passed"; exit 1; fi
grep 'ui/lists/row.h includes app/shell/main_scene.h' <<<"$said"
