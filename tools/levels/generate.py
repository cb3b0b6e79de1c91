#!/usr/bin/env python3
"""Invents levels: a drawn shape, an order of covering, and special cards on mirrored places.

    generate.py NUMBER [--count N] [--seed S] [--shape NAME] [--with FEATURE,FEATURE]

prints N levels as they would fit place NUMBER of the game, in the form of assets/levels/world*.json.
"""
import argparse
import random
import re

import features
from draft import Draft, Retry, with_order
from layout import ORDERS, Fault
from level import Level, text_of
from shapes import all_shapes


def plan(last_number):
    """The features of every level up to that one: a new one nearly alone, then with known ones, then a mix that grows,
    and a breath before the next new one. Whatever was away longest comes back first."""
    rng, last, out = random.Random(7), {}, {}

    def oldest(kinds, wanted):
        fits = [f for f in last if (f in features.HELPS) == kinds and f not in wanted and f != "gold"
                and not any(f in kin and kin & set(wanted) for kin in features.KIN)]
        return [min(fits, key=lambda f: last[f] + rng.random() * 6)] if fits else []

    for number in range(1, last_number + 1):
        starts = [level for level in features.SCHEDULE if level <= number]
        since = number - max(starts, default=number)
        wanted = []
        if number in features.SCHEDULE:
            wanted = [features.SCHEDULE[number]]
        elif starts:
            newest = features.SCHEDULE[max(starts)]
            wanted = [newest] if newest != "gold" and (since == 1 or newest != "two boards" and rng.random() < (0.5 if since == 3 else 0.1)) else []
            more = 0 if number + 1 in features.SCHEDULE else 1 + (number > 45 and since > 1) + (number > 90 and rng.random() < 0.5)
            while len([f for f in wanted if f not in features.HELPS]) < more:
                if not (found := oldest(False, wanted)):
                    break
                wanted += found
            if "two boards" in wanted:
                wanted = ["two boards"] + [f for f in wanted if f not in features.HELPS and f != "two boards"][:1]
        if number > 15 and "two boards" not in wanted and not features.HELPS & set(wanted) and (not wanted or rng.random() < 0.7):
            wanted += oldest(True, wanted)
        if number > 40 and number not in features.SCHEDULE and rng.random() < 0.2:
            wanted += ["gold"] * ("gold" not in wanted)
        for feature in wanted:
            last[feature] = number
        out[number] = wanted
    return out


def invent(number, shape, wanted, rng):
    """A sound level, or None when its features find no place on this shape."""
    first = number in features.SCHEDULE
    for _ in range(12):
        try:
            source = draw_board(shape, wanted, first, rng)
            if "two boards" in wanted:  # the stock is sized by the first board, which brings the cards for the other
                other = rng.choice([name for name in small_shapes() if name != shape])
                source["next"] = draw_board(other, [] if first else rng.sample(wanted, 1), False, rng)
            about = ("new: " if first else "") + ", ".join(wanted) or "plain"
            source = {"name": shape, "about": about} | source
            if not Level(source).faults():
                return source
        except (Retry, Fault):
            continue
    return None


def draw_board(shape, wanted, first, rng):
    draft = Draft(with_order(all_shapes()[shape], rng.choice(["down", "down", *ORDERS])), rng)
    for feature in wanted:
        if feature != "two boards":
            features.place(draft, feature, first)
        else:
            cards = draft.some(features.DEEP)
            draft.set(cards, ["plus:5" if len(cards) == 1 else "plus:3"])
    return draft.source()


def small_shapes():
    return [name for name, lines in all_shapes().items() if 7 <= size(lines) <= 12]


def size(lines):
    marks = " ".join(line.split(":")[1] if line.startswith("arc") else line for line in lines if not line.startswith("rows"))
    return sum(int(mark) if mark.isdigit() else 1 for mark in re.findall(r"\w", marks))


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("number", type=int)
    parser.add_argument("--count", type=int, default=1)
    parser.add_argument("--seed", type=int)
    parser.add_argument("--shape", choices=sorted(all_shapes()))
    parser.add_argument("--with", dest="wanted", metavar="FEATURE,...")
    options = parser.parse_args()
    rng = random.Random(options.seed)
    made = 0
    for _ in range(200 * options.count):
        shape = options.shape or rng.choice(sorted(all_shapes()))
        wanted = options.wanted.split(",") if options.wanted else plan(options.number)[options.number]
        if level := invent(options.number, shape, wanted, rng):
            print(text_of(level))
            made += 1
            if made == options.count:
                return
    raise SystemExit("nothing fits; try another shape or fewer features")


if __name__ == "__main__":
    main()
