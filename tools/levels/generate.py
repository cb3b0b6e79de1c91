#!/usr/bin/env python3
"""Invents levels: a shape, an order of covering, and special cards on mirrored places.

    generate.py OUT.json [--candidates N] [--seed S] [--levels FIRST-LAST]

writes N candidates for each level number as one list; choose.py takes the best of them into the worlds.
Levels that people made or changed by hand are never touched by this.
"""
import argparse
import json
import random

from cards import Card
from level import Level
from shapes import all_shapes

# What is new on which level. Each kind comes alone on its first level, and often on the next ones.
SCHEDULE = {
    10: "Curtain", 15: "Add", 20: "Ice", 25: "Wildcard", 30: "Color",
    35: "WildcardColor", 40: "Rope", 45: "Wand", 50: "Gold", 55: "ice2", 60: "Swap",
    65: "Rope2", 70: "Arrow", 75: "CurtainSuit", 80: "Connected", 85: "Bomb", 88: "Keys", 90: "Dice",
    95: "Cloud", 100: "UpDown", 105: "Curtain2Color", 108: "IceGroup", 110: "CardDeck", 115: "Seed", 118: "Gate", 120: "Connected2",
    125: "CoupleCard", 130: "Flame", 135: "Moving", 140: "DestroyerCard", 145: "SeedMultiColor", 148: "SuitOnlyCard",
}
ORDERS = {  # what lies on top
    "down": lambda x, y: -y, "up": lambda x, y: y, "out": lambda x, y: x * x + y * y,
    "sides": lambda x, y: abs(x) - y * 0.01, "middle": lambda x, y: -abs(x) - y * 0.01,
}


class Retry(Exception):
    """The special card found no place; try another shape."""


class Draft:
    """A level in the making: plain cards that turn into special ones, always on both sides at once."""

    def __init__(self, shape, order, rng):
        cards = all_shapes()[shape]
        if all(turn == 0 for _, _, turn, _ in cards):
            key = ORDERS[order]
            cards = sorted(cards, key=lambda c: (round(key(c[0], c[1]), 3), -c[1], c[3], abs(c[0]), c[0]))
        self.rng = rng
        self.cards = [Card(x, y, float(turn)) for x, y, turn, _ in cards]
        self.ropes, self.clouds, self.extra = [], [], []
        self.taken = set()
        self.look()

    def look(self):
        self.level = Level(self.source("x"))
        above = [self.level.above(card) for card in self.level.cards]
        self.above = above
        self.depth = [0] * len(above)
        for i in range(len(above) - 1, -1, -1):
            covers = [c for c in self.level.covers(self.level.cards[i]) if c < len(above)]
            self.depth[i] = 1 + max((self.depth[c] for c in covers), default=-1)

    def source(self, name):
        source = {"name": name, "cards": [card.text() for card in self.cards + self.extra]}
        if self.ropes:
            source["ropes"] = self.ropes
        if self.clouds:
            source["clouds"] = self.clouds
        return source

    def mirror(self, i):
        card = self.cards[i]
        for k, other in enumerate(self.cards):
            if abs(other.x + card.x) < 0.01 and abs(other.y - card.y) < 0.01 and (k == i) == (card.x == 0):
                return k
        return None

    def pair(self, depth, also=lambda a, b: True):
        """Two mirrored plain cards at one of the given depths, which are then taken."""
        found = [(i, self.mirror(i)) for i, card in enumerate(self.cards)
                 if card.x < 0 and i not in self.taken and self.depth[i] in depth]
        found = [(a, b) for a, b in found if b is not None and b not in self.taken and also(a, b)]
        if not found:
            raise Retry
        a, b = self.rng.choice(found)
        self.taken |= {a, b}
        return a, b

    def middle(self, depth, also=lambda a: True):
        """One plain card in the middle, or two mirrored ones."""
        found = [i for i, card in enumerate(self.cards)
                 if card.x == 0 and i not in self.taken and self.depth[i] in depth and also(i)]
        if not found:
            return self.pair(depth, lambda a, b: also(a) and also(b))
        i = self.rng.choice(found)
        self.taken.add(i)
        return (i,)

    def turn_into(self, places, kinds=None, words=None):
        for n, i in enumerate(places):
            if kinds:
                self.cards[i].kind = kinds[n % len(kinds)]
            if words:
                self.cards[i].words.append(words[n % len(words)])

    def apart(self, places, others):
        return not any(a in self.above[b] or b in self.above[a] for a in places for b in others)


DEEP, SHALLOW, ANY, OPEN = range(2, 9), range(0, 3), range(0, 9), range(0, 1)


def add_feature(d, feature, first):
    """`first`: the level that teaches it, where it should be met early."""
    rng = d.rng
    early = range(0, 2) if first else ANY
    covered = range(1, 3) if first else DEEP
    pairs = 1 if first else rng.choice([1, 1, 2])

    def ice(strength):
        for _ in range(1 if first else pairs):
            frozen = d.pair(early)
            hammers = d.middle(range(0, 4), lambda *i: d.apart(i, [k for k, c in enumerate(d.cards) if c.word("ice") is not None] + list(frozen)))
            d.turn_into(frozen, words=[f"ice:1x{strength}"])
            d.turn_into(hammers, [f"thaw:1x{strength * 2 // len(hammers)}"])

    def seeds(colours):
        for colour in colours:
            seed = d.pair(range(1, 4), lambda a, b: len(d.level.cards[a].covers) == 1 or not first)
            vase = d.pair(range(0, 2), lambda a, b: d.apart((a, b), seed))
            d.turn_into(seed, [f"seed:{colour},1"])
            d.turn_into(vase, [f"vase:{colour},1"])

    def tie(count):
        for _ in range(count):
            a, b = d.pair(range(0, 5), lambda a, b: d.apart((a,), (b,)))
            d.ropes.append([a, b])

    def cloud():
        wind = d.pair(range(0, 2))
        d.look()
        blocked = set().union(*(d.above[i] for i in wind))
        for _ in range(30):
            width, height = rng.choice([2.0, 3.0, 4.0]), rng.choice([1.0, 1.5])
            y = rng.choice([-1.5, -1.0, -0.5, 0.0, 0.5, 1.0, 1.5])
            made = {"wind": wind[0], "x": 0.0, "y": y, "width": width, "height": height}
            under = [i for i, card in enumerate(d.level.cards) if Level.is_under(made, card)]
            if 3 <= len(under) <= len(d.cards) // 2 and not blocked & set(under) and not set(wind) & set(under) \
                    and wind[1] not in blocked:
                d.cards[wind[0]].kind = "wind"
                d.taken.discard(wind[1])
                d.clouds.append(made)
                return
        raise Retry

    def moving():
        low = min(card.y for card in d.cards) + rng.choice([0.0, 0.625])
        places = rng.choice([[(-2.0, low), (0.0, low), (2.0, low)], [(-1.0, low), (1.0, low)]])
        d.extra.append(Card(*places[0], kind="?", words=["moves:" + ";".join(f"{x:g},{y:g}" for x, y in places[1:])]))

    def keys():
        lock = d.middle(range(0, 3))
        key = d.middle(range(1, 6), lambda *i: not any(l in d.above[k] for k in i for l in lock))
        d.turn_into(lock, ["lock:1"])
        d.turn_into(key, ["key:1"])

    def group():
        frozen = d.pair(early)
        melt = d.middle(range(1, 4), lambda *i: not any(f in d.above[m] for m in i for f in frozen))
        d.turn_into(frozen, words=["group:1"])
        d.turn_into(melt, ["melt:1"])

    def on_pairs(depth, kinds=None, words=None):
        for _ in range(pairs):
            d.turn_into(d.pair(depth), kinds, words)

    {
        "Curtain": lambda: on_pairs(early, words=["curtain:red", "curtain:black"]),
        "Add": lambda: d.turn_into(d.middle(covered), [f"plus:{rng.choice([1, 2, 3])}"]),
        "Ice": lambda: ice(1),
        "Wildcard": lambda: d.turn_into(d.middle(covered), ["wild"]),
        "Color": lambda: on_pairs(early, words=["only:red", "only:black"]),
        "WildcardColor": lambda: d.turn_into(d.pair(covered), ["wild:red", "wild:black"]),
        "Rope": lambda: on_pairs(early, words=["rope"]),
        "Wand": lambda: d.turn_into(d.middle(covered), ["wand"]),
        "Gold": lambda: d.turn_into(d.middle(covered), ["gold:50"]),
        "ice2": lambda: ice(2),
        "Swap": lambda: on_pairs(early, ["swap"]),
        "Rope2": lambda: on_pairs(early, words=["rope2"]),
        "Arrow": lambda: d.turn_into(d.middle(covered), ["arrow"]),
        "CurtainSuit": lambda: on_pairs(early, words=rng.choice([["curtain:H", "curtain:S"], ["curtain:D", "curtain:C"]])),
        "Connected": lambda: tie(1),
        "Connected2": lambda: tie(2),
        "Bomb": lambda: d.turn_into(d.middle(covered), ["bomb"]),
        "Keys": keys,
        "Dice": lambda: d.turn_into(d.middle(covered), ["die"]),
        "Cloud": cloud,
        "UpDown": lambda: on_pairs(early, ["up", "down"]),
        "Curtain2Color": lambda: on_pairs(early, words=["curtain:any"]),
        "IceGroup": group,
        "CardDeck": lambda: d.turn_into(d.pair(OPEN), ["deck:?,?,?"]),
        "Seed": lambda: seeds(["blue"]),
        "SeedMultiColor": lambda: seeds(["blue", "pink"]),
        "Gate": lambda: d.turn_into(d.middle(range(0, 3)), ["gate:red,black"]),
        "CoupleCard": lambda: d.turn_into(d.pair(range(1, 5)), ["bear", "honey"]),
        "Flame": lambda: [d.turn_into(d.pair(range(0, 3)), words=["flame"]) for _ in range(1 if first else 2)],
        "Moving": moving,
        "DestroyerCard": lambda: on_pairs(range(1, 4), words=["destroys:4"]),
        "SuitOnlyCard": lambda: d.turn_into(d.pair(covered), rng.choice([["wild:H", "wild:S"], ["wild:D", "wild:C"]])),
    }[feature]()
    d.look()


HOLDING = {"Curtain", "CurtainSuit", "Curtain2Color", "Rope", "Rope2", "Ice", "ice2", "IceGroup", "Gate", "Color", "Connected",
           "Connected2", "Keys", "Seed", "SeedMultiColor", "Flame", "Cloud", "Moving"}


def features_for(number, rng):
    if number in SCHEDULE:
        return [SCHEDULE[number]]
    known = [feature for level, feature in SCHEDULE.items() if level < number]
    newest = known[-1:]
    if number + 1 in SCHEDULE or not known:  # a breath before something new
        return rng.choice([[], newest])
    count = rng.choice([1, 1, 2] if number < 60 else [1, 2, 2, 3])
    wanted = list(newest) if rng.random() < 0.65 else []
    while len(wanted) < min(count, len(known)):
        feature = rng.choice(known)
        kin = [{"Ice", "ice2"}, {"Seed", "SeedMultiColor"}, {"Connected", "Connected2"}, {"Curtain", "Curtain2Color"}]
        if feature not in wanted and not any({feature, w} <= k for w in wanted for k in kin):
            wanted.append(feature)
    return wanted


def invent(number, shape, rng):
    """A sound level, or None when nothing fits on this shape."""
    for _ in range(15):
        draft = Draft(shape, rng.choice(["down", "down", "up", "out", "sides", "middle"]), rng)
        wanted = features_for(number, rng)
        try:
            for feature in wanted:
                add_feature(draft, feature, number in SCHEDULE)
        except Retry:
            continue
        source = draft.source(f"{shape}_{number}")
        if not Level(source).faults():
            return {"name": source.pop("name"), "about": ", ".join(wanted) or "plain"} | source
    return None


def weight(source):
    """What the stock is sized by."""
    cards = [Card.parse(line) for line in source["cards"]]
    return sum(1 + int(card.rest) if card.head == "plus" else 1 for card in cards)


def main():
    parser = argparse.ArgumentParser(description=__doc__)
    parser.add_argument("out")
    parser.add_argument("--candidates", type=int, default=8)
    parser.add_argument("--seed", type=int, default=1)
    parser.add_argument("--levels", default="3-150")
    options = parser.parse_args()
    first, last = map(int, options.levels.split("-"))
    shapes, out, waiting = sorted(all_shapes()), [], []
    for number in range(first, last + 1):
        rng = random.Random(options.seed * 1000 + number)
        made, tried = [], 0
        while len(made) < options.candidates and tried < 3 * len(shapes):
            if not waiting:  # every shape comes once before any comes again
                waiting = rng.sample(shapes, len(shapes))
            tried += 1
            level = invent(number, waiting.pop(), rng)
            if level and 14 <= weight(level) <= 36:
                level["name"] += f"_{len(made)}"
                made.append(level)
        out += made
    with open(options.out, "w", encoding="utf-8") as file:
        json.dump({"levels": out}, file)
    print(f"{len(out)} levels for numbers {first} to {last}")


if __name__ == "__main__":
    main()
