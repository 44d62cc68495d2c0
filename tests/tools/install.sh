#!/bin/bash
# An installed tree has all that it needs after it was moved: it reaches the title and opens a dialog.
set -eu
build=$1
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
cmake --install "$build" --prefix "$folder/installed" >/dev/null
mv "$folder/installed" "$folder/moved"
cd "$folder/moved"
ls bin/pelmora share/applications/pelmora.desktop share/icons/hicolor/scalable/apps/pelmora.svg
[ -z "$(find . -type l)" ]

# drive is the same program without a window, and finds its assets by the same rule.
cp "$build/bin/drive" bin
printf '%s\n' 'language ask' 'wait-for "Start"' 'tap "start"' 'wait-for "English"' | bin/drive
