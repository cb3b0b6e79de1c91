"""The boards' shapes. Each 'o' is a card; a digit is a pile of so many. One character is half a card's width
and one line some more than half its height, so that neighbouring lines overlap. Every picture is symmetric."""

import functools
import math

PICTURES = """
peaks
  o   o   o
 o o o o o o
o o o o o o o

pyramid
     o
    o o
   o o o
  o o o o
 o o o o o
o o o o o o

diamond
    o
   o o
  o o o
 o o o o
o o o o o
 o o o o
  o o o
   o o
    o

heart
  o o   o o
 o o o o o o
  o o o o o
   o o o o
    o o o
     o o
      o

hourglass
o o o o o
 o o o o
  o o o
   o o
    o
   o o
  o o o
 o o o o
o o o o o

butterfly
o o       o o
 o o  o  o o
  o o o o o
 o o  o  o o
o o       o o

crown
o     o     o
 o   o o   o
o o o o o o o
 o o o o o o

fir
    o
   o o
  o o o
   o o
  o o o
 o o o o
o o o o o
    o
    o

house
     o
    o o
   o o o
  o o o o
 o o o o o
  o     o
  o  o  o
  o  o  o

lantern
    o
  o o o
 o o o o
o o o o o
 o o o o
  o o o
    o
   o o

arch
   o o o o
  o o o o o
 o o     o o
o o       o o
 o         o
o o       o o

ring
    o o o
   o o o o
  o       o
 o o     o o
  o       o
   o o o o
    o o o

cross
     o
    o o
     o
 o o o o o
o o o o o o
 o o o o o
     o
    o o
     o

saltire
o o     o o
 o o   o o
  o o o o
   o o o
  o o o o
 o o   o o
o o     o o

mushroom
    o o o
   o o o o
  o o o o o
 o o o o o o
     o o
      o
     o o

umbrella
      o
    o o o
  o o o o o
 o o o o o o
o     o     o
      o
      o
     o o

boat
      o
     o o
    o o o
      o
o o o o o o o
 o o o o o o
  o o o o o

bell
     o
    o o
   o o o
  o o o o
 o o o o o
o o o o o o
     o

anchor
      o
     o o
   o  o  o
      o
o     o     o
 o   o o   o
  o o o o o
    o o o

star
      o
     o o
o o o o o o o
 o o o o o o
   o o o o
  o o   o o
 o         o

tulip
o   o   o
 o o o o
o o o o o
 o o o o
  o o o
    o
  o o o
    o

cat
o o     o o
 o o o o o
o o o o o o
 o o o o o
  o o o o
   o o o

moth
o           o
 o o  o  o o
  o o o o o
 o o o o o o
o o   o   o o
 o         o

goblet
o o o o o o
 o o o o o
  o o o o
   o o o
     o
    o o
   o o o

temple
      o
    o o o
  o o o o o
o o o o o o o
  o   o   o
  o   o   o
 o o o o o o

waves
o   o   o   o
 o o o o o o
  o   o   o
o   o   o   o
 o o o o o o
  o   o   o

meadow
o o o o o o
 o o o o o
o o o o o o
 o o o o o

arrow
     o
    o o
   o o o
  o o o o
 o o o o o
    o o
     o
    o o
     o

spade
     o
    o o
   o o o
  o o o o
 o o o o o
o o o o o o
 o   o   o
    o o

clover
     o o
    o o o
     o o
 o o     o o
o o o o o o o
 o o  o  o o
      o
     o o

windows
o o   o o
 o     o
o o   o o

o o   o o
 o     o
o o   o o

geese
o           o
o o       o o
 o o     o o
  o o   o o
   o o o o
    o o o
     o o
      o

rabbit
  o   o
  o   o
 o o o o
o o o o o
 o o o o
  o o o

balloon
    o o o
   o o o o
  o o o o o
   o o o o
    o o o
     o o
      o
     o o

pagoda
      o
    o o o
     o o
   o o o o
    o o o
  o o o o o
    o   o
 o o o o o o

twins
  o     o
 o o   o o
o o o o o o
 o o   o o
  o     o

triplets
  o       o
 o o  o  o o
o o  o o  o o
 o o  o  o o
  o       o

smile
  o o   o o
   o     o

o           o
 o o     o o
  o o o o o
    o o o

snowflake
      o
 o   o o   o
  o   o   o
   o o o o
o o o   o o o
   o o o o
  o   o   o
 o   o o   o
      o

gate
o o o o o o o
 o o o o o o
o o       o o
 o         o
o o       o o
 o         o

bridge
      o
    o o o
  o o   o o
o o       o o
 o o o o o o
o   o   o   o

frog
 o o   o o
o o o o o o
 o o o o o
o o o o o o
 o       o
o o     o o

kite
      o
    o o o
  o o o o o
o o o o o o o
    o o o
     o o
      o
     o o
      o

ladder
o o o o o
  o   o
o o o o o
  o   o
o o o o o
  o   o
o o o o o

cup
  o  o  o
 o o o o o
o o o o o o
 o o o o o
  o o o o
  o o o o
 o o o o o

beetle
 o       o
  o o o o
 o o o o o
o o o o o o
 o o o o o
o o o o o o
  o o o o
 o       o

sun
  o   o   o
   o o o o
o o o o o o o
   o o o o
o o o o o o o
   o o o o
  o   o   o

fence
o   o   o   o
o   o   o   o
 o o o o o o
o   o   o   o
 o o o o o o
o   o   o   o

owl
o         o
 o o o o o
o o     o o
o  o o o  o
o o     o o
 o o o o o
  o o o o

piles
3   3   3   3

  3   3   3

towers
4     4     4
   4     4

pearls
   2 2 2
 2       2
2         2
 2       2
   2 2 2

chessboard
2   2   2
  2   2
2   2   2
  2   2

bouquet
 2  2  2
2  2 2  2
 o o o o
  o o o
   o o
    o

castle
2   2   2   2
o o o o o o o
 o o o o o o
o o       o o
 o         o
"""
PILE_STEP = 0.25  # how far a card of a pile lies below the one under it


def fan(count, spread, x=0.0, y=0.0, radius=2.2):
    """A hand of cards held below (x, y), the middle one on top."""
    cards = []
    for i in range(count):
        turn = (i - (count - 1) / 2) * spread
        angle = math.radians(turn)
        cards.append((x + math.sin(angle) * radius, y + math.cos(angle) * radius - radius, -turn))
    return sorted(cards, key=lambda card: -abs(card[2]))


def columns(heights, step=0.375):
    """Standing columns, each open at its lower end."""
    cards = []
    for i, height in enumerate(heights):
        x = (i - (len(heights) - 1) / 2) * 1.0
        cards += [(x, (height - 1) * step / 2 - k * step, 0.0) for k in range(height)]
    return cards


def hands():
    return fan(7, 14, 0, 1.3) + fan(5, 16, -2.3, -0.9, 1.8) + fan(5, 16, 2.3, -0.9, 1.8)


def peacock():
    return fan(9, 16, 0, 1.9, 3.2) + fan(7, 17, 0, 0.9, 2.3) + fan(5, 20, 0, -0.1, 1.5)


def rainbow():
    return fan(9, 20, 0, 1.6, 3.0) + fan(7, 22, 0, 0.6, 2.1) + [(-0.5, -1.9, 0.0), (0.5, -1.9, 0.0), (0, -1.3, 0.0)]


CURVES = {
    "hands": hands,
    "peacock": peacock,
    "rainbow": rainbow,
    "organ": lambda: columns([3, 4, 5, 6, 5, 4, 3]),
    "valley": lambda: columns([6, 4, 3, 2, 3, 4, 6]),
    "curtains": lambda: columns([5, 3, 5, 3, 5, 3, 5]),
    "garland": lambda: [(x * 1.0, abs(x) * 0.375 - 0.8 - k * 0.375, 0.0) for k in range(4) for x in range(-3, 4)],
    "arrowhead": lambda: [(x * 1.0, 0.9 - abs(x) * 0.375 - k * 0.375, 0.0) for k in range(4) for x in range(-3, 4)],
}


def place(lines):
    """(x, y, turn, rank in its pile) of every card in a picture."""
    width = max(len(line) for line in lines)
    step = 0.75 if len(lines) <= 10 else 0.625  # a phone has room in height
    cards = []
    for row, line in enumerate(lines):
        for column, mark in enumerate(line):
            for rank in range(1 if mark == "o" else int(mark) if mark.isdigit() else 0):
                x = (column - (width - 1) / 2) / 2
                cards.append((x, -row * step - rank * PILE_STEP, 0.0, rank))
    return cards


@functools.cache
def all_shapes():
    shapes = {}
    for block in PICTURES.strip("\n").split("\n\n"):
        lines = block.split("\n")
        if lines[0].isalpha() and lines[0] != "o":
            name = lines.pop(0)
            shapes[name] = lines
        else:  # a picture with an empty line in it
            shapes[name] += [""] + lines
    shapes = {name: place(lines) for name, lines in shapes.items()}
    shapes |= {name: [(x, y, turn, 0) for x, y, turn in make()] for name, make in CURVES.items()}
    return {name: centred(cards) for name, cards in shapes.items()}


def centred(cards):
    middle = [(min(card[i] for card in cards) + max(card[i] for card in cards)) / 2 for i in (0, 1)]
    eighth = lambda value: round(value * 8) / 8  # exact in binary, so that distances stay exact
    return [(eighth(x - middle[0]), eighth(y - middle[1]), round(turn), rank) for x, y, turn, rank in cards]
