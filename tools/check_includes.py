#!/usr/bin/env python3
"""Fails when a source below src/ includes a folder that it must not know. The arrows are drawn in README.md."""
import pathlib, re, sys

LOWER = {
    "base": set(),
    "engine": {"base"},
    "core": {"base"},
    "model": {"base", "core"},
    "commands": {"base", "engine", "core"},
    "view": {"base", "engine", "core", "model", "commands"},
    "sdk": {"base"},
}
UPPER = {"framework", "presentation", "player", "level", "backend", "analytics", "ui", "tutorial", "debug", "meta", "standins"}

root = pathlib.Path(__file__).resolve().parent.parent / "src"
folders = {path.name for path in root.iterdir() if path.is_dir()}
faults = []
for file in sorted(root.rglob("*")):
    if file.suffix not in (".h", ".cpp") or file.parent == root:
        continue
    folder = file.relative_to(root).parts[0]
    if folder in LOWER:
        allowed = LOWER[folder] | {folder}
    elif folder in UPPER:
        allowed = set(LOWER) | UPPER
    else:
        allowed = folders
    for number, line in enumerate(file.read_text().splitlines(), 1):
        included = re.match(r'\s*#include "([^/"]+)/', line)
        if included and included[1] in folders and included[1] not in allowed:
            faults.append(f"{file.relative_to(root.parent)}:{number}: {folder} must not include {included[1]}")
print("\n".join(faults) if faults else "includes: fine")
sys.exit(bool(faults))
