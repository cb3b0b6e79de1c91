#!/usr/bin/env python3
"""Shows pictures side by side, as large as on a phone, and again without colours.

    sheet.py /tmp/sheet.png 'cards/*' 'suits/*' [--unit 80] [--columns 12] [--ground dusk] [--no-grey]

`--unit` is how many pixels a unit of the world gets; a card is 1.53 wide.
"""
import argparse, fnmatch, pathlib, re, struct, sys, zlib
import pack

ROOT = pathlib.Path(__file__).resolve().parents[2]


def write_png(path, pixels, width, height):
    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))
    rows = b"".join(b"\0" + pixels[line * width * 4:(line + 1) * width * 4] for line in range(height))
    path.write_bytes(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">IIBBBBB", width, height, 8, 6, 0, 0, 0)) +
                     chunk(b"IDAT", zlib.compress(rows)) + chunk(b"IEND", b""))


def pictures(art, patterns, palette):
    for pattern in patterns:
        for name, (path, words) in pack.pictures(art).items():
            if fnmatch.fnmatch(name, pattern):
                yield pack.read(art, path, words, palette)


def main():
    options = argparse.ArgumentParser()
    options.add_argument("target", type=pathlib.Path)
    options.add_argument("patterns", nargs="+")
    options.add_argument("--unit", type=float, default=80)
    options.add_argument("--columns", type=int, default=12)
    options.add_argument("--ground", default="deep")
    options.add_argument("--art", type=pathlib.Path, default=ROOT / "assets/art")
    options.add_argument("--no-grey", action="store_true")
    options = options.parse_args()
    palette = pack.read_palette(ROOT / "assets/styles/palette.json")
    shapes, x, y, across, line = [], 10, 10, 0, 0
    for i, svg in enumerate(pictures(options.art, options.patterns, palette)):
        view = pack.attribute(svg, "viewBox")
        scale = options.unit / float(pack.attribute(svg, "data-pixels-per-unit", "100"))
        width, height = (round(float(size) * scale) for size in view.split()[2:])
        if i and i % options.columns == 0:
            x, y, line = 10, y + line + 10, 0
        svg = re.sub(r'''(\sid="|url\(['"]?#|href="#)''', lambda mark: mark[0] + f"s{i}-", svg)
        body = re.search(r"<svg\b[^>]*>(.*)</svg>", svg, re.S)[1]
        shapes.append(f'<svg x="{x}" y="{y}" width="{width}" height="{height}" viewBox="{view}"{pack.namespaces(svg)}>{body}</svg>')
        x, line = x + width + 10, max(line, height)
        across = max(across, x)
    if not shapes:
        raise pack.Refused("no picture has such a name: write cards/back or 'cards/*'")
    down = y + line + 10
    total = down if options.no_grey else 2 * down
    grey = "" if options.no_grey else f'<g transform="translate(0 {down})" filter="url(#grey)"><use href="#all"/></g>'
    sheet = (f'<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {across} {total}">'
             '<filter id="grey" color-interpolation-filters="sRGB"><feColorMatrix type="saturate" values="0"/></filter>'
             f'<rect width="{across}" height="{total}" fill="{palette[options.ground]}"/>'
             f'<g id="all">{"".join(shapes)}</g>{grey}</svg>')
    write_png(options.target, pack.rasterise(sheet, across, total, options.target), across, total)


if __name__ == "__main__":
    try:
        main()
    except pack.Refused as refusal:
        sys.exit(str(refusal))
