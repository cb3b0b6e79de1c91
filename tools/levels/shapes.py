"""The drawn boards that new levels start from: a name and its lines, as `layout.py` reads them."""
import functools
import pathlib


@functools.cache
def all_shapes():
    shapes = {}
    for block in (pathlib.Path(__file__).parent / "shapes.txt").read_text().strip("\n").split("\n\n"):
        name, *lines = block.split("\n")
        shapes[name] = lines
    return shapes
