#!/usr/bin/env python3
"""Packs the levels of all worlds into the one file that the game reads.

    pack.py assets/levels build/packed/levels/levels.txt     Base64 of gzip of a JSON list of level documents
    pack.py --check assets/levels                            only says what is wrong
"""
import base64
import gzip
import hashlib
import json
import pathlib
import re
import sys

from cards import Fault
from level import UNREADABLE, read_world

MEASURED = "measured.json"
TUNING = "levelTuning.json"  # the levels are measured with it
LUCK = "gameConfiguration/drawLuck.json"  # and with this
ECONOMY = "gameConfiguration/economy.json"  # and with one number of this: how often flames wander
MAP = "gameConfiguration/map.json"


def compact(value):
    return json.dumps(value, separators=(",", ":"))


def fingerprint(document):
    return hashlib.md5(compact(document).encode()).hexdigest()[:12]


def tuning_fingerprint(folder):
    """Of what the tuning says, whatever its comments and line breaks."""
    tuning, luck, economy = ("".join("".join(line.split("//")[0].split())
                                     for line in (folder.parent / "config" / file).read_text().splitlines())
                             for file in (TUNING, LUCK, ECONOMY))
    return fingerprint(tuning + luck + "".join(re.findall(r'"flameFeatureActionCount":\d+', economy)))


def advise(folder, problem):
    """Those of the tests keep the figures that they have: measure.py reads none but assets/levels."""
    if folder.parent.name != "tests":
        print(f"{problem}; run tools/levels/measure.py", file=sys.stderr)


def documents(folder):
    """Every level in playing order, with what the sampler measured, and the complaints about them."""
    out, complaints, places, known = [], [], {}, set()
    measured_file = folder / MEASURED
    measured = json.loads(measured_file.read_text()) if measured_file.exists() else {}
    if measured and measured.get(TUNING) != tuning_fingerprint(folder):
        advise(folder, "the tuning changed since the levels were measured")
    for path in sorted(folder.glob("world*.json")):
        for level in read_world(path):
            place = f"{path}: {level.name}"
            try:
                document = level.document()
                complaints += [f"{place}: {fault}" for fault in level.faults()]
            except UNREADABLE as fault:
                complaints.append(f"{place}: {fault}")
                continue
            if level.name in places:
                complaints.append(f"{place}: the name is taken in {places[level.name]}")
            places[level.name] = path.name
            if len(new := sorted(level.kinds() - known)) > 1:
                complaints.append(f"{place}: introduces {' and '.join(new)} at once")
            known |= level.kinds()
            results = measured.get(level.name)
            if not results or results["of"] != fingerprint(document):
                problem = "changed since it was measured" if results else "was never measured"
                advise(folder, f"{place}: {problem}")
            if results:
                document = document | {name: value for name, value in results.items() if name != "of"}
            else:  # neutral: the price of the level is the measure of all spending
                document = document | {"TargetData": 1.5, "DataDict": {"0.5": {"Average": 0.5}, "3": {"Average": 3}}}
            out.append(document)
    return out, complaints


def pack(levels):
    text = compact([compact(level) for level in levels]).encode()
    return base64.b64encode(gzip.compress(text, mtime=0)).decode()


def main(arguments):
    check_only = arguments[:1] == ["--check"]
    folder = pathlib.Path(arguments[1 if check_only else 0])
    try:
        levels, complaints = documents(folder)
    except Fault as fault:
        levels, complaints = [], [str(fault)]
    for complaint in complaints:
        print(complaint, file=sys.stderr)
    if complaints:
        return 1
    if check_only:
        print(f"{len(levels)} levels are sound")
        return 0
    on_map = sum(map(int, re.findall(r'"levelCount": *(\d+)', (folder.parent / "config" / MAP).read_text())))
    if len(levels) < on_map:  # those of a world that opens later may still be sent
        print(f"{folder}: {len(levels)} levels, but map.json has {on_map}", file=sys.stderr)
    target = pathlib.Path(arguments[1])
    target.parent.mkdir(parents=True, exist_ok=True)
    target.write_text(pack(levels))
    return 0


if __name__ == "__main__":
    sys.exit(main(sys.argv[1:]) if len(sys.argv) > 2 else __doc__)
