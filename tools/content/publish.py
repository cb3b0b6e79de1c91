#!/usr/bin/env python3
"""Makes the files from which players get new content without a new program.

    publish.py content served

README.md beside this file says what stands in `content`, and what to do with `served`.
"""
import hashlib, json, pathlib, sys, tempfile
from content import ASSETS, NEW, Content, pack

# A game refuses a catalogue that goes beyond: src/engine/assets/Catalogue.h, and MaxPixels in src/engine/render/Picture.h.
MB = 1 << 20
LARGEST_PAGE, MOST_PIXELS, ALL_PAGES, LARGEST_CATALOGUE = 16 * MB, 16 * MB, 256 * MB, 4 * MB


def skin(picture):
    """Each has pages of its own, so that a corrected one costs players only those."""
    *folders, _ = picture["name"].split("/")
    return (pack.is_soft(picture), *folders[:2])


def named(content, ending):
    return hashlib.md5(content).hexdigest() + ending


def small(value):
    """Without the ".0" of whole numbers."""
    if isinstance(value, list):
        return [small(entry) for entry in value]
    return int(value) if isinstance(value, float) and value.is_integer() else value


def draw(content, scratch):
    """The pages by their files' names, and what the catalogue says of them and of the pictures."""
    files = {}
    drawn = pack.draw_all(content.folder / "art", content.shown, pack.read_palette(ASSETS / "styles/palette.json"), scratch / "cache")
    for picture in drawn:
        picture["alone"] = picture["name"] in content.textures
    atlases, sprites = pack.write_pages(drawn, scratch, skin)
    for i, atlas in enumerate(atlases):
        page = (scratch / atlas["file"]).read_bytes()
        if len(page) > LARGEST_PAGE or atlas["width"] * atlas["height"] > MOST_PIXELS:
            name = next(sprite["name"] for sprite in sprites if sprite["atlas"] == i)
            content.fault(content.shown[name][0], "too large to be fetched; lower its data-density")
        atlas |= {"file": named(page, ".z"), "size": len(page)}
        files[atlas["file"]] = page
    for sprite in sprites:
        sprite |= {name: small(value) for name, value in sprite.items()} | {"name": NEW + sprite["name"]}
    return files, {"atlases": atlases, "sprites": sprites}


def last_catalogue(served):
    """What players have today."""
    newest = served / "newest.json"
    try:
        if newest.is_file():
            return json.loads((served / json.loads(newest.read_bytes())["catalogue"]).read_bytes())
    except (OSError, ValueError):
        print(f"{newest}: the catalogue that it names can't be read, so nothing tells what players lose", file=sys.stderr)
    return {"assets": [], "data": {}}


def make(folder, last):
    """All files by their names, each after those that it names. Nothing is made of a folder with a fault."""
    content = Content(folder, last)
    files, pictures = {}, {}
    with tempfile.TemporaryDirectory() as scratch:
        try:
            files, pictures = draw(content, pathlib.Path(scratch))
        except pack.Refused as refusal:
            content.faults.append(str(refusal))
    catalogue = json.dumps({"assets": content.assets, **pictures, "data": content.data}, separators=(",", ":"), ensure_ascii=False)
    catalogue = catalogue.encode()
    if sum(map(len, files.values())) > ALL_PAGES or len(catalogue) > LARGEST_CATALOGUE:
        content.fault(folder, f"more than {ALL_PAGES // MB} MB of pictures, or {LARGEST_CATALOGUE // MB} MB of tables")
    for doubt in content.doubts:
        print(doubt, file=sys.stderr)
    if content.faults:
        raise pack.Refused("\n".join(content.faults))
    name = named(catalogue, ".json")
    return files | {name: catalogue, "newest.json": json.dumps({"catalogue": name}, separators=(",", ":")).encode()}


def write(path, content):
    """A player who reads it meanwhile gets the old file or the new one."""
    part = path.with_suffix(".part")
    try:
        part.write_bytes(content)
        part.rename(path)
    finally:
        part.unlink(missing_ok=True)


def main():
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    folder, served = map(pathlib.Path, sys.argv[1:])
    try:
        files = make(folder, last_catalogue(served))
        served.mkdir(parents=True, exist_ok=True)
        new = {name: content for name, content in files.items()
               if not (served / name).is_file() or (served / name).read_bytes() != content}
        for name, content in new.items():
            write(served / name, content)
    except (pack.Refused, OSError) as error:
        sys.exit(f"{error}\nNothing new is served.")
    print("\n".join(f"{served / name}: {len(content)} bytes" for name, content in new.items()) or "Nothing has changed.")


if __name__ == "__main__":
    main()
