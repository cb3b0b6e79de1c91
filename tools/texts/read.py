#!/usr/bin/env python3
"""read.py assets/texts: says which file can't be read, or which term stands in two."""
import pathlib, sys
sys.path.insert(0, str(pathlib.Path(__file__).resolve().parents[1] / "art"))
import pack

places = {}
try:
    for path in sorted(pathlib.Path(sys.argv[1]).glob("*.json")):
        for term in pack.read_json(path):
            if places.setdefault(term, path) != path:
                raise pack.Refused(f'{path}: "{term}" stands in {places[term].name}, too')
except pack.Refused as refusal:
    sys.exit(str(refusal))
