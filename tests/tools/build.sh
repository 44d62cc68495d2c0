#!/bin/bash
# Of two builds in one folder the second waits and says so; drive tells its commands without any build.
set -eu
top=$PWD
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
mkdir "$folder/tools" "$folder/stand_ins"
cp tools/{build,setup}.sh "$folder/tools"
cd "$folder"
printf '#!/bin/sh\n' >stand_ins/cmake
printf '#!/bin/sh\necho begin >>log; sleep 0.5; echo end >>log\n' >stand_ins/ninja
chmod +x stand_ins/*
for _ in 1 2; do
    PATH=$PWD/stand_ins:$PATH bash -ec '. tools/build.sh; build dev drive content' 2>>said &
done
wait
[ "$(tr '\n' ' ' <log)" = "begin end begin end " ]
[ "$(grep -c 'Another build is at work in build/dev' said)" = 1 ]

diff <("$top/tools/drive" --help | tail -n +2) <("$1/bin/drive" --help 2>&1 | tail -n +2)
