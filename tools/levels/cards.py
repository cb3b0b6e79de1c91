"""The cards of a level source, `kind word ...`, and what the game reads in their place. README.md lists them."""
import math
import re

from layout import Fault

WIDTH, HEIGHT = 0.9, 1.25  # of a card; neighbours lie 1.0 apart
LEAST_COVER = 0.05  # cards that overlap by less do not cover each other
MOST = 50  # of anything that a card counts; the game refuses a level with more

SUITS = {"C": 0, "D": 1, "H": 2, "S": 3}
RANKS = {name: i for i, name in enumerate("2 3 4 5 6 7 8 9 10 J Q K A".split())}
COLOURS = {"red": 0, "black": 1}
CURTAINS = {"any": 4, "red": 5, "black": 6, "C": 7, "D": 8, "H": 9, "S": 10}
CHAINS = {"rope": 1, "rope2": 3}
ONLY = {"same": 1, "red": 2, "black": 4}
SEEDS = {"blue": 0, "cyan": 1, "pink": 2, "red": 3, "yellow": 4}
ROLLS = {"gold": 0, "plus1": 1, "plus2": 2, "plus3": 3, "minus1": 4}
SUIT_COLOUR = {0: 1, 1: 0, 2: 0, 3: 1}


def look_up(table, key, what):
    if key not in table:
        raise Fault(f"unknown {what} '{key}': use one of {', '.join(table)}")
    return table[key]


def amounts(text, names=1):
    """'blue,2' or '1x2': the parts, with 1 for a missing amount."""
    parts = re.split(r"[,x]", text) if text else [""]
    return parts + ["1"] * (names + 1 - len(parts))


def fixed_values(text):
    """'7H', '?H', '7?', 'red': what of suit and rank the source prescribes."""
    if text in COLOURS:
        return {"Color": COLOURS[text]}
    if len(text) < 2:
        raise Fault(f"'{text}' is no face: write 7H, ?H, 7? or red")
    values = {}
    if text[-1] != "?":
        values["Suit"] = look_up(SUITS, text[-1], "suit")
    if text[:-1] != "?":
        values["Number"] = look_up(RANKS, text[:-1], "rank")
    return values


def value_filter(text):
    if not text:
        return None
    return {"ColorFilter": COLOURS[text]} if text in COLOURS else {"SuitFilter": look_up(SUITS, text, "suit or colour")}


def number(text, what):
    try:
        return int(text)
    except ValueError:
        raise Fault(f"{what} must be a whole number, not '{text}'") from None


def count(text, what):
    if not 0 <= (value := number(text, what)) <= MOST:
        raise Fault(f"{what} must lie between 0 and {MOST}, not be {value}")
    return value


class Card:
    def __init__(self, x, y, turn=0.0, kind="?", words=()):
        self.x, self.y, self.turn, self.kind, self.words = x, y, turn, kind, list(words)
        self.id = -1  # its place in the level: later cards lie on top
        self.covers = []  # ids of the cards lying on it
        self.special_covers = []  # the wind card of a cloud over it
        self.dealt = []  # ids of what a deck deals

    def word(self, name):
        """The part after 'name:', '' for the bare word, None without it."""
        for word in self.words:
            head, _, rest = word.partition(":")
            if head == name:
                return rest
        return None

    @property
    def head(self):
        return self.kind.partition(":")[0]

    @property
    def rest(self):
        return self.kind.partition(":")[2]

    def is_value(self):
        return (self.head in ("?", "swap", "up", "down", "step", "red", "black")
                or re.fullmatch(r"(10|[2-9JQKA?])[CDHS?]", self.head) is not None)

    def positions(self):
        """Where a moving card goes, its first place included."""
        text = self.word("moves")
        if text is None:
            return []
        try:
            steps = [tuple(float(v) for v in step.split(",")) for step in text.split(";")]
            return [(self.x, self.y)] + [(self.x + x, self.y + y) for x, y in steps]
        except ValueError:
            raise Fault(f"'moves:{text}' needs the other places, seen from the first: moves:1,0;2,0") from None


def corners(x, y, turn):
    c, s = math.cos(math.radians(turn)), math.sin(math.radians(turn))
    return [(x + c * w - s * h, y + s * w + c * h)
            for w, h in ((-WIDTH / 2, -HEIGHT / 2), (WIDTH / 2, -HEIGHT / 2), (WIDTH / 2, HEIGHT / 2), (-WIDTH / 2, HEIGHT / 2))]


def overlap(a, b):
    """How deep two cards (x, y, turn) reach into each other; 0 or less when they do not touch."""

    if abs(a[0] - b[0]) > 1.6 or abs(a[1] - b[1]) > 1.6:
        return 0
    if a[2] == b[2] == 0:
        return min(WIDTH - abs(a[0] - b[0]), HEIGHT - abs(a[1] - b[1]))

    corners_a, corners_b = corners(*a), corners(*b)
    depth = math.inf
    for turn in (a[2], a[2] + 90, b[2], b[2] + 90):
        axis = math.cos(math.radians(turn)), math.sin(math.radians(turn))
        on_a = [x * axis[0] + y * axis[1] for x, y in corners_a]
        on_b = [x * axis[0] + y * axis[1] for x, y in corners_b]
        depth = min(depth, max(on_a) - min(on_b), max(on_b) - min(on_a))
    return depth


def definition(card):
    """The class of the card's definition and its members."""
    head, rest = card.head, card.rest
    members = {}
    destroys = card.word("destroys")
    only = card.word("only")
    chain = next((CHAINS[c] for c in CHAINS if card.word(c) is not None), 0)

    if card.is_value():
        name = {"swap": "SwappingValueCard", "up": "UpDownValueCard", "down": "UpDownValueCard",
                "step": "SteppingValueCard"}.get(head, "ValueCard")
        if head == "swap":
            first, _, second = rest.partition("/")
            if second:
                members["FixedValues"], members["OtherFixedValues"] = fixed_values(first), fixed_values(second)
        elif head in ("up", "down"):
            members["changeType"] = 0 if head == "up" else 1
            if rest:
                members["FixedValues"] = fixed_values(rest)
        elif head == "step":
            members["StepDefinitions"] = {"Number": count(rest, "the step")}
        elif head != "?":
            members["FixedValues"] = fixed_values(head)
        if only is not None:
            members["MatchingRestrictions"] = look_up(ONLY, only, "restriction")
        if chain:
            members["Chain"] = chain
        if destroys:
            members["DestroyAmount"] = count(destroys, "the countdown")
        if name == "ValueCard" and not members:
            return "UnassignedCardDefinition", {}
        return ("UpDownValueCardDefination" if name == "UpDownValueCard" else name + "Definition"), members
    if head == "wild":
        if rest:
            members["Filter"] = value_filter(rest)
        if destroys:
            members["DestroyAmount"] = count(destroys, "the countdown")
        return "WildCardDefinition", members
    if head == "arrow":
        return "ClearCardsCardDefinition", {"Filter": value_filter(rest) or {}, "Type": 1}
    if head == "thaw":
        ice, strength = amounts(rest)[:2]
        return "DefreezeCardDefinition", {"DefreezeIceId": number(ice, "the ice"), "DefreezeIceStrength": count(strength, "the strength")}
    if head in ("seed", "vase"):
        colour, amount = amounts(rest)[:2]
        return (f"{head.title()}CardDefinition",
                {"SeedsCount" if head == "seed" else "FlowersCapacity": count(amount, "the number of seeds"),
                 "Color": look_up(SEEDS, colour, "colour")})
    if head == "gate":
        return "ConstraintCardDefinition", {"CompletionOrder": 1 if card.word("sorted") is not None else 0,
                                            "Filters": [value_filter(f) for f in rest.split(",")]}
    if head == "die":
        return "MagicDieCardDefinition", {"RollResult": look_up(ROLLS, rest, "roll")} if rest else {}
    with_number = {"plus": ("StockModifierCardDefinition", "StockChangeAmount"), "gold": ("GoldCardDefinition", "Amount"),
                   "melt": ("DefreezeGroupCardDefinition", "DefreezeGroupIceId"),
                   "lock": ("LockCardDefinition", "GroupId"), "key": ("KeyCardDefinition", "GroupId")}
    if head in with_number:
        name, member = with_number[head]
        return name, {member: number(rest, f"the number after {head}:")}
    plain = {"wand": "ClearCardsCardDefinition", "wind": "WindCardDefinition", "bomb": "BombCardDefinition",
             "bear": "BearCardDefinition", "honey": "HoneyCardDefinition", "deck": "CardDeckCardDefinition"}
    if head in plain:
        return plain[head], {}
    raise Fault(f"unknown kind of card '{card.kind}'")


WORDS = {"ice", "group", "flame", "burning", "curtain", "rope", "rope2", "only", "destroys", "optional", "face", "moves", "sorted"}


def document(card, marks=()):
    """The card as the game reads it. What equals its default is left out."""
    name, own = definition(card)
    for word in card.words:
        if word.partition(":")[0] not in WORDS:
            raise Fault(f"unknown word '{word}'")
    members = {"$type": f"Quorvel.Solitaire.Model.Internal.{name}, Quorvel.Solitaire.Model"}
    if card.word("optional") is not None:
        members["IsOptional"] = True
    if card.id:
        members["Id"] = card.id
    if card.covers:
        members["BlockingMyselfCardIds"] = card.covers
    if card.special_covers:
        members["SpecialCoveredIds"] = card.special_covers
    if (ice := card.word("ice")) is not None:
        kind, strength = amounts(ice)[:2]
        members["IceId"], members["IceStrength"] = number(kind, "the ice"), count(strength, "the strength")
    if (group := card.word("group")) is not None:
        members["IceGroupId"] = number(group, "the group")
    if card.word("flame") is not None:
        members["FlameStrength"] = 1
    if card.word("burning") is not None:
        members["FlameStrength"] = 2
    if card.word("face") is not None or not card.is_value():  # special cards are known from the start
        members["IsFrontSideAlways"] = True
    if marks:
        members["IsMovingCard"] = True
        members["markedCardDefinations"] = marks
    view = {"PosX": card.x, "PosY": card.y, "DrawingOrder": card.id, "Rotation": card.turn}
    members["View"] = {name: value for name, value in view.items() if value}
    if (curtain := card.word("curtain")) is not None:
        members["Curtain"] = look_up(CURTAINS, curtain, "curtain")
    if card.dealt:
        members["Cards"] = [document(dealt) for dealt in card.dealt]
    members.update(own)
    return members
