#!/usr/bin/env python3
"""Compares every #include and QML import below src/ with the table of modules in ARCHITECTURE.md."""
import re
import sys
from pathlib import Path

TOP = Path(__file__).resolve().parent.parent
SRC = TOP / "src"
MACROS = {"NOTIFIED": "foundation/NotifyPropertyChangedBase.h", "COMMAND": "gui/framework/DelegateCommand.h"}


def read_table():
    """Module -> modules that it may use. A row's modules may use those named before them in the same row."""
    uses = {}
    for line in (TOP / "ARCHITECTURE.md").read_text().splitlines():
        cells = line.split("|")
        if len(cells) != 5 or "`" not in cells[1]:
            continue
        modules = [module.rstrip("/") for module in re.findall(r"`([^`]+)`", cells[1])]
        below = [module.rstrip("/") for module in re.findall(r"`([^`]+)`", cells[3])]
        if "everything above" in cells[3]:
            below += [module for module in uses if module != "testing"]
        for i, module in enumerate(modules):
            uses[module] = set(below + modules[:i])
    return uses


def module_of(path, modules):
    """The module of a path below src/. Each folder of programs/ that has no row is a module like programs/<name>."""
    parts = path.split("/")
    for length in range(len(parts), 0, -1):
        if "/".join(parts[:length]) in modules:
            return "/".join(parts[:length])
    return "/".join(parts[:2]) if parts[0] == "programs" else None


def included_by(path, found):
    """Adds a header below src/ to `found`, with all of ours that it includes, directly or not."""
    if path not in found and (SRC / path).exists():
        found.add(path)
        for name in re.findall(r'^#include "([^"]+)"', (SRC / path).read_text(), re.M):
            included_by(name, found)
    return found


def missing_macros(path):
    """moc silently drops the properties of a macro that it does not know, and a unity build hides the cause."""
    text = (SRC / path).read_text()
    return [f"src/{path}: {macro} needs {header}" for macro, header in MACROS.items()
            if re.search(rf"^ +{macro}\w*\(", text, re.M) and header not in included_by(path, set())]


def main():
    uses = read_table()

    def below(module):
        """What a module uses, with all that comes with it."""
        found, waiting = set(), list(uses.get(module, uses["programs/<name>"]))
        while waiting:
            used = waiting.pop()
            if used not in found:
                found.add(used)
                waiting += uses[used]
        return found

    qml_modules = {}
    for file in SRC.rglob("CMakeLists.txt"):
        if match := re.search(r"^orvo_module\(\w+ QML (\w+)", file.read_text(), re.M):
            qml_modules["Orvo." + match[1]] = file.parent.relative_to(SRC).as_posix()

    errors = []
    for file in sorted(SRC.rglob("*")):
        path = file.relative_to(SRC).as_posix()
        if file.suffix in (".h", ".cpp"):
            used = re.findall(r'^\s*#include "([^"]+/[^"]+)"', file.read_text(), re.M)
        elif file.suffix == ".qml":
            used = [qml_modules.get(name, name) for name in re.findall(r"^import (Orvo\.\w+)", file.read_text(), re.M)]
        else:
            continue
        if file.suffix == ".h":
            errors += missing_macros(path)
        module = module_of(path, uses)
        if module is None:
            errors.append(f"src/{path}: its folder is in no row of the table")
            continue
        allowed = below(module) | {module} | ({"testing"} if re.search("/(tests|walks)/", path) else set())
        for name in used:
            other = module_of(name, uses)
            if other != module and (other if other in uses else "programs/<name>") not in allowed:
                errors.append(f"src/{path}: {module} may not use {name}")

    print("\n".join(errors) or f"{len(uses)} modules, each uses what it may")
    return 1 if errors else 0


if __name__ == "__main__":
    sys.exit(main())
