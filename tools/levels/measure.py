#!/usr/bin/env python3
"""Measures the levels that changed since the last time, or all when their tuning changed, and keeps the figures in
assets/levels/measured.json.

    tools/levels/measure.py            builds first; --all measures every level anew (after a change of the rules)
"""
import json
import pathlib
import subprocess
import sys

from pack import MEASURED, TUNING, documents, fingerprint, tuning_fingerprint

ROOT = pathlib.Path(__file__).resolve().parents[2]
MADE_BY_PACKING = ("CanWin", "TargetData", "TargetDouble", "DataDict", "DoubleDict")


def main(arguments):
    if subprocess.run(["cmake", "--build", ROOT / "build", "--target", "measure_levels", "packed_levels"]).returncode:
        sys.exit(1)  # the build has said why
    folder, output = ROOT / "assets" / "levels", ROOT / "build" / "measured.json"
    file = folder / MEASURED
    old = json.loads(file.read_text()) if file.exists() and "--all" not in arguments else {}
    tuning = tuning_fingerprint(folder)
    if old.get(TUNING) != tuning:
        old = {}
    levels, complaints = documents(folder)
    if complaints:
        sys.exit("\n".join(complaints))
    prints = {}
    for level in levels:
        prints[level["Name"]] = fingerprint({key: value for key, value in level.items() if key not in MADE_BY_PACKING})
    changed = [str(number) for number, (name, of) in enumerate(prints.items(), 1) if old.get(name, {}).get("of") != of]
    if changed:
        subprocess.run([ROOT / "build" / "measure_levels", "--levels", ",".join(changed), "--write", output], check=True)
        old |= json.loads(output.read_text())
    results = {TUNING: tuning} | {name: {"of": of} | old[name] for name, of in prints.items()}
    lines = ",\n".join(f"{json.dumps(name)}: {json.dumps(figures)}" for name, figures in results.items())
    file.write_text("{\n" + lines + "\n}\n")


if __name__ == "__main__":
    main(sys.argv[1:])
