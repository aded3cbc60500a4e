#!/usr/bin/env bash
# Refuses an include that points up the order of the runtime's modules, or from the game past runtime/script/.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."

grep -rnE --include='*.h' --include='*.cpp' '^#include "(runtime|game|tools|tests)/' runtime game |
    awk -v order="$(tr '\n' ' ' <runtime/order.txt)" '
        BEGIN { for (i = split(order, modules, " "); i > 0; --i) rank[modules[i]] = i }
        {
            split($0, quoted, "\""); split(quoted[1], from, "/"); split(quoted[2], to, "/")
            if (from[1] == "game") {
                allowed = to[1] == "game" || (to[1] == "runtime" && to[2] == "script")
            } else {
                allowed = to[1] == "runtime" && rank[to[2]] > 0 && rank[to[2]] <= rank[from[2]]
            }
            if (!allowed) { print $0 ": points up the order in runtime/order.txt"; failed = 1 }
        }
        END { exit failed }' >&2
