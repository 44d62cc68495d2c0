#!/bin/bash
# The set-up on a machine that knows no package: it asks for all of them, and a failure is never silent.
set -eu
stand_ins=$(mktemp -d)
trap 'rm -r "$stand_ins"' EXIT
stand_in() { printf '#!/bin/sh\n%s\n' "$2" >"$stand_ins/$1" && chmod +x "$stand_ins/$1"; }
set_up() { PATH=$stand_ins:$PATH bash -ec '. tools/setup.sh; echo ready' 2>&1; }
expect() { [[ $1 == *$2* ]] || { echo "expected \"$2\" in: $1"; exit 1; }; }

stand_in dpkg-query 'echo "no packages found" >&2; exit 1'
stand_in sudo 'exec "$@"'
stand_in apt-get "echo \"\$*\" >>$stand_ins/asked"
expect "$(set_up)" ready
expect "$(cat "$stand_ins/asked")" 'update*install*clang-19*libgmock-dev'

stand_in apt-get 'echo "E: no network" >&2; exit 100'
if said=$(set_up); then echo "the set-up went on without its packages"; exit 1; fi
expect "$said" 'E: no network*could not be installed'
