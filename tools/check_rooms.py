#!/usr/bin/env python3
"""Compares every #include and QML import below src/ with the table of rooms in ARCHITECTURE.md."""
import re
import sys
from pathlib import Path

TOP = Path(__file__).resolve().parent.parent
SRC = TOP / "src"


def read_table():
    """Room -> rooms that it may use. A row's rooms may use those named before them in the same row."""
    uses = {}
    for line in (TOP / "ARCHITECTURE.md").read_text().splitlines():
        cells = line.split("|")
        if len(cells) != 5 or "`" not in cells[1]:
            continue
        rooms = [room.rstrip("/") for room in re.findall(r"`([^`]+)`", cells[1])]
        below = [room.rstrip("/") for room in re.findall(r"`([^`]+)`", cells[3])]
        if "everything above" in cells[3]:
            below += [room for room in uses if room != "testing"]
        for i, room in enumerate(rooms):
            uses[room] = set(below + rooms[:i])
    return uses


def room_of(path, rooms):
    """The room of a path below src/. Each folder of programs/ that has no row is a room like programs/<name>."""
    parts = path.split("/")
    for length in range(len(parts), 0, -1):
        if "/".join(parts[:length]) in rooms:
            return "/".join(parts[:length])
    return "/".join(parts[:2]) if parts[0] == "programs" else None


def main():
    uses = read_table()

    def below(room):
        """What a room uses, with all that comes with it."""
        found, waiting = set(), list(uses.get(room, uses["programs/<name>"]))
        while waiting:
            used = waiting.pop()
            if used not in found:
                found.add(used)
                waiting += uses[used]
        return found

    modules = {}
    for file in SRC.rglob("CMakeLists.txt"):
        if match := re.search(r"^orvo_room\(\w+ QML (\w+)", file.read_text(), re.M):
            modules["Orvo." + match[1]] = file.parent.relative_to(SRC).as_posix()

    errors = []
    for file in sorted(SRC.rglob("*")):
        path = file.relative_to(SRC).as_posix()
        if file.suffix in (".h", ".cpp"):
            used = re.findall(r'^\s*#include "([^"]+/[^"]+)"', file.read_text(), re.M)
        elif file.suffix == ".qml":
            used = [modules.get(name, name) for name in re.findall(r"^import (Orvo\.\w+)", file.read_text(), re.M)]
        else:
            continue
        room = room_of(path, uses)
        if room is None:
            errors.append(f"src/{path}: its folder is in no row of the table")
            continue
        allowed = below(room) | {room} | ({"testing"} if "/tests/" in path else set())
        for name in used:
            other = room_of(name, uses)
            if other != room and (other if other in uses else "programs/<name>") not in allowed:
                errors.append(f"src/{path}: {room} may not use {name}")

    print("\n".join(errors) or f"{len(uses)} rooms, each uses what it may")
    return 1 if errors else 0


if __name__ == "__main__":
    sys.exit(main())
