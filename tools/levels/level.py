"""A level of the sources: its boards, what covers what on them, and whether it can be played at all."""
import json
import re

from cards import COLOURS, HEIGHT, LEAST_COVER, WIDTH, Card, amounts, corners, document, fixed_values, number, overlap
from layout import PILE_STEP, Fault, places

RIGHT, TOP = 3.55, 4.15  # so far a board reaches from its middle, and every board fits the screen at one size of cards
# Special cards and words, by what a player learns with them. What only goes with another (a key, a vase) is not here.
KINDS = {name: lambda rest, kind=kind: kind for name, kind in {
    "swap": "swapping cards", "up": "counting cards", "down": "counting cards", "step": "leaping cards", "arrow": "arrows", "seed": "seeds",
    "gate": "gates", "die": "dice", "plus": "extra cards", "gold": "gold", "lock": "keys", "wand": "wands", "wind": "clouds",
    "bomb": "bombs", "bear": "couples", "deck": "decks", "group": "ice groups", "flame": "flames", "burning": "flames", "rope": "ropes",
    "rope2": "double ropes", "only": "picky cards", "destroys": "countdowns", "moves": "moving cards"}.items()} | {
    "wild": lambda rest: "coloured wildcards" if rest in COLOURS else "suit wildcards" if rest else "wildcards",
    "ice": lambda rest: "ice" if amounts(rest)[1] == "1" else "thick ice",
    "curtain": lambda rest: "double curtains" if rest == "any" else "curtains" if rest in COLOURS else "suit curtains",
}
ACTING = ("plus", "bomb", "wand", "gold", "arrow", "die", "seed", "thaw", "melt")  # as soon as they lie open
MEMBERS = {"board", "cards", "ropes", "clouds", "next"}
MOST_STOCK = 500  # cards; the game refuses a level with more
UNREADABLE = (Fault, AttributeError, LookupError, TypeError, ValueError)


def _reachable(start, steps):
    found, waiting = set(), list(steps[start])
    while waiting:
        if (i := waiting.pop()) not in found:
            found.add(i)
            waiting += steps[i]
    return found


class Board:
    def __init__(self, source):
        self.source = source
        self.cards, self.places_of = [], []
        texts = source.get("cards", {})
        used = {"o"}
        found, self.middle = places(source.get("board", []))
        for place in found:
            if place.mark.isdigit():
                pile = ["?"] * int(place.mark)
            elif place.mark == "o":
                pile = ["?"]
            elif place.mark in texts:
                pile = texts[place.mark].split(" / ")
                if not all(text.strip() for text in pile):
                    raise Fault(f"nothing says what card '{place.mark}' is")
                used.add(place.mark)
            else:
                raise Fault(f"nothing says what card '{place.mark}' is")
            for rank, text in enumerate(pile):
                kind, *words = text.split()
                self.cards.append(Card(place.x, place.y - rank * PILE_STEP * place.pile, place.turn, kind, words))
                self.places_of.append(place)
        if texts.keys() - used:
            raise Fault(f"no card '{sorted(texts.keys() - used)[0]}' lies on the board")
        for i, card in enumerate(self.cards):
            card.id = i
        self.ropes = [self._with_mark(mark) for mark in source.get("ropes", [])]
        self.clouds = [self._cloud(wind, mark) for wind, mark in source.get("clouds", {}).items()]
        self.moving = {}  # id of a moving card: one card for each place it can take
        self._number_hidden_cards()
        self._find_covers()

    def _with_mark(self, mark):
        found = [card.id for card, place in zip(self.cards, self.places_of) if place.mark == mark]
        if not found:
            raise Fault(f"no card '{mark}' lies on the board")
        return sorted(found, key=lambda i: (self.cards[i].x, -self.cards[i].y))

    def _cloud(self, wind, mark):
        """A cloud just hides the cards with this mark."""
        corner = [point for i in self._with_mark(mark) for point in corners(self.cards[i].x, self.cards[i].y, self.cards[i].turn)]
        left, right, bottom, top = (f(point[axis] for point in corner) for axis in (0, 1) for f in (min, max))
        return {"wind": self._with_mark(wind)[0], "x": (left + right) / 2, "y": (bottom + top) / 2, "width": right - left, "height": top - bottom}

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
                self.moving[card.id] = []
                for x, y in card.positions():
                    mark = Card(x, y, card.turn)
                    mark.id = next_id
                    next_id += 1
                    self.moving[card.id].append(mark)

    def _find_covers(self):
        place = lambda card: (card.x, card.y, card.turn)
        for under in self.cards:
            for over in self.cards[under.id + 1:]:
                if over.id not in self.moving and overlap(place(under), place(over)) > LEAST_COVER:
                    under.covers.append(over.id)
            for mover, marks in self.moving.items():
                if mover <= under.id:
                    continue
                for mark in marks:  # the place comes first: only the first id is tested against moving cards
                    if overlap(place(under), place(mark)) > LEAST_COVER:
                        under.covers.insert(0, mark.id)
        for mover, marks in self.moving.items():
            for mark in marks:
                mark.covers = [over.id for over in self.cards[mover + 1:]
                               if over.id not in self.moving and overlap(place(mark), place(over)) > LEAST_COVER]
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
        """Ids of all cards that lie on this one or on others that do."""
        return _reachable(card.id, [[i for i in self.covers(card) if i < len(self.cards)] for card in self.cards])

    def waits(self):
        """For each card the ids of all that must be gone before it can go, by covers or by what the cards do."""
        covers = [{i for i in self.covers(card) if i < len(self.cards)} for card in self.cards]
        direct = [set(ids) for ids in covers]
        kind_of_ice = lambda card: None if card.word("ice") is None else amounts(card.word("ice"))[0]
        rope_of = {i: n for n, rope in enumerate(self.ropes) for i in rope}
        for a in self.cards:
            for b in self.cards:
                heads = a.head, b.head
                if (heads == ("lock", "key") and a.rest == b.rest or b.head == "melt" and a.word("group") == b.rest
                        or heads == ("vase", "seed") and amounts(a.rest)[0] == amounts(b.rest)[0]):
                    direct[a.id].add(b.id)
                elif (b.head == "thaw" and kind_of_ice(a) == amounts(b.rest)[0] or a.head == "thaw" and kind_of_ice(b) == amounts(a.rest)[0]
                      or heads in (("bear", "honey"), ("honey", "bear")) or a.id != b.id and a.id in rope_of and rope_of[a.id] == rope_of.get(b.id)):
                    direct[a.id] |= covers[b.id]  # both must lie open at one time
        return [_reachable(i, direct) for i in range(len(direct))]

    def _can_starve(self, vase, waits, flames):
        """Flowers grow on any card that doesn't lie under a vase, and can't be cut before the vase lies open."""
        opened_by = self.above(vase)
        return (flames & waits[vase.id] or any(waits[i] - self.above(self.cards[i]) for i in opened_by)
                or any(vase.id in waits[card.id] and (card.id in flames or vase.id not in self.above(card)) for card in self.cards))

    def can_start(self, card):
        held = any(card.word(w) is not None for w in ("ice", "group", "curtain", "rope", "rope2", "burning"))
        tied = any(card.id in rope for rope in self.ropes)
        return not self.covers(card) and not held and not tied and (card.is_value() or card.head in ("wild", "deck"))

    def kinds(self):
        """What a player has to learn for this board."""
        out = set()
        for card in self.cards:
            for text in [card.kind, *card.words, *(dealt.kind for dealt in card.dealt)]:
                head, _, rest = text.partition(":")
                if head in KINDS and (kind := KINDS[head](rest)):
                    out.add(kind)
        if self.ropes:
            out.add("a tie" if len(self.ropes) == 1 else "two ties")
        if len({rest for card in self.cards for head, _, rest in [card.kind.partition(":")] if head == "seed"}) > 1:
            out = out - {"seeds"} | {"two kinds of seeds"}
        return out

    def name_of(self, card):
        return f"card '{self.places_of[card.id].mark}' at {card.x:g} {card.y:g}"

    def document(self):
        board = {"Cards": []}
        for card in self.cards:
            try:
                board["Cards"].append(document(card, [document(mark) for mark in self.moving.get(card.id, [])]))
            except Fault as fault:
                raise Fault(f"{self.name_of(card)}: {fault}") from None
        if self.clouds:
            board["Clouds"] = [{"WindCardId": c["wind"], "View": {"PosX": c["x"], "PosY": c["y"], "ScaleX": c["width"],
                                                                  "ScaleY": c["height"]}} for c in self.clouds]
        if self.ropes:
            board["ConnectedCardsChain"] = [{"Cards": rope} for rope in self.ropes]
        return board

    def faults(self):
        """Why nobody could win on this board, or play it with pleasure."""
        cards, out = self.cards, []
        say = lambda text, card=None: out.append(text if card is None else f"{self.name_of(card)}: {text}")
        of = lambda *heads: [card for card in cards if card.head in heads]
        waits = self.waits()
        flames = {c.id for c in cards if c.word("flame") is not None or c.word("burning") is not None}
        if len([card for card in cards if self.can_start(card)]) < 3:
            say("fewer than 3 cards can be played at the start")
        for card in cards:
            for x, y in card.positions() or [(card.x, card.y)]:
                if any(abs(a) > RIGHT or abs(b) > TOP for a, b in corners(x, y, card.turn)):
                    say(f"lies outside the board, which ends at {RIGHT} and {TOP}", card)
            if any(abs(card.x - cards[i].x) < 0.2 and abs(card.y - cards[i].y) < 0.2 for i in card.covers if i < len(cards)):
                say("cannot be seen under another", card)
            if any(card.id < mover and abs(card.x - mark.x) < 0.4 and abs(card.y - mark.y) < 0.5 for mover, marks in self.moving.items() for mark in marks):
                say("is hidden by a moving card", card)
            if card.head in ACTING and not self.covers(card):
                say("lies open, so it would act before the first tap", card)
            if card.head == "deck" and self.covers(card):
                say("lies under others, which would not cover the cards it deals", card)
            if card.id in waits[card.id]:
                say("could never go: it waits for itself by way of others", card)
            if len({mark.id for marks in self.moving.values() for mark in marks} & set(card.covers)) > 1:
                say("lies under two places of moving cards, but only one would cover it", card)
            if card.head == "vase" and self._can_starve(card, waits, flames):
                say("could wait for a flower on a card that waits for the vase", card)
            if card.word("destroys") is not None and card.head in ("swap", "up", "down", "step"):
                say("a countdown would change the number of this kind instead", card)
        for kind in {amounts(c.word("ice"))[0] for c in cards if c.word("ice") is not None}:
            layers = sum(int(amounts(c.word("ice"))[1]) for c in cards if c.word("ice") is not None and amounts(c.word("ice"))[0] == kind)
            strength = sum(int(amounts(c.rest)[1]) for c in of("thaw") if amounts(c.rest)[0] == kind)
            if strength != layers:
                say(f"ice {kind} has {layers} layers, but its thawing cards melt {strength}")
        for group in {c.word("group") for c in cards if c.word("group") is not None} - {c.rest for c in of("melt")}:
            say(f"nothing melts the ice group {group}")
        for group in {c.rest for c in of("lock")} ^ {c.rest for c in of("key")}:
            say(f"group {group} has a lock or a key, but not both")
        for colour in {amounts(c.rest)[0] for c in of("seed", "vase")}:
            seeds, room = (sum(int(amounts(c.rest)[1]) for c in of(head) if amounts(c.rest)[0] == colour) for head in ("seed", "vase"))
            if seeds != room:
                say(f"{seeds} {colour} seeds, but room for {room}")
        if len(of("bear")) != len(of("honey")):
            say("each bear needs a honey card")
        if len(flames) == 1:
            say("a single flame goes out at once")
        if any(flames & waits[i] for i in flames):
            say("a flame waits for another, which could burn for ever then")
        for card in of("plus", "gold"):
            if not 1 <= int(card.rest) <= (5 if card.head == "plus" else 1000):
                say("has an amount that no picture shows", card)
        tied = [i for rope in self.ropes for i in rope]
        if len(set(tied)) != len(tied) or any(len(rope) < 2 for rope in self.ropes):
            say("a rope ties a single card, or one that is tied already")
        for cloud in self.clouds:
            wind = cards[cloud["wind"]]
            if wind.head != "wind" or self.is_under(cloud, wind):
                say("a cloud needs a wind card that does not lie under it")
        return out


class Level:
    def __init__(self, source):
        self.source = source
        self.name, self.about = source.get("name", ""), source.get("about", "")
        if unknown := source.keys() - MEMBERS - {"name", "about", "stock"}:
            raise Fault(f"unknown member '{sorted(unknown)[0]}'")
        self.boards, board = [], source
        while board is not None:
            if board is not source and (unknown := board.keys() - MEMBERS):
                raise Fault(f"unknown member '{sorted(unknown)[0]}' of a next board")
            self.boards.append(Board(board))
            board = board.get("next")

    def document(self):
        """The level as the game reads it, without what playing it measures."""
        level = {"Name": self.name, "Id": self.name}
        if "stock" in self.source:
            level["StockCardsFixedValues"] = [fixed_values(card) for card in self.source["stock"]]
        next_board = None
        for board in reversed(self.boards):
            next_board = board.document() | ({"NextBoard": next_board} if next_board else {})
        return level | {"Board": next_board}

    def kinds(self):
        return set().union(*(board.kinds() for board in self.boards)) | ({"two boards"} if len(self.boards) > 1 else set())

    def faults(self):
        out = [] if re.fullmatch(r"[A-Za-z0-9_-]+", self.name) else ["a name needs letters, digits, _ or -"]
        if len(self.source.get("stock", [])) > MOST_STOCK:
            out.append(f"prescribes more than {MOST_STOCK} cards of the stock")
        for i, board in enumerate(self.boards):
            out += [f"board {i + 1}: {fault}" if i else fault for fault in board.faults()]
        return out


def read_world(path):
    """All levels of a source file. The first fault ends it, with the level's name."""
    levels, place = [], path
    try:
        with open(path, encoding="utf-8-sig") as file:
            for i, source in enumerate(json.load(file)["levels"]):
                place = f"{path}: level {i + 1} '{source.get('name', '')}'"
                levels.append(Level(source))
    except UNREADABLE as fault:
        raise Fault(f"{place}: {fault}") from None
    return levels


def text_of(value, indent="", width=150):
    """JSON as a person would lay it out: short things on one line, pictures line by line."""
    short = json.dumps(value, ensure_ascii=False)
    if not isinstance(value, (dict, list)) or (len(indent) + len(short) <= width and not (isinstance(value, dict) and "board" in value)
                                               and not (isinstance(value, list) and indent.endswith("  ") and value and _is_picture(value))):
        return short
    inner = indent + "  "
    if isinstance(value, dict):
        return "{\n" + ",\n".join(f"{inner}{json.dumps(k)}: {text_of(v, inner)}" for k, v in value.items()) + f"\n{indent}}}"
    return "[\n" + ",\n".join(inner + text_of(v, inner) for v in value) + f"\n{indent}]"


def _is_picture(lines):
    return len(lines) > 1 and all(isinstance(line, str) for line in lines) and any(" " in line for line in lines)
