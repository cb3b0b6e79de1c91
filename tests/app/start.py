#!/usr/bin/env python3
"""Starts the game as players do, in folders of its own: start.py build/game"""
import fcntl, json, os, pathlib, re, signal, subprocess, sys, tempfile, time, unittest

GAME = pathlib.Path(sys.argv.pop(1)).resolve()
ROOT = pathlib.Path(__file__).resolve().parents[2]


class Start(unittest.TestCase):
    def setUp(self):
        self.home = pathlib.Path(self.enterContext(tempfile.TemporaryDirectory()))
        self.data = self.home / "player" / "data"

    def game(self, *arguments, **settings):
        """Each start stands in another folder: what the game keeps mustn't lie there."""
        return {"args": [GAME, *arguments], "cwd": tempfile.mkdtemp(dir=self.home), "text": True,
                "env": {**os.environ, "GAME_DATA": str(self.home / "player"), "LANG": "de_DE.UTF-8", "LC_ALL": "", "LANGUAGE": "",
                        "SDL_VIDEODRIVER": "offscreen", **settings}}

    def play(self, *orders, **settings):
        script = pathlib.Path(tempfile.mkdtemp(dir=self.home)) / "script.txt"
        script.write_text("\n".join(orders))
        done = subprocess.run(**self.game("--script", script, **settings), capture_output=True)
        return done, script.parent

    def plays(self, *orders, **settings):
        done, pictures = self.play(*orders, **settings)
        self.assertEqual(done.returncode, 0, done.stderr)
        # Graphics drivers write there, too.
        self.assertEqual(re.findall(r"(?m)^(?:error|assertion|warning|exception):.*", done.stderr), [])
        return pictures

    def test_a_new_player_goes_on_where_he_has_stopped(self):
        for orders in (["scene Title", "play"],
                       # Newcomers don't see that button. A new day brings a gift, which lies above Play.
                       ["scene Title", "tap */canvas/safe/playButton", "wait 3", "close all",
                        "tap */containers/play/playButton", "wait 1", "play 1"]):
            pictures = self.plays(*orders, "picture end")
            self.assertGreater((pictures / "end.png").stat().st_size, 50_000, "an empty picture is smaller")
        language = json.loads((self.data / "preferences.json").read_text())["applicationLanguage"]
        offered = re.findall('"name": "([^"]+)"', (ROOT / "assets/data/Languages.json").read_text())
        self.assertIn(language, ["German"] if "German" in offered else offered)

    def test_has_the_classes_of_all_screens(self):
        templates = ROOT / "assets/templates"
        names = [str(file.relative_to(templates).with_suffix("")) for file in sorted(templates.rglob("*.json"))]
        # The first two belong to the developers' tools; frames need the popups that use them.
        self.plays(*(f"open {name}" for name in names if name.split("/")[0] not in ("debug", "gallery", "frames")))

    def test_keeps_saves_in_the_players_home(self):
        self.plays("scene Title", "play 1", GAME_DATA="", XDG_DATA_HOME="", XDG_CACHE_HOME="", HOME=str(self.home))
        self.assertTrue(list(self.home.glob(".local/share/*/data.json")))

    def test_says_why_it_does_not_start(self):
        def fails(done, reason):
            self.assertEqual(done.returncode, 1, done.stderr)
            self.assertIn(reason, done.stderr)

        fails(subprocess.run(**self.game("--nonsense"), capture_output=True), "game --script FILE")
        fails(self.play("", "dance")[0], 'line 2: unknown order "dance"')
        fails(self.play(GAME_PACKED="/nowhere")[0], "/nowhere/")
        with open(self.data / "running", "w") as running:
            fcntl.flock(running, fcntl.LOCK_EX)
            fails(self.play()[0], "running already")

    def test_opens_a_window_and_follows_the_link_of_a_friend(self):
        screen = subprocess.Popen(["Xvfb", "-displayfd", "1", "-fbdir", self.home, "-nolisten", "tcp"],
                                  stdout=subprocess.PIPE, stderr=subprocess.DEVNULL, text=True)
        self.addCleanup(screen.communicate)
        self.addCleanup(screen.terminate)
        number = screen.stdout.readline().strip()
        # With the tests' configuration: the one that ships may have no invitations.
        deployment = (ROOT / "tests/config/deployment.json").read_text()
        address = re.search('"BaseDynamicLinkUrl": "([^"]+)"', deployment)[1]
        game = subprocess.Popen(**self.game(f"{address}?referrer=BCDFGHJK", DISPLAY=f":{number}",
                                            GAME_PACKED=str(GAME.parent / "packed-for-tests"),
                                            SDL_VIDEODRIVER="x11", ALSOFT_DRIVERS="null"))
        self.addCleanup(game.kill)

        def wait_for(what, happens):
            end = time.monotonic() + 120
            while not happens():
                self.assertIsNone(game.poll(), "the game has ended")
                self.assertLess(time.monotonic(), end, what)
                time.sleep(0.05)

        pixels, servers = self.home / "Xvfb_screen0", self.data / "localBackend.json"
        wait_for("nothing is drawn", lambda: len(set(pixels.read_bytes()[-1_000_000:])) > 20)
        wait_for("the link is ignored", lambda: servers.exists() and "BCDFGHJK" in servers.read_text())
        game.send_signal(signal.SIGTERM)
        self.assertEqual(game.wait(120), 0)


unittest.main()
