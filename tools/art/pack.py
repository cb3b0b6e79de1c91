#!/usr/bin/env python3
"""Draws the SVGs of a folder and packs them into atlases.

    pack.py assets/art assets/styles/palette.json build/packed/art

README.md beside this file says what an SVG may contain. Each picture is drawn by librsvg in a process of its
own and kept in the output's cache folder until it or a colour it uses changes.
"""
import ctypes, hashlib, json, multiprocessing, os, pathlib, re, sys, zlib
from xml.parsers import expat

PAGE = 2048
LEVEL = {"cards", "particles", "props", "suits"}  # a draw call takes four pages, so those of a level share few
EVERYWHERE = {"avatars", "frames", "goods", "icons", "inline", "level", "map", "ui"}
SHAPES = pathlib.Path(__file__).resolve().parents[2] / "assets/art"  # where pictures of other folders find shapes, too
MARGIN = 4  # pixels around each picture that repeat its edge, for smaller versions of the atlas
VERSION = b"2"  # raise it when the same SVG comes out differently


class Refused(Exception):
    pass


def text_of(path):
    try:
        return path.read_text("utf-8-sig")  # some editors begin a file with a mark
    except UnicodeDecodeError:
        raise Refused(f"{path}: this is no text in UTF-8") from None


def read_json(path):
    """Comments are allowed, as in all files that people write; a name that stands there twice is refused."""
    def unique(members):
        names = [name for name, _ in members]
        if len(set(names)) < len(names):
            raise Refused(f'{path}: "{max(names, key=names.count)}" stands there twice')
        return dict(members)
    comment = re.compile(r'("(?:\\.|[^"\\\n])*")|//[^\n]*|/\*.*?\*/', re.S)
    text = comment.sub(lambda found: found[1] or re.sub(r"[^\n]", " ", found[0]), text_of(path))
    try:
        return json.loads(text, object_pairs_hook=unique)
    except json.JSONDecodeError as error:
        raise Refused(f"{path}:{error.lineno}: {error.msg}") from None


def read_palette(path):
    palette = read_json(path)
    for name, colour in palette.items():
        if not re.fullmatch(r"#([0-9a-fA-F]{2}){3,4}", str(colour)):
            raise Refused(f'{path}: "{name}" is "{colour}", but colours are #rrggbb or #rrggbbaa')
    return palette


# As an attribute or in a style. Comments match, too, so that nothing in them is taken for one.
COLOUR = re.compile(r"""<!--.*?-->|(?<![\w:-])(fill|stroke|stop-color|flood-color|lighting-color|color)(\s*=\s*["']|\s*:\s*)([^"';]*)""", re.S)


def paint(svg, palette, path):
    """Palette names become colours; any other colour is refused, so that restyling means editing the palette."""
    def replace(found):
        name = found[1] and found[3].strip()
        if name in (None, "none", "currentColor") or name.startswith("url("):
            return found[0]
        parts = name.split("/")
        if parts[0] not in palette or len(parts) > 2:
            same = next((f', but "{known}" is the same' for known, colour in palette.items() if colour == name.lower()), "")
            raise Refused(f'{place_of(found, path)}: "{name}" is no colour of the palette{same}')
        colour = palette[parts[0]]
        if len(parts) == 2:  # "gold/50" is half transparent
            alpha = int(colour[7:9] or "ff", 16) * int(parts[1]) // 100
            colour = f"{colour[:7]}{alpha:02x}"
        return found[1] + found[2] + colour
    return COLOUR.sub(replace, svg)


def place_of(found, path):
    return f"{path}:{found.string.count(chr(10), 0, found.start()) + 1}"


def attribute(svg, name, default=None):
    found = re.search(rf'<svg\b[^>]*?\s{name}="([^"]*)"', svg, re.S)
    return found[1] if found else default


def namespaces(svg):
    """For who puts the inside of a picture elsewhere."""
    return "".join(re.findall(r'\sxmlns:\w+="[^"]*"', re.search(r"<svg\b[^>]*>", svg)[0]))


def versions(svg, path):
    """What each version of a picture adds to its name, and the words it puts in place of {names}."""
    found = [("", {})]
    for group in filter(None, (attribute(svg, "data-versions") or "").split("|")):
        choices = []
        for choice in group.split(";"):
            name, _, words = choice.partition(":")
            if not all("=" in word for word in words.split()):
                raise Refused(f"{path}: data-versions wants \"name: word=value ...\", not \"{choice.strip()}\"")
            name = name.strip()  # one without a name is the plain picture
            choices.append((name and "-" + name, dict(word.split("=", 1) for word in words.split())))
        found = [(name + more, words | added) for name, words in found for more, added in choices]
    return found


USE = re.compile(r'<use\b([^>]*?)\s(?:xlink:)?href="([^"#]+\.svg)"([^>]*?)(?:/>|>\s*</use>)')
GUIDES = re.compile(r"<(\w+:namedview)\b[^>]*?(?:/>|>.*?</\1>)", re.S)  # of drawing programs, also their grids
LOST = re.compile(r"""<!--.*?-->|<(style|text|flowRoot|image)\b|href\s*=\s*["'](?!\#)([^"']*)""", re.S)
INSTEAD = {"style": "give each shape its own colours", "image": "draw it with shapes",
           "text": "make paths of the letters", "flowRoot": "make paths of the letters"}


def without(pattern, svg):
    """Keeps the lines, so that errors name the right one."""
    return pattern.sub(lambda found: "\n" * found[0].count("\n"), svg)


def refuse_lost(svg, path):
    """What a drawing program shows, and this one would leave out or draw otherwise."""
    for found in LOST.finditer(without(USE, svg)):
        if found[1]:
            raise Refused(f"{place_of(found, path)}: <{found[1]}> isn't drawn; {INSTEAD[found[1]]}")
        if found[2] is not None:
            raise Refused(f'{place_of(found, path)}: "{found[2]}" isn\'t drawn; only <use href="folder/picture.svg"/> takes a file')


def read(source, path, words, palette, depth=0):
    """The text of a picture with its words and colours in place and other pictures put in where it uses them."""
    if depth > 8:
        raise Refused(f"{path}: it uses itself")
    svg = text_of(path)
    try:  # here, as librsvg would only name the pictures that use this one
        expat.ParserCreate().Parse(svg, True)
    except expat.ExpatError as error:
        raise Refused(f"{path}:{error.lineno}: {expat.ErrorString(error.code)}") from None
    svg = without(GUIDES, svg)
    refuse_lost(svg, path)
    if depth:  # a picture that is used is its first version where the user says nothing
        words = versions(svg, path)[0][1] | words
    svg = re.sub(r"\{(\w+)\}", lambda found: words.get(found[1], found[0]), svg)
    svg = paint(svg, palette, path)
    count = 0

    def put(found):
        nonlocal count
        count += 1
        given = re.search(r'\sdata-words="([^"]*)"', found[0])
        given = dict(word.split("=", 1) for word in given[1].split()) if given else {}
        used = next((art / found[2] for art in (source, SHAPES) if (art / found[2]).is_file()), None)
        if not used:
            raise Refused(f'{place_of(found, path)}: there is no picture "{found[2]}"')
        inner = read(source, used, words | given, palette, depth + 1)
        own = f"p{depth}-{count}-"
        inner = re.sub(r'''(\sid="|url\(['"]?#|href="#)''', lambda mark: mark[0] + own, inner)
        view = attribute(inner, "viewBox", "")
        width, height = numbers(view, 4, used, "viewBox")[2:]
        place, rest = {"x": "0", "y": "0", "width": f"{width:g}", "height": f"{height:g}"}, []
        for name, value in re.findall(r'([\w-]+)="([^"]*)"', found[1] + found[3]):
            if name in place:
                place[name] = value
            elif name != "data-words":
                rest.append(f'{name}="{value}"')
        place = " ".join(f'{name}="{value}"' for name, value in place.items())
        body = re.search(r"<svg\b[^>]*>(.*)</svg>", inner, re.S)[1]
        return f'<g {" ".join(rest)}><svg {place} viewBox="{view}"{namespaces(inner)} overflow="visible">{body}</svg></g>'
    return USE.sub(put, svg)


def numbers(text, count, path, name):
    parts = [float(part) for part in text.replace(",", " ").split()]
    if len(parts) == 1:
        parts *= count
    if len(parts) != count:
        raise Refused(f"{path}: {name} needs {count} numbers")
    return parts


class Rectangle(ctypes.Structure):
    _fields_ = [(name, ctypes.c_double) for name in ("x", "y", "width", "height")]


class Error(ctypes.Structure):
    _fields_ = [("domain", ctypes.c_uint32), ("code", ctypes.c_int), ("message", ctypes.c_char_p)]


def library(name, *calls):
    loaded = ctypes.CDLL(name)
    for call, result, *arguments in calls:
        getattr(loaded, call).restype = result
        getattr(loaded, call).argtypes = arguments
    return loaded


def rasterise(svg, width, height, path):
    """Premultiplied red, green, blue, alpha."""
    pointer = ctypes.c_void_p
    cairo = library("libcairo.so.2",
                    ("cairo_image_surface_create", pointer, ctypes.c_int, ctypes.c_int, ctypes.c_int),
                    ("cairo_create", pointer, pointer), ("cairo_destroy", None, pointer),
                    ("cairo_surface_flush", None, pointer), ("cairo_surface_destroy", None, pointer),
                    ("cairo_image_surface_get_data", pointer, pointer),
                    ("cairo_image_surface_get_stride", ctypes.c_int, pointer))
    rsvg = library("librsvg-2.so.2",
                   ("rsvg_handle_new_from_data", pointer, ctypes.c_char_p, ctypes.c_size_t, pointer),
                   ("rsvg_handle_render_document", ctypes.c_int, pointer, pointer, pointer, pointer))
    data = svg.encode()
    error = ctypes.POINTER(Error)()
    handle = rsvg.rsvg_handle_new_from_data(data, len(data), ctypes.byref(error))
    if not handle:
        raise Refused(f"{path}: {error.contents.message.decode()}")
    surface = cairo.cairo_image_surface_create(0, width, height)
    context = cairo.cairo_create(surface)
    area = Rectangle(0, 0, width, height)
    if not rsvg.rsvg_handle_render_document(handle, context, ctypes.byref(area), ctypes.byref(error)):
        raise Refused(f"{path}: {error.contents.message.decode()}")
    cairo.cairo_surface_flush(surface)
    stride = cairo.cairo_image_surface_get_stride(surface)
    pixels = bytearray(ctypes.string_at(cairo.cairo_image_surface_get_data(surface), stride * height))
    cairo.cairo_destroy(context)
    cairo.cairo_surface_destroy(surface)
    pixels[0::4], pixels[2::4] = pixels[2::4], pixels[0::4]  # cairo keeps blue first
    return bytes(pixels)


def draw(job):
    source, path, name, words, palette, cache = job
    try:
        svg = read(source, path, words, palette)
        view = attribute(svg, "viewBox")
        if not view:
            raise Refused(f"{path}: the svg element needs a viewBox")
        left, top, width, height = numbers(view, 4, path, "viewBox")
        density = float(attribute(svg, "data-density", "1"))
        across, down = max(1, round(width * density)), max(1, round(height * density))
        if max(across, down) > 2 * PAGE:
            raise Refused(f"{path}: {across} x {down} pixels are too many; lower its data-density")
        pivot = numbers(attribute(svg, "data-pivot", "0.5 0.5"), 2, path, "data-pivot")
        border = numbers(attribute(svg, "data-border", "0"), 4, path, "data-border")
        kept = cache / (hashlib.sha256(VERSION + svg.encode()).hexdigest()[:32] + ".z")
        if not kept.exists():
            # Without its own size the picture fills the area it is given.
            head = re.search(r"<svg\b[^>]*>", svg, re.S)
            plain = re.sub(r'\s(width|height)="[^"]*"', "", head[0])
            pixels = rasterise(svg.replace(head[0], plain, 1), across, down, path)
            part = kept.with_suffix(f".{os.getpid()}")
            part.write_bytes(zlib.compress(pixels, 1))
            part.rename(kept)
        return {"name": name, "width": across, "height": down, "pixels": kept,
                "size": [width, height], "pivot": pivot, "border": border,
                "pixelsPerUnit": float(attribute(svg, "data-pixels-per-unit", "100"))}
    except Refused as refusal:
        return str(refusal)
    except Exception as failure:
        return f"{path}: {failure}"


class Page:
    """Fills from the top: `steps` holds how far down each stretch [x, width, y] is taken."""

    def __init__(self, width, height):
        self.width, self.height = width, height
        self.steps = [[0, width, 0]]

    def find(self, width, height):
        best = None
        for i, (x, _, _) in enumerate(self.steps):
            if x + width > self.width:
                break
            y = max(step[2] for step in self.steps[i:] if step[0] < x + width)
            if y + height <= self.height and (best is None or (y, x) < best):
                best = (y, x)
        return best

    def take(self, x, y, width, height):
        steps = []
        for left, length, depth in self.steps:
            if left < x:
                steps.append([left, min(length, x - left), depth])
            if left + length > x + width:
                start = max(left, x + width)
                steps.append([start, left + length - start, depth])
        self.steps = sorted(steps + [[x, width, y + height]])

    def put(self, picture):
        """False when there is no room."""
        width, height = picture["width"] + 2 * MARGIN, picture["height"] + 2 * MARGIN
        spot = self.find(width, height)
        if spot:
            y, x = spot
            self.take(x, y, width, height)
            picture.update(x=x + MARGIN, y=y + MARGIN)
        return spot is not None


def is_soft(picture):
    """Large with few pixels: small screens need their page whole (SpriteLibrary), and all others at half its size."""
    return picture["width"] > 300 and picture["width"] / picture["size"][0] * picture["pixelsPerUnit"] < 90


def group(picture):
    """Pictures of one group share pages, so that a screen loads few of others: levels, all screens, one event or popup,
    one kind of chest."""
    *folders, name = picture["name"].split("/")
    folder = "/".join(folders[:2])
    if folders and folders[0] in LEVEL:
        return (0,)
    if folder in EVERYWHERE:
        return (1,)
    if folder == "social" or folders[:1] == ["skins"] and name == "icon":  # small ones among those of all screens
        return (2,)
    return (3, is_soft(picture), folder, name.split("-")[-1] if folder == "goods/chest" else "")


def place(pictures, group):
    """Gives each picture its page, x and y; large ones have pages of their own. Returns the pages' sizes."""
    pages = []  # their groups and pictures, and how full they are
    for picture in sorted(pictures, key=lambda picture: (group(picture), -picture["height"], -picture["width"], picture["name"])):
        width, height = picture["width"] + 2 * MARGIN, picture["height"] + 2 * MARGIN
        if picture.get("alone") or max(width, height) > PAGE // 2:
            pages.append((None, [picture], Page(width, height)))
            pages[-1][2].put(picture)
            continue
        for known, inside, page in pages:
            if known == group(picture) and page.put(picture):
                inside.append(picture)
                break
        else:
            pages.append((group(picture), [picture], Page(PAGE, PAGE)))
            pages[-1][2].put(picture)
    sizes = []
    for i, (known, inside, page) in enumerate(pages):
        width, height = smallest(inside) if known else (page.width, page.height)
        page = Page(width, height)
        for picture in inside:
            page.put(picture)
            picture["page"] = i
        sizes.append({"width": width, "height": height})
    return sizes


def smallest(pictures):
    """The page that holds them all. Its sides are powers of two, so that the device can make smaller versions."""
    sizes = []
    for width in (PAGE, PAGE // 2, PAGE // 4, PAGE // 8):
        page = Page(width, PAGE)
        if all(page.put(picture) for picture in pictures):
            sizes.append((width, 1 << (max(step[2] for step in page.steps) - 1).bit_length()))
    return min(sizes, key=lambda size: size[0] * size[1])


def compose(job):
    page, pictures, target = job
    pixels = bytearray(page["width"] * page["height"] * 4)
    for picture in pictures:
        source = zlib.decompress(picture["pixels"].read_bytes())
        length = picture["width"] * 4
        for line in range(-MARGIN, picture["height"] + MARGIN):
            start = min(max(line, 0), picture["height"] - 1) * length
            row = source[start:start + length]
            row = row[:4] * MARGIN + row + row[-4:] * MARGIN
            at = ((picture["y"] + line) * page["width"] + picture["x"] - MARGIN) * 4
            pixels[at:at + len(row)] = row
    packed = zlib.compress(bytes(pixels), 6)
    if not target.exists() or target.read_bytes() != packed:
        target.write_bytes(packed)


def pictures(source):
    """The file and the words of each picture of a folder, by its name."""
    return {path.relative_to(source).with_suffix("").as_posix() + version: (path, words)
            for path in sorted(source.rglob("*.svg")) if "parts" not in path.relative_to(source).parts
            for version, words in versions(text_of(path), path)}


def draw_all(source, wanted, palette, cache):
    """Those of `pictures`. What is wrong with them is refused together."""
    cache.mkdir(parents=True, exist_ok=True)
    with workers() as pool:
        drawn = pool.map(draw, [(source, path, name, words, palette, cache) for name, (path, words) in wanted.items()],
                         chunksize=1)
    refusals = [result for result in drawn if isinstance(result, str)]
    if refusals:
        raise Refused("\n".join(dict.fromkeys(refusals)))  # many may use a wrong one
    return drawn


def write_pages(drawn, target, group=group):
    """Writes the pages as atlas-0.z and so on. Returns their part of the manifest, and that of the pictures."""
    pages = place(drawn, group)
    with workers() as pool:
        pool.map(compose, [(page, [p for p in drawn if p["page"] == i], target / f"atlas-{i}.z")
                           for i, page in enumerate(pages)])
    return ([{"file": f"atlas-{i}.z", "width": page["width"], "height": page["height"]} for i, page in enumerate(pages)],
            [{"name": p["name"], "atlas": p["page"], "area": [p["x"], p["y"], p["width"], p["height"]],
              "size": p["size"], "pivot": p["pivot"], "border": p["border"],
              "pixelsPerUnit": p["pixelsPerUnit"]} for p in drawn])


def workers():
    return multiprocessing.Pool(int(os.environ.get("ART_JOBS", os.cpu_count() or 2)))


def main():
    source, palette, target = map(pathlib.Path, sys.argv[1:4])
    cache = target / "cache"
    try:
        drawn = draw_all(source, pictures(source), read_palette(palette), cache)
    except Refused as refusal:
        sys.exit(str(refusal))
    atlases, sprites = write_pages(drawn, target)
    for old in target.glob("atlas-*.z"):
        if int(old.stem[6:]) >= len(atlases):
            old.unlink()
    used = {picture["pixels"] for picture in drawn}
    for old in cache.iterdir():
        if old not in used:
            old.unlink()
    (target / "manifest.json").write_text(json.dumps({"atlases": atlases, "sprites": sprites}, indent=1) + "\n")


if __name__ == "__main__":
    main()
