"""A level in the making: a drawn board whose plain cards turn into special ones, always on both sides at once."""
import math

from layout import ORDERS
from level import Board

LETTERS = {  # what a person would expect them to be; the next free letter when one is taken
    "? curtain:red": "r", "? curtain:black": "b", "? curtain:any": "a", "? ice": "i", "? only:red": "r", "? only:black": "b",
    "wild:red": "R", "wild:black": "B", "wild": "w", "wand": "W", "plus": "p", "gold": "g", "bomb": "x", "thaw": "t",
    "lock": "l", "key": "k", "die": "d", "swap": "s", "up": "u", "down": "n", "seed": "s", "vase": "v", "bear": "b", "honey": "h",
    "deck": "d", "wind": "w", "arrow": "a", "melt": "m", "gate": "g", "? flame": "f", "? rope": "r", "? rope2": "r", "? group": "i",
    "? destroys": "z", "step": "s", "?": "c",
}


class Retry(Exception):
    """The special card found no place; try another shape."""


class Draft:
    def __init__(self, lines, rng):
        self.lines, self.rng = list(lines), rng
        self.board = Board({"board": self.lines})
        self.plain = len(self.board.cards)
        self.texts = ["?"] * self.plain
        self.tags = [""] * self.plain  # cards that a rope or a cloud names stand apart from others of their kind
        self.ropes, self.clouds, self.extra, self.stock = [], {}, [], []
        cards = self.board.cards
        at = {(round(c.x, 1), round(c.y, 1), round(c.turn)): c.id for c in cards}
        self.mirrored = [at.get((round(-c.x, 1) + 0.0, round(c.y, 1), round(-c.turn) + 0)) for c in cards]
        if self.mirrored.count(None) > self.plain // 4:  # a shape that lies on its side
            self.mirrored = [at.get((round(c.x, 1), round(-c.y, 1) + 0.0, round(-c.turn) + 0)) for c in cards]
        self.look()

    def look(self):
        cards = self.board.cards
        self.above = [self.board.above(card) for card in cards]
        self.below = [{i for i, above in enumerate(self.above) if card.id in above} for card in cards]
        self.depth = [0] * len(cards)  # how many cards must go first, at least
        for i in range(len(cards) - 1, -1, -1):
            self.depth[i] = 1 + max((self.depth[c] for c in self.board.covers(cards[i]) if c < len(cards)), default=-1)

    def is_free(self, i):
        return self.texts[i] == "?" and not self.tags[i]

    def can_be_named(self, i):
        """Ropes and clouds name cards by their letter, which stands for a whole pile."""
        place = self.board.places_of[i]
        return self.is_free(i) and self.board.places_of.count(place) == 1

    def pair(self, depth, also=lambda a, b: True):
        """Two mirrored plain cards at one of the given depths; on a shape without mirrored ones any two."""
        free = [i for i in range(self.plain) if self.is_free(i) and self.depth[i] in depth]
        found = [(i, self.mirrored[i]) for i in free if self.mirrored[i] in free and self.mirrored[i] > i]
        if not found and self.mirrored.count(None) > self.plain // 4:
            found = [(a, b) for a in free for b in free if a < b]
        found = [(a, b) for a, b in found if also(a, b)]
        if not found:
            raise Retry
        return self.rng.choice(found)

    def middle(self, depth, also=lambda i: True):
        """One plain card on the middle line."""
        found = [i for i in range(self.plain) if self.is_free(i) and self.depth[i] in depth and self.mirrored[i] == i and also(i)]
        if not found:
            raise Retry
        return (self.rng.choice(found),)

    def some(self, depth, also=lambda i: True):
        """One card in the middle, or two mirrored ones."""
        try:
            return self.middle(depth, also)
        except Retry:
            return self.pair(depth, lambda a, b: also(a) and also(b))

    def set(self, places, texts):
        for n, i in enumerate(places):
            self.texts[i] = texts[n % len(texts)]

    def distance(self, a, b):
        a, b = self.board.cards[a], self.board.cards[b]
        return math.hypot(a.x - b.x, a.y - b.y)

    def apart(self, places, others):
        """Whether none of them must go before another."""
        return not any(a in self.above[b] or b in self.above[a] for a in places for b in others)

    def source(self):
        """The board's members in a level source."""
        lines = [list(line) if not line.startswith("arc") else line.split(": ")[0:1] + line.split(": ")[1].split() for line in self.lines]
        letters, used, piles = {}, set(), {}
        for card, text, tag in zip(self.board.cards, self.texts, self.tags):
            place = self.board.places_of[card.id]
            piles.setdefault((place.line, place.column), []).append((text, tag))
        for (line, column), pile in sorted(piles.items()):
            text, tag = " / ".join(text for text, _ in pile), "".join(tag for _, tag in pile)
            if tag or text != " / ".join(["?"] * len(pile)):
                if (text, tag) not in letters:
                    letters[text, tag] = self._letter(text, used)
                    used.add(letters[text, tag])
                letter = letters[text, tag]
            else:
                letter = "o" if len(pile) == 1 else str(len(pile))
            lines[line][column + (1 if self.lines[line].startswith("arc") else 0)] = letter
        source = {"board": ["".join(line) if not old.startswith("arc") else f"{line[0]}: {' '.join(line[1:])}" for line, old in zip(lines, self.lines)]}
        for head, text in self.extra:
            letter = self._letter(text, used)
            used.add(letter)
            letters[text, ""] = letter
            source["board"] += [head, letter]
        if letters:
            source["cards"] = {letter: text for (text, _), letter in letters.items()}
        tagged = {tag: letter for (_, tag), letter in letters.items() if tag}
        if self.stock:
            source["stock"] = self.stock
        if self.ropes:
            source["ropes"] = [tagged[tag] for tag in self.ropes]
        if self.clouds:
            source["clouds"] = {tagged[wind]: tagged[cloud] for wind, cloud in self.clouds.items()}
        return source

    @staticmethod
    def _letter(text, used):
        text = text.split(" / ")[-1]
        head, *words = text.split()
        if head[0].isupper() or head[0].isdigit():  # a face
            return next(c for c in "abcdefghijklmnpqrstuvwxyz" if c not in used)
        whole = f"? {words[0]}" if words else head
        wishes = [LETTERS.get(whole), LETTERS.get(whole.partition(":")[0]), *(c for c in whole if c.isalpha()), *"abcdefghijklmnpqrstuvwxyzABCDEFGHIJKLMNPQRSTUVWXYZ"]
        return next(c for c in wishes if c and c not in used and c not in "oO")


def with_order(lines, order):
    """The same picture with other cards on top."""
    if order not in ORDERS or lines[0].startswith(("rows", "arc")):
        return lines
    return [f"rows 0 0 {order}", *lines] if order != "down" else lines
