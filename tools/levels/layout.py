"""Where the cards of a board lie. A board is a list of lines, drawn as the player sees it:

      o
     o o        a character is half a card's width, a line some more than half its height
    3 a 3       a digit is a pile of so many; other letters are explained beside the board
    rows 0 -2 step 0.5 turn 20 up              another picture, here around (0, -2) and turned against the clock
    arc 0 1 2.5 -60 to 60 upright: o o a o o   cards on a part of a circle: middle, radius, angles from the top

What comes later in the list lies on top. Within a picture it goes by the order: `down` (the lower rows lie on
top), `up`, `out`, `in`, `sides` or `middle`. On an arc the middle lies on top, or with `ends` the ends.
"""
import math
import re
from dataclasses import dataclass

ROW_STEP, PILE_STEP = 0.75, 0.25
ORDERS = {
    "down": lambda x, y: -y, "up": lambda x, y: y, "out": lambda x, y: x * x + y * y, "in": lambda x, y: -x * x - y * y,
    "sides": lambda x, y: abs(x), "middle": lambda x, y: -abs(x),
}
NUMBER = r"(-?\d+(?:\.\d+)?)"
ROWS = re.compile(rf"rows {NUMBER} {NUMBER}(?: step {NUMBER})?(?: turn {NUMBER})?(?: ({'|'.join(ORDERS)}))?")
ARC = re.compile(rf"arc {NUMBER} {NUMBER} {NUMBER} {NUMBER} to {NUMBER}( upright)?( ends)?: *(.+)")


class Fault(Exception):
    """Something in a source that a person has to mend."""


@dataclass
class Place:
    x: float
    y: float
    turn: float  # degrees, against the clock
    mark: str
    line: int  # where it stands in the source
    column: int
    pile: int = 1  # 1 or -1: whether a pile grows downwards or upwards


def places(lines):
    """All marks of a board, the lowest first, around its middle; and where that middle is in the source."""
    out, picture, head = [], [], ("0", "0", None, None, None)
    for number, line in enumerate(lines):
        if re.match(r"(rows|arc)\b", line):
            out += _picture(picture, *head)
            picture, head = [], ("0", "0", None, None, None)
            if rows := ROWS.fullmatch(line):
                head = rows.groups()
            elif arc := ARC.fullmatch(line):
                out += _arc(number, *arc.groups())
            else:
                raise Fault(f"cannot read '{line}'")
        else:
            picture.append((number, line))
    out += _picture(picture, *head)
    if not out:
        raise Fault("a board without cards")
    middle = []
    for axis in ("x", "y"):
        values = [getattr(place, axis) for place in out]
        middle.append((min(values) + max(values)) / 2)
        for place in out:
            setattr(place, axis, round(getattr(place, axis) - middle[-1], 3))
    return out, middle


def _picture(lines, x, y, step, turn, order):
    marks = [(column, row, number, mark) for row, (number, line) in enumerate(lines)
             for column, mark in enumerate(line) if mark not in " ."]
    if not marks:
        return []
    for a, b in zip(marks, marks[1:]):
        if a[1] == b[1] and b[0] - a[0] < 2:
            raise Fault(f"'{lines[a[1]][1]}' needs a blank between two cards")
    step, key = float(step or ROW_STEP), ORDERS[order or "down"]
    left, right = min(m[0] for m in marks), max(m[0] for m in marks)
    bottom = max(m[1] for m in marks)
    found = [Place((column - (left + right) / 2) / 2, (bottom / 2 - row) * step, 0, mark, number, column, -1 if order == "up" else 1)
             for column, row, number, mark in marks]
    found.sort(key=lambda p: (round(key(p.x, p.y), 3), -p.y, abs(p.x), p.x))
    turn = float(turn or 0)
    c, s = math.cos(math.radians(turn)), math.sin(math.radians(turn))
    for place in found:
        place.x, place.y = float(x) + c * place.x - s * place.y, float(y) + s * place.x + c * place.y
        place.turn = turn
    return found


def _arc(number, x, y, radius, first, last, upright, ends, marks):
    marks = marks.split()
    found = []
    for i, mark in enumerate(marks):
        share = i / (len(marks) - 1) if len(marks) > 1 else 0.5
        angle = float(first) + (float(last) - float(first)) * share
        turn = 0 if upright else (90 - angle) % 180 - 90  # no card stands on its head
        found.append(Place(float(x) + math.sin(math.radians(angle)) * float(radius), float(y) + math.cos(math.radians(angle)) * float(radius),
                           round(turn, 1), mark, number, i))
    middle = (len(marks) - 1) / 2
    return sorted(found, key=lambda p: (abs(p.column - middle) * (1 if ends else -1), p.column))
