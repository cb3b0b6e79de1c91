#!/usr/bin/env python3
"""What publish.py makes of a folder, and what it says of a wrong one."""
import hashlib, json, pathlib, shutil, subprocess, sys, tempfile, unittest, zlib
from content import ASSETS, ROOT, pack

EXAMPLE = pathlib.Path(__file__).with_name("example")
SVG = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><rect width="8" height="8" fill="{}"/></svg>'


def address(name, source, kind="Sprite"):
    return {"address": name, "kind": kind, "source": source, "labels": [name.rpartition("/")[0]]}


class Publish(unittest.TestCase):
    def setUp(self):
        self.folder = pathlib.Path(self.enterContext(tempfile.TemporaryDirectory()))
        # A game that speaks the languages of the example, whatever ships.
        for part in ("assets", "tools/art", "tools/content"):
            shutil.copytree(ROOT / part, self.folder / "game" / part)
        (self.folder / "game/assets/data/Languages.json").write_text(
            '{ "set": { "languages": [ { "name": "English" }, { "name": "German" } ] } }')

    def put(self, **files):
        for name, content in files.items():
            path = self.folder / "content" / name
            path.parent.mkdir(parents=True, exist_ok=True)
            path.write_text(content if isinstance(content, str) else json.dumps(content))

    def publish(self):
        tool = self.folder / "game/tools/content/publish.py"
        return subprocess.run([sys.executable, tool, self.folder / "content", self.folder / "served"], capture_output=True, text=True)

    def catalogue(self):
        files = self.served()
        return json.loads(files[json.loads(files["newest.json"])["catalogue"]])

    def served(self):
        return {path.name: path.read_bytes() for path in (self.folder / "served").glob("*")}

    def test_a_correction_costs_players_only_its_own_skin(self):
        shutil.copytree(EXAMPLE, self.folder / "content")
        avatars = pack.read_json(ASSETS / "data/AvatarsProvider.json")
        avatars["set"]["ordererAvatars"].append({"groupName": "animals", "groupId": 0, "sprite": "avatars/squirrel"})
        self.put(**{"data/AvatarsProvider.json": avatars, "art/avatars/squirrel.svg": SVG.format("amber"),
                    "art/events/winter/hat.svg": SVG.format("rose")})  # corrects one that ships
        done = self.publish()
        self.assertEqual(done.stderr, "")
        first, catalogue = self.served(), self.catalogue()
        sources = {asset["address"]: asset["source"] for asset in catalogue["assets"]}
        self.assertEqual(sources["themes/spring/ThemeTopWide.png"], "new/events/spring/garland")
        self.assertEqual(sources["progression/blossom/game_background.png"], "worlds/orchard/game_background")
        self.assertEqual(sources["themes/winter/ThemeBunnyHat.png"], "new/events/winter/hat")
        self.assertIn("world_blossom", catalogue["data"][sources["fallbacks/localization/Languages.asset"]]["set"]["terms"])
        table = catalogue["data"][sources["fallbacks/avatarsprovider/AvatarsProvider.asset"]]["set"]
        self.assertEqual([entry["sprite"] for entry in table["ordererAvatars"][-2:]],
                         [avatars["set"]["ordererAvatars"][-2]["sprite"], "new/avatars/squirrel"])
        for sprite in catalogue["sprites"]:
            atlas, (x, y, width, height) = catalogue["atlases"][sprite["atlas"]], sprite["area"]
            page = first[atlas["file"]]
            self.assertEqual((hashlib.md5(page).hexdigest() + ".z", len(page)), (atlas["file"], atlas["size"]))
            self.assertEqual(len(zlib.decompress(page)), atlas["width"] * atlas["height"] * 4)
            self.assertTrue(x + width <= atlas["width"] and y + height <= atlas["height"])

        self.put(**{"art/skins/nest/icon.svg": SVG.format("leaf")})
        self.assertEqual(self.publish().stderr, "")
        second = self.served()
        self.assertEqual([name for name in first if second.get(name) != first[name]], ["newest.json"])
        self.assertEqual(len(second.keys() - first.keys()), 2)  # a catalogue and a page

    def test_tells_what_players_lose_and_leaves_them_their_avatars(self):
        # When it was published, the moth had come with it, and no program had the snail.
        avatars = pack.read_json(ASSETS / "data/AvatarsProvider.json")
        third, second, last_one = [entry["sprite"] for entry in avatars["set"]["ordererAvatars"][-3:]]
        avatars["set"]["ordererAvatars"] = avatars["set"]["ordererAvatars"][:-1]
        avatars["set"]["ordererAvatars"][-1]["sprite"] = f"new/{second}"
        last = {"assets": [address("themes/coral/ThemeTopWide.png", "new/a"), address("microevents/nest/MenuIcon.png", "new/b")],
                "data": {"AvatarsProvider": avatars, "Languages": {"set": {"terms": {"coral": {}, "world_blossom": {}}}}}}
        shutil.copytree(EXAMPLE, self.folder / "content")
        self.put(**{"../served/last.json": last, "../served/newest.json": {"catalogue": "last.json"}})
        self.assertEqual([line.partition(": ")[2] for line in self.publish().stderr.splitlines()], [
            "players lose these pictures, or see again what ships: themes/coral/ThemeTopWide.png",
            "players lose these words, or see again what ships: coral"])
        table = self.catalogue()["data"]["AvatarsProvider"]["set"]
        self.assertEqual([entry["sprite"] for entry in table["ordererAvatars"][-3:]],
                         [third, f"new/{second}", f"new/{last_one}"])

        avatars["set"]["ordererAvatars"][-1]["sprite"] = "new/avatars/gull"
        self.put(**{"../served/last.json": last, "../served/newest.json": {"catalogue": "last.json"}})
        self.assertIn('has lost or moved "avatars/gull"', self.publish().stderr)

    def test_names_all_that_is_wrong_and_serves_nothing_of_it(self):
        (self.folder / "served").mkdir()
        (self.folder / "served/newest.json").write_text("old")
        wrong = address("themes/coral/ThemeTopWide.png", "events/coral/title")
        cases = {
            "art/events/coral/title.svg": (SVG.format("#ff0000"), '"#ff0000" is no colour'),
            "art/cards/back.svg": (SVG.format("gold"), "nothing would show"),
            "art/photo.png": ("", "can't be published"),
            "addresses/broken.json": ('{ "assets": [\n{]}', "broken.json:2: "),
            "addresses/a.json": ({"assets": [wrong]}, ""),
            "addresses/b.json": ({"assets": [wrong]}, "two entries"),
            "addresses/c.json": ({"assets": [address("a/b", "cards/lost")]}, 'no picture "cards/lost"'),
            "addresses/d.json": ({"assets": [address("a/c", "Core/Own", "Template")]}, 'no template "Core/Own"'),
            "addresses/e.json": ({"assets": [address("a/d", "cards/front", "Spirte")]}, '"Spirte" is none of'),
            "addresses/f.json": ({"assets": [address("a/e", "cards/front") | {"labels": ["b"]}]}, 'needs the label "a"'),
            "addresses/g.json": ({"assets": [address("themes/coral/ThemeTopWidth.png", "cards/front")]}, "misspelt?"),
            "addresses/i.json": ({"assets": [address("luckywheel/coral/info", "goods", "Atlas")]}, "lacks 1_1"),
            "addresses/h.json": ({"assets": [{"address": "a/f"}]}, '"assets" is a list'),
            "addresses/j.json": ({"assets": [address("battlepass/coral/menuicon", "cards/front")]}, ""),
            "texts/a.json": ({"new": {"English": "New"}}, "missing in German"),
            "texts/b.json": ({"pu_levelabort_header": {"English": "Leave?", "German": "{0} verlassen?"}}, "{0} in German"),
            "texts/c.json": ({"win": {"English": "Win {levels}", "German": "Gewinne {0}"}}, "brace in English"),
            "texts/d.json": ({"pu_referralSystem_nextRewardIn": {"English": "{0} more friends", "German": "Noch {0}"}},
                             'no form for "one" in English'),
            "texts/e.json": ({"battlepass_coral": {"English": "Win {0} levels", "German": "Gewinne!"}}, "no {0} in German"),
            "texts/f.json": ({"untranslated": {"German": "Freunde"}}, "no {0} in German"),
            "../game/assets/texts/new.json": ({"untranslated": {"English": "{0} friends"}}, ""),
            "data/AvatarsProvider.json": ({"class": "AvatarsProvider", "set": {}}, "isn't built like"),
        }
        self.put(**{name: content for name, (content, _) in cases.items()})
        done = self.publish()
        self.assertNotEqual(done.returncode, 0)
        for name, (_, reason) in cases.items():
            said = [line for line in done.stderr.splitlines() if f"content/{name}" in line]
            self.assertTrue(any(reason in line for line in said) if reason else not said, (name, said))
        self.assertIn('"battlePass_coral" has no text', done.stderr)
        self.assertIn('"battlepass/coral" has no common, ftue, intropu, passpage, promotion, promotionpu, shop, as all', done.stderr)
        self.assertEqual(self.served(), {"newest.json": b"old"})


if __name__ == "__main__":
    unittest.main()
