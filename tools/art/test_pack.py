#!/usr/bin/env python3
"""What pack.py draws, and what it refuses with a clear reason."""
import json, pathlib, subprocess, sys, tempfile, unittest, zlib

TOOL = pathlib.Path(__file__).with_name("pack.py")


class Pack(unittest.TestCase):
    def pack(self, palette='// one colour\n{ "red": "#ff0000" }', **svgs):
        folder = pathlib.Path(self.enterContext(tempfile.TemporaryDirectory()))
        (folder / "art").mkdir()
        (folder / "palette.json").write_text(palette)
        for name, svg in svgs.items():
            (folder / "art" / f"{name}.svg").write_text(svg)
        done = subprocess.run([sys.executable, TOOL, folder / "art", folder / "palette.json", folder / "out"],
                              capture_output=True, text=True)
        return done, folder / "out"

    def test_draws_premultiplied_pixels_where_the_manifest_says(self):
        done, out = self.pack(
            big='<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30 20"><path fill="red" d="M0 0H30V20H0Z"/></svg>',
            half='<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8" data-density="2" data-border="1 2 3 4">'
                 '<rect width="8" height="8" fill="red/50"/></svg>')
        self.assertEqual(done.stderr, "")
        manifest = json.loads((out / "manifest.json").read_text())
        half = next(sprite for sprite in manifest["sprites"] if sprite["name"] == "half")
        self.assertEqual((half["size"], half["border"], half["area"][2:]), ([8, 8], [1, 2, 3, 4], [16, 16]))
        atlas = manifest["atlases"][half["atlas"]]
        pixels = zlib.decompress((out / atlas["file"]).read_bytes())
        x, y = half["area"][:2]
        for across, down in ((0, 0), (15, 15), (-1, -1)):  # the last one repeats the edge
            at = ((y + down) * atlas["width"] + x + across) * 4
            self.assertEqual(tuple(pixels[at:at + 4]), (127, 0, 0, 127))

    def test_makes_every_version_and_puts_other_pictures_in(self):
        head = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"'
        done, out = self.pack(
            dot=f'{head}><linearGradient id="a"><stop stop-color="red"/></linearGradient>'
                '<rect width="8" height="8" fill="url(#a)"/></svg>',
            card=f'{head} data-versions="l: at=0; r: at=4 | thin: share=50; full: share=100">'
                 '<use href="dot.svg" data-words="at=0" x="{at}" width="4" height="4" opacity="0.{share}"/>'
                 '<rect x="{at}" y="4" width="4" height="4" fill="red/{share}"/></svg>')
        self.assertEqual(done.stderr, "")
        manifest = json.loads((out / "manifest.json").read_text())
        sprites = {sprite["name"]: sprite for sprite in manifest["sprites"]}
        self.assertEqual(list(sprites), ["card-l-thin", "card-l-full", "card-r-thin", "card-r-full", "dot"])
        atlas = manifest["atlases"][0]
        pixels = zlib.decompress((out / atlas["file"]).read_bytes())

        def alpha(name, across, down):
            x, y = sprites[name]["area"][:2]
            return pixels[((y + down) * atlas["width"] + x + across) * 4 + 3]
        self.assertEqual([alpha("card-r-thin", *at) for at in ((1, 1), (6, 1), (6, 6))], [0, 128, 127])
        self.assertEqual([alpha("card-l-full", *at) for at in ((1, 6), (6, 6))], [255, 0])

    def test_small_screens_may_halve_all_but_large_soft_pictures(self):
        svg = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {} 100" data-density="{}"/>'
        done, out = self.pack(soft=svg.format(700, 0.5), sharp=svg.format(350, 1), small=svg.format(100, 0.5))
        self.assertEqual(done.stderr, "")
        manifest = json.loads((out / "manifest.json").read_text())
        page = {sprite["name"]: sprite["atlas"] for sprite in manifest["sprites"]}
        self.assertEqual(page["sharp"], page["small"])
        self.assertNotEqual(page["sharp"], page["soft"])
        self.assertEqual([(atlas["width"], atlas["height"]) for atlas in manifest["atlases"]], [(512, 128), (512, 64)])

    def test_draws_pictures_as_vector_programs_save_them(self):
        done, out = self.pack(
            shape="""<?xml version="1.0"?>
<svg viewBox="0 0 8 8" xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"
    xmlns:editor="urn:editor">
  <editor:namedview pagecolor="#ffffff"><grid color="#0099e5" /></editor:namedview>
  <!-- <text> fill="#00ff00" -->
  <linearGradient id="a"><stop style="stop-color:red/50;stop-opacity:1" /></linearGradient>
  <linearGradient id="b" xlink:href="#a" />
  <rect width="8" height="8" style="stroke:none;fill:url(#b)" />
</svg>""",
            user='<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" viewBox="0 0 8 8">'
                 '<use xlink:href="shape.svg"></use></svg>')
        self.assertEqual(done.stderr, "")
        manifest = json.loads((out / "manifest.json").read_text())
        pixels = zlib.decompress((out / manifest["atlases"][0]["file"]).read_bytes())
        for sprite in manifest["sprites"]:
            at = (sprite["area"][1] * manifest["atlases"][0]["width"] + sprite["area"][0]) * 4
            self.assertEqual(tuple(pixels[at:at + 4]), (127, 0, 0, 127), sprite["name"])

    def test_refuses_what_it_cannot_draw(self):
        head = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8">'
        for svg, reason in ((head + '\n<rect fill="#00ff00"/></svg>', 'x.svg:2: "#00ff00" is no colour'),
                            ('<svg xmlns="http://www.w3.org/2000/svg"/>', "viewBox"),
                            (head + "\n<rect", "x.svg:2: "),
                            (head + '\n<use href="lost.svg"/></svg>', 'x.svg:2: there is no picture "lost.svg"'),
                            (head.replace("8 8", "90000 8") + "</svg>", "too many"),
                            (head + '\n<path style="fill:#ff0000"/></svg>', 'x.svg:2: "#ff0000" is no colour of the palette, but "red" is'),
                            (head + "\n<style>.a { fill: red }</style></svg>", "x.svg:2: <style>"),
                            (head + "\n<text>A</text></svg>", "x.svg:2: <text>"),
                            (head + '\n<image href="photo.png"/></svg>', "x.svg:2: <image>"),
                            (head + '\n<use xlink:href="photo.png"/></svg>', 'x.svg:2: "photo.png"')):
            done, out = self.pack(x=svg)
            self.assertNotEqual(done.returncode, 0, svg)
            self.assertIn(reason, done.stderr)
            self.assertFalse((out / "manifest.json").exists())
        done, _ = self.pack(palette='{ "red": "#f00" }')
        self.assertIn('"red" is "#f00"', done.stderr)


if __name__ == "__main__":
    unittest.main()
