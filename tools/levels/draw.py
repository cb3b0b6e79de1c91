#!/usr/bin/env python3
"""Draws levels as an SVG sheet, to look them over.

    draw.py assets/levels/world1.json sheet.svg [columns]
"""
import sys

from cards import HEIGHT, WIDTH
from level import read_world

CELL_X, CELL_Y, SCALE = 8.2, 7.6, 40
INK = {"?": "#31708f", "wild": "#c08a1e", "thaw": "#b34747", "lock": "#6b4c9a", "key": "#6b4c9a"}


def draw(levels, columns):
    rows = -(-len(levels) // columns)
    out = [f'<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {columns * CELL_X} {rows * CELL_Y}" '
           f'width="{columns * CELL_X * SCALE}" height="{rows * CELL_Y * SCALE}" font-family="sans-serif">',
           '<rect width="100%" height="100%" fill="#12343b"/>']
    for i, level in enumerate(levels):
        left, top = (i % columns + 0.5) * CELL_X, (i // columns + 0.5) * CELL_Y
        out.append(f'<text x="{left}" y="{top - 3.35}" fill="#fff" font-size="0.4" text-anchor="middle">{i + 1} {level.name} ({len(level.cards)})</text>')
        for card in level.cards:
            ink = INK.get(card.head, "#2d6a4f" if not card.is_value() else "#31708f")
            label = " ".join([card.kind] * (card.kind != "?") + card.words)
            out.append(f'<g transform="translate({left + card.x} {top - card.y}) rotate({-card.turn})">'
                       f'<rect x="{-WIDTH / 2}" y="{-HEIGHT / 2}" width="{WIDTH}" height="{HEIGHT}" rx="0.1" fill="{"#fdf6e3" if not level.covers(card) else "#d9cfae"}" stroke="{ink}" stroke-width="0.05"/>'
                       f'<text y="0.45" font-size="0.2" fill="{ink}" text-anchor="middle">{label}</text></g>')
        for cloud in level.clouds:
            out.append(f'<rect x="{left + cloud["x"] - cloud["width"] / 2}" y="{top - cloud["y"] - cloud["height"] / 2}" width="{cloud["width"]}" height="{cloud["height"]}" rx="0.4" fill="#fff" fill-opacity="0.5"/>')
        for rope in level.ropes:
            points = " ".join(f"{left + level.cards[i].x},{top - level.cards[i].y}" for i in rope)
            out.append(f'<polyline points="{points}" fill="none" stroke="#a0522d" stroke-width="0.12"/>')
    return "\n".join(out + ["</svg>"])


if __name__ == "__main__":
    if len(sys.argv) < 3:
        sys.exit(__doc__)
    with open(sys.argv[2], "w", encoding="utf-8") as file:
        file.write(draw(read_world(sys.argv[1]), int(sys.argv[3]) if len(sys.argv) > 3 else 6))
