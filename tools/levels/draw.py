#!/usr/bin/env python3
"""Draws levels as an SVG sheet, to look them over: what is open at the start is light.

    draw.py assets/levels/world1.json sheet.svg [columns [first-last]]
    draw.py --shapes sheet.svg [columns [first-last]]
"""
import sys

from cards import HEIGHT, WIDTH
from level import Level, read_world
from shapes import all_shapes

CELL_X, CELL_Y, SCALE = 7.6, 9.4, 40
INK = {"wild": "#c08a1e", "thaw": "#b34747", "lock": "#6b4c9a", "key": "#6b4c9a"}
PAPER = {"curtain": "#e8a5a5", "ice": "#bfe4f2", "group": "#bfe4f2", "flame": "#ffb26b", "burning": "#ff8a3d", "rope": "#d8b58a", "rope2": "#b98d5a", "only": "#e3c8f0"}


def draw_board(board, left, top, title, out):
    out.append(f'<text x="{left}" y="{top - 4.3}" fill="#fff" font-size="0.36" text-anchor="middle">{title} ({len(board.cards)})</text>')
    for card in board.cards:
        ink = INK.get(card.head, "#31708f" if card.is_value() else "#2d6a4f")
        paper = next((PAPER[word] for word in PAPER if card.word(word) is not None), "#fdf6e3" if card.is_value() else "#c9e8c0")
        shade = "" if not board.covers(card) else f'<rect x="{-WIDTH / 2}" y="{-HEIGHT / 2}" width="{WIDTH}" height="{HEIGHT}" rx="0.1" fill="#10222a" fill-opacity="0.22"/>'
        lines = [card.kind] * (card.kind != "?") + card.words
        words = "".join(f'<text y="{-0.42 + 0.2 * i}" font-size="0.19" fill="#222" text-anchor="middle">{text[:11]}</text>'
                        f'<text y="{0.55 - 0.2 * i}" font-size="0.19" fill="#222" text-anchor="middle">{text[:11]}</text>' for i, text in enumerate(lines))
        out.append(f'<g transform="translate({left + card.x} {top - card.y}) rotate({-card.turn})">'
                   f'<rect x="{-WIDTH / 2}" y="{-HEIGHT / 2}" width="{WIDTH}" height="{HEIGHT}" rx="0.1" fill="{paper}" stroke="{ink}" stroke-width="0.05"/>'
                   f'{shade}{words}</g>')
    for cloud in board.clouds:
        out.append(f'<rect x="{left + cloud["x"] - cloud["width"] / 2}" y="{top - cloud["y"] - cloud["height"] / 2}" width="{cloud["width"]}" height="{cloud["height"]}" rx="0.4" fill="#fff" fill-opacity="0.5"/>')
    for rope in board.ropes:
        points = " ".join(f"{left + board.cards[i].x},{top - board.cards[i].y}" for i in rope)
        out.append(f'<polyline points="{points}" fill="none" stroke="#a0522d" stroke-width="0.12"/>')


def draw(levels, columns, first=1):
    boards = [(f"{first + i} {level.name}" + (f" / {n + 1}" if n else ""), board) for i, level in enumerate(levels) for n, board in enumerate(level.boards)]
    rows = -(-len(boards) // columns)
    out = [f'<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {columns * CELL_X} {rows * CELL_Y}" '
           f'width="{columns * CELL_X * SCALE}" height="{rows * CELL_Y * SCALE}" font-family="sans-serif">',
           '<rect width="100%" height="100%" fill="#12343b"/>']
    for i, (title, board) in enumerate(boards):
        draw_board(board, (i % columns + 0.5) * CELL_X, (i // columns + 0.5) * CELL_Y + 0.2, title, out)
    return "\n".join(out + ["</svg>"])


def main(source, target, columns="6", part="1-999"):
    levels = [Level({"name": name, "board": lines}) for name, lines in all_shapes().items()] if source == "--shapes" else read_world(source)
    with open(target, "w", encoding="utf-8") as file:
        first, last = map(int, part.split("-"))
        file.write(draw(levels[first - 1:last], int(columns), first))


if __name__ == "__main__":
    if len(sys.argv) < 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
