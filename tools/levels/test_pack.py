#!/usr/bin/env python3
"""What pack.py says of levels that it can't pack, or that nobody has measured."""
import json, pathlib, subprocess, sys, tempfile, unittest

TOOL = pathlib.Path(__file__).with_name("pack.py")


class Pack(unittest.TestCase):
    def check(self, **members):
        folder = pathlib.Path(self.enterContext(tempfile.TemporaryDirectory()))
        (folder / "world1.json").write_text(json.dumps({"levels": [{"name": "pond", "board": ["o o x o"]} | members]}))
        done = subprocess.run([sys.executable, TOOL, "--check", folder], capture_output=True, text=True)
        return done.returncode, done.stderr.replace(f"{folder}/", "")

    def test_names_file_level_and_card_of_each_fault(self):
        for text in ("rocket", "? sticky", "? curtain:green", "plus:2.5", "? destroys:60"):
            code, said = self.check(cards={"x": text})
            self.assertEqual(code, 1)
            self.assertRegex(said, r"^world1.json: pond: card 'x' at \S+ \S+: \S+ ")
        for members in ({"cards": {"x": ""}}, {"cards": {"x": "?"}, "stock": [""]}):
            code, said = self.check(**members)
            self.assertEqual(code, 1)
            self.assertRegex(said, r"world1.json: .*pond.*: \S+ ")
            self.assertNotIn("Traceback", said)

    def test_names_a_level_that_was_never_measured(self):
        code, said = self.check(cards={"x": "?"})
        self.assertEqual((code, said), (0, "world1.json: pond: was never measured; run tools/levels/measure.py\n"))


if __name__ == "__main__":
    unittest.main()
