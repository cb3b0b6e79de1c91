"""A level of the sources: its cards, what covers what, and whether it can be played at all."""
import json
import re

from cards import HEIGHT, LEAST_COVER, WIDTH, Card, Fault, amounts, document, fixed_values, number, overlap

LARGEST_X, LARGEST_Y = 3.0, 3.5  # so that every board fits the screen at one size of cards


class Level:
    def __init__(self, source):
        self.source = source
        self.name = source.get("name", "")
        unknown = source.keys() - {"name", "about", "stock", "cards", "ropes", "clouds"}
        if unknown:
            raise Fault(f"unknown member '{sorted(unknown)[0]}'")
        self.cards = [Card.parse(line) for line in source.get("cards", [])]
        self.ropes = source.get("ropes", [])
        self.clouds = source.get("clouds", [])
        self.marks = {}  # id of a moving card: one card for each place it can take
        for i, card in enumerate(self.cards):
            card.id = i
        self._number_hidden_cards()
        self._find_covers()

    def _number_hidden_cards(self):
        """Cards in a deck and the places of moving cards need ids that no card of the board has."""
        next_id = len(self.cards)
        for card in self.cards:
            if card.head == "deck":
                for kind in card.rest.split(","):
                    card.dealt.append(Card(0, 0, kind=kind))
                    card.dealt[-1].id = next_id
                    next_id += 1
            if card.positions():
                self.marks[card.id] = []
                for x, y in card.positions():
                    mark = Card(x, y, card.turn)
                    mark.id = next_id
                    next_id += 1
                    self.marks[card.id].append(mark)

    def _find_covers(self):
        place = lambda card: (card.x, card.y, card.turn)
        for under in self.cards:
            for over in self.cards[under.id + 1:]:
                if over.id not in self.marks and overlap(place(under), place(over)) > LEAST_COVER:
                    under.covers.append(over.id)
            for mover, marks in self.marks.items():
                if mover <= under.id:
                    continue
                for mark in marks:  # the place comes first: only the first id is tested against moving cards
                    if overlap(place(under), place(mark)) > LEAST_COVER:
                        under.covers.insert(0, mark.id)
        for mover, marks in self.marks.items():
            for mark in marks:
                mark.covers = [over.id for over in self.cards[mover + 1:]
                               if over.id not in self.marks and overlap(place(mark), place(over)) > LEAST_COVER]
        for cloud in self.clouds:
            for card in self.cards:
                if card.id != cloud["wind"] and self.is_under(cloud, card):
                    card.special_covers.append(cloud["wind"])

    @staticmethod
    def is_under(cloud, card):
        return (abs(card.x - cloud["x"]) < (cloud["width"] + WIDTH) / 2 - LEAST_COVER
                and abs(card.y - cloud["y"]) < (cloud["height"] + HEIGHT) / 2 - LEAST_COVER)

    def covers(self, card):
        return card.covers + card.special_covers

    def above(self, card):
        """Ids of all cards that must go before this one is free."""
        found, open_ids = set(), list(self.covers(card))
        while open_ids:
            i = open_ids.pop()
            if i < len(self.cards) and i not in found:
                found.add(i)
                open_ids += self.covers(self.cards[i])
        return found

    def can_start(self, card):
        held = any(card.word(w) is not None for w in ("ice", "group", "curtain", "rope", "rope2", "burning"))
        tied = any(card.id in rope for rope in self.ropes)
        return not self.covers(card) and not held and not tied and card.is_value()

    def document(self):
        """The level as the game reads it, without what playing it measures."""
        marked = lambda card: [document(mark) for mark in self.marks.get(card.id, [])]
        board = {"Cards": [document(card, marked(card)) for card in self.cards]}
        if self.clouds:
            board["Clouds"] = [{"WindCardId": c["wind"], "View": {"PosX": c["x"], "PosY": c["y"], "ScaleX": c["width"],
                                                                  "ScaleY": c["height"]}} for c in self.clouds]
        if self.ropes:
            board["ConnectedCardsChain"] = [{"Cards": rope} for rope in self.ropes]
        level = {"Name": self.name, "Id": self.name}
        if "stock" in self.source:
            level["StockCardsFixedValues"] = [fixed_values(card) for card in self.source["stock"]]
        return level | {"Board": board}

    def faults(self):
        """Why nobody could win this level, or play it with pleasure."""
        cards, out = self.cards, []
        say = lambda text, card=None: out.append(text if card is None else f"card {card.id}: {text}")
        of = lambda *heads: [card for card in cards if card.head in heads]
        if not re.fullmatch(r"[A-Za-z0-9_-]+", self.name):
            say("a name needs letters, digits, _ or -")
        if not cards:
            return out + ["a board without cards"]
        if len([card for card in cards if self.can_start(card)]) < 3:
            say("fewer than 3 cards can be played at the start")
        for card in cards:
            if max(abs(card.x) - LARGEST_X, abs(card.y) - LARGEST_Y) > 0:
                say(f"lies outside the board, which ends at {LARGEST_X} and {LARGEST_Y}", card)
            if card.id in self.above(card):
                say("covers itself by way of others", card)
            if len({mark.id for marks in self.marks.values() for mark in marks} & set(card.covers)) > 1:
                say("lies under two places of moving cards, but only one would cover it", card)
            if card.word("ice") is not None:
                kind, strength = amounts(card.word("ice"))[:2]
                hammers = [thaw for thaw in of("thaw") if amounts(thaw.rest)[0] == kind]
                if any(card.id in self.above(thaw) or thaw.id in self.above(card) for thaw in hammers):
                    say("covers the card that should thaw it, or is covered by it", card)
                if any(thaw.word("ice") is not None for thaw in hammers):
                    say("is thawed by a card that is iced itself", card)
            if card.word("destroys") is not None and card.head in ("swap", "up", "down", "step"):
                say("a countdown would change the number of this kind instead", card)
            if (group := card.word("group")) is not None:
                for melt in of("melt"):
                    if melt.rest == group and (melt.word("group") == group or card.id in self.above(melt)):
                        say("is frozen with the card that should melt it", card)
        for kind in {amounts(c.word("ice"))[0] for c in cards if c.word("ice") is not None}:
            layers = sum(int(amounts(c.word("ice"))[1]) for c in cards if c.word("ice") is not None and amounts(c.word("ice"))[0] == kind)
            strength = sum(int(amounts(c.rest)[1]) for c in of("thaw") if amounts(c.rest)[0] == kind)
            if strength != layers:
                say(f"ice {kind} has {layers} layers, but its thawing cards melt {strength}")
        for group in {c.word("group") for c in cards if c.word("group") is not None} - {c.rest for c in of("melt")}:
            say(f"nothing melts the ice group {group}")
        for key in of("key"):
            if not self.covers(key):
                say("a key that is open from the start is never turned", key)
            for lock in of("lock"):
                if lock.rest == key.rest and lock.id in self.above(key):
                    say("lies under its own lock", key)
        for group in {c.rest for c in of("lock")} ^ {c.rest for c in of("key")}:
            say(f"group {group} has a lock or a key, but not both")
        for colour in {amounts(c.rest)[0] for c in of("seed", "vase")}:
            seeds, room = (sum(int(amounts(c.rest)[1]) for c in of(head) if amounts(c.rest)[0] == colour) for head in ("seed", "vase"))
            if seeds != room:
                say(f"{seeds} {colour} seeds, but room for {room}")
        if len(of("bear")) != len(of("honey")):
            say("each bear needs a honey card")
        if len([c for c in cards if c.word("flame") is not None or c.word("burning") is not None]) == 1:
            say("a single flame goes out at once")
        for card in of("plus", "minus", "gold"):
            if number(card.rest, "the amount") <= 0:
                say("an amount must be above 0", card)
        tied = [i for rope in self.ropes for i in rope]
        if len(set(tied)) != len(tied) or any(not 0 <= i < len(cards) for i in tied):
            say("a rope ties a card that is missing or tied already")
        elif any(a in self.above(cards[b]) for rope in self.ropes for a in rope for b in rope):
            say("a rope ties cards that cover each other")
        for cloud in self.clouds:
            wind = cloud["wind"]
            if not (0 <= wind < len(cards) and cards[wind].head == "wind") or self.is_under(cloud, cards[wind]):
                say("a cloud needs a wind card that lies outside of it")
        return out


def read_world(path):
    """All levels of a source file. The first fault ends it, with the level's name."""
    levels = []
    with open(path, encoding="utf-8") as file:
        for i, source in enumerate(json.load(file)["levels"]):
            try:
                levels.append(Level(source))
            except (Fault, KeyError, TypeError) as fault:
                raise Fault(f"{path}: level {i + 1} '{source.get('name', '')}': {fault}") from None
    return levels


def write_world(path, title, sources):
    """One line for each card, so that a person can read a level and see what a change changed."""
    out = ['{', f'  "title": {json.dumps(title)},', '  "levels": [']
    for i, source in enumerate(sources):
        out.append("    {")
        members = []
        for name, value in source.items():
            if name == "cards":
                lines = ",\n".join(f"        {json.dumps(card)}" for card in value)
                members.append(f'      "cards": [\n{lines}\n      ]')
            else:
                members.append(f"      {json.dumps(name)}: {json.dumps(value)}")
        out.append(",\n".join(members))
        out.append("    }" + ("," if i + 1 < len(sources) else ""))
    out += ["  ]", "}", ""]
    with open(path, "w", encoding="utf-8") as file:
        file.write("\n".join(out))
