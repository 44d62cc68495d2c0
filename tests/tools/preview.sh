#!/bin/bash
# The drama preview plays a drama of the tables and one from its input, and says what it cannot find.
set -eu
preview=$1/bin/preview
expect() { [[ $1 == *$2* ]] || { echo "expected \"$2\" in: $1"; exit 1; }; }

expect "$("$preview" --language en)" 'Narration one'
expect "$("$preview" --release --language en 14 27 4)" Puff
expect "$("$preview" 100 1 9 2>&1 || echo failed)" 'has no drama 1 for character 9*failed'

libretto='{"sections":[{"talk_actor":{"name":"Baker","messages":[{"message":"Fresh from the oven"}]}}]}'
settings='{"font_size_setting":{"small_size":30},"actors":[{"id":1}]}'
expect "$(printf '\n%s\n%s\n' "$libretto" "$settings" | "$preview" -)" 'Baker*Fresh from the oven'
[ -z "$("$preview" - </dev/null)" ]
