"""The operator's folder, read as the game will read it. All that is wrong with it is collected in `faults`."""
import json, pathlib, re, sys

ROOT = pathlib.Path(__file__).resolve().parents[2]
sys.path.insert(0, str(ROOT / "tools/art"))
import pack

ASSETS = ROOT / "assets"
NEW = "new/"  # in front of each picture's name, so that none ever takes the place of one in the program
FILES = re.compile(r"addresses/[^/]+\.json|art/.+\.svg|texts/[^/]+\.json|data/AvatarsProvider\.json|(.+/)?README\.md")
ADDRESS = {"address": str, "kind": str, "source": str, "labels": list}
NAMES = {"battlepass": "battlePass_", "boardgames": "boardGame_"}  # terms of the names that come with their skins


def below(folder, pictures):
    return {name: picture for name, picture in pictures.items() if name.startswith(folder + "/")}


def place(address):
    """Which picture of which kind of event or screen, in any skin; boards may have more chapters than those that ship."""
    parts = re.sub(r"\d+", "1", address.lower()).split("/")
    return parts[0], parts[-1]


def skins(assets):
    """The places of each."""
    found = {}
    for asset in assets:
        found.setdefault("/".join(asset["address"].lower().split("/")[:2]), set()).add(place(asset["address"])[1])
    return found


class Content:
    def __init__(self, folder, last):
        """`last` is the catalogue that players have today."""
        self.folder, self.last, self.faults, self.doubts = folder, last, [], []
        self.own, self.shipped = pack.pictures(folder / "art"), pack.pictures(ASSETS / "art")
        self.shipped_assets = [{name: asset[name] for name in ADDRESS} for path in sorted((ASSETS / "addresses").glob("*.json"))
                               for asset in pack.read_json(path)["assets"]]
        self.places = self.shipped_places()
        self.textures = {asset["source"] for asset in self.shipped_assets if asset["kind"] == "Texture"}
        self.shown = {}  # pictures that come with this folder: their files and words by name, as of pack.pictures

        self.check_files()
        self.assets = self.addresses()
        self.check_skins()
        self.assets += self.corrections()
        self.data = {}
        if terms := self.texts():
            self.add_table("localization/Languages", {"class": "LanguageSourceAsset", "set": {"terms": terms}})
        if avatars := self.avatars():
            self.add_table("avatarsprovider/AvatarsProvider", avatars)
        self.check_all_are_shown()
        self.tell_losses()

    def fault(self, path, reason):
        self.faults.append(f"{path}: {reason}")

    def read(self, path):
        try:
            read = pack.read_json(path)
        except pack.Refused as refusal:
            self.faults.append(str(refusal))
            return {}
        if not isinstance(read, dict):
            self.fault(path, "all of it stands in { }")
            return {}
        return read

    def files(self, folder):
        return sorted((self.folder / folder).glob("*.json"))

    def check_files(self):
        if not any(self.folder.glob("*/")):
            self.fault(self.folder, "there is no folder with content here")
        for path in sorted(self.folder.rglob("*")):
            name = path.relative_to(self.folder).as_posix()
            if path.is_file() and not FILES.fullmatch(name) and not re.search(r"(^|/)\.", name):
                self.fault(path, "such a file can't be published")

    # --- pictures and their addresses ---

    def picture(self, path, name):
        """The name by which the game finds one of this folder, or else one that ships."""
        if name in self.own:
            self.shown[name] = self.own[name]
            return NEW + name
        if name not in self.shipped:
            self.fault(path, f'there is no picture "{name}"')
        return name

    def atlas(self, path, folder):
        """Where only some pictures of a shipped one are new, the others come along."""
        if own := below(folder, self.own):
            self.shown |= {name: picture for name, picture in below(folder, self.shipped).items()
                           if name not in self.textures} | own
            return NEW + folder
        if not below(folder, self.shipped):
            self.fault(path, f'there is no folder of pictures "{folder}"')
        return folder

    def source(self, path, kind, name):
        if kind == "Atlas":
            return self.atlas(path, name)
        if kind in ("Sprite", "Texture"):
            if kind == "Texture":
                self.textures.add(name)
            return self.picture(path, name)
        if kind == "Template":
            ships = (ASSETS / "templates" / f"{name}.json").is_file()
        elif kind == "Sound":
            ships = any(name in pack.read_json(recipes) for recipes in (ASSETS / "sounds").rglob("*.json"))
        else:
            return self.fault(path, f'"{kind}" is none of Sprite, Atlas, Texture, Template and Sound')
        if not ships:
            self.fault(path, f'the game has no {kind.lower()} "{name}", and only those that ship can be named')
        return name

    def addresses(self):
        found = {}
        for path in self.files("addresses"):
            assets = self.read(path).get("assets")
            for asset in assets if isinstance(assets, list) else [assets]:
                members = {name: type(value) for name, value in asset.items() if name != "size"} if isinstance(asset, dict) else {}
                if members != ADDRESS:
                    self.fault(path, f'"assets" is a list of {{ {", ".join(ADDRESS)} }}, not of {json.dumps(asset)}')
                    continue
                address = asset["address"]
                if address.lower() in found:
                    self.fault(path, f'"{address}" has two entries')
                skin = "/".join(address.split("/")[:-1][:2]) or address
                if skin.lower() not in (str(label).lower() for label in asset["labels"]):
                    self.fault(path, f'"{address}" needs the label "{skin}", by which it is fetched')
                self.compare_with_shipped(path, **asset)
                found[address.lower()] = {"address": address, "kind": asset["kind"], "labels": asset["labels"],
                                          "source": self.source(path, asset["kind"], asset["source"])}
        return list(found.values())

    def shipped_places(self):
        """The kind of each, and the pictures that all its atlases have."""
        places, alone = {}, {asset["source"] for asset in self.shipped_assets if asset["kind"] != "Atlas"}
        for asset in self.shipped_assets:
            inside = {name.rpartition("/")[2] for name in below(asset["source"], self.shipped).keys() - alone}
            _, common = places.get(place(asset["address"]), (None, inside))
            places[place(asset["address"])] = asset["kind"], common & inside
        return places

    def compare_with_shipped(self, path, address, kind, source, **_):
        """The game may know more places than those in use, so these are only doubts."""
        known, pictures = self.places.get(place(address), (None, set()))
        if known != kind:
            self.doubts.append(f'{path}: is "{address}" misspelt? Nothing that ships has a {kind} at such a place')
        elif missing := sorted(pictures - {name.rpartition("/")[2] for name in below(source, self.shipped | self.own)}):
            self.doubts.append(f'{path}: "{source}" lacks {", ".join(missing)}, which all that ship have at such a place')

    def check_skins(self):
        """Players never see a pass that lacks one of its places, and gaps in others. Only seasons may leave some out."""
        shipped, own = (skins(assets) for assets in (self.shipped_assets, self.assets))
        for skin in sorted(own.keys() - shipped.keys()):
            kind = skin.split("/")[0]
            alike = [places for other, places in shipped.items() if other.split("/")[0] == kind != "themes"]
            if alike and (missing := set.intersection(*alike) - own[skin]):
                self.doubts.append(f'{self.folder / "addresses"}: "{skin}" has no {", ".join(sorted(missing))}, as all that ship have: '
                                   "players would see another skin, or gaps")

    def corrections(self):
        """What the game shows where it has an older version of a picture of this folder."""
        known = {asset["address"].lower() for asset in self.assets}
        return [asset | {"source": self.source(self.folder, asset["kind"], asset["source"])}
                for asset in self.shipped_assets
                if asset["kind"] in ("Sprite", "Atlas", "Texture") and asset["address"].lower() not in known and
                (asset["source"] in self.own or below(asset["source"], self.own).keys() - self.textures)]

    def check_all_are_shown(self):
        art = self.folder / "art"
        files = set(art.rglob("*.svg"))
        used = {path for path, _ in self.shown.values()}
        for path in files | used:
            used = used | {art / shape for shape in re.findall(r'href="([^"#]+\.svg)"', pack.text_of(path))}
        for path in sorted(files - used):
            if "parts" in path.relative_to(art).parts:
                self.doubts.append(f"{path}: no picture of this folder uses this shape")
            else:
                self.fault(path, "nothing would show this picture: no address names it, no other picture and no avatar")

    def tell_losses(self):
        def addresses(assets):
            return {asset["address"].lower(): asset["address"] for asset in assets if asset["kind"] != "Data"}

        def terms(data):
            return data["Languages"]["set"]["terms"].keys() if "Languages" in data else set()

        had, has = addresses(self.last["assets"]), addresses(self.assets)
        for kind, lost in (("pictures", [had[key] for key in had.keys() - has.keys()]),
                           ("words", terms(self.last["data"]) - terms(self.data))):
            if lost:
                self.doubts.append(f"{self.folder}: players lose these {kind}, or see again what ships: {', '.join(sorted(lost))}")

    # --- tables ---

    def add_table(self, place, table):
        folder, name = place.split("/")
        self.data[name] = table
        self.assets.append({"address": f"fallbacks/{place}.asset", "kind": "Data", "source": name, "labels": []})

    def texts(self):
        languages = {language["name"] for language in pack.read_json(ASSETS / "data/Languages.json")["set"]["languages"]}
        shipped, terms = {}, {}
        for path in (ASSETS / "texts").glob("*.json"):
            shipped |= pack.read_json(path)
        for path in self.files("texts"):
            for term, texts in self.read(path).items():
                if term in terms:
                    self.fault(path, f'"{term}" stands in another file, too')
                terms[term] = texts
                if reason := wrong_text(texts, shipped.get(term, {}), languages):
                    self.fault(path, f'"{term}" {reason}')
                else:
                    self.doubts += [f'{path}: "{term}" {loss}' for loss in losses(texts, shipped.get(term, {}))]
        self.check_names(shipped | terms)
        return terms

    def check_names(self, terms):
        addresses = [asset["address"].lower() for asset in self.assets]
        for kind, beginning in NAMES.items():
            skins = {address.split("/")[1] for address in addresses if address.startswith(kind + "/")}
            named = {term.removeprefix(beginning).lower() for term in terms if term.startswith(beginning)}
            for skin in sorted(skins - named):
                self.doubts.append(f'{self.folder / "texts"}: "{beginning}{skin}" has no text, so players read just that as its name')

    def avatars(self):
        """The table of the folder; else the shipped one where a picture of it is new."""
        ships = pack.read_json(ASSETS / "data/AvatarsProvider.json")
        path = self.folder / "data/AvatarsProvider.json"
        table = self.read(path) if path.is_file() else ships
        lists = table.get("set")
        if table.get("class") != ships["class"] or not isinstance(lists, dict) or lists.keys() != ships["set"].keys():
            return self.fault(path, "this isn't built like assets/data/AvatarsProvider.json")
        last = {name: pictures_in(value) for name, value in self.last["data"].get("AvatarsProvider", {"set": {}})["set"].items()}
        for name, shipped in ships["set"].items():
            if not begins_with(lists[name], shipped):
                return self.fault(path, f'"{name}" must begin with all that assets/data/AvatarsProvider.json has there, because '
                                        "players have chosen them by their places, and go on with entries like those")
            had, has = [picture.removeprefix(NEW) for picture in last.get(name, [])], pictures_in(lists[name])
            if lost := [picture for place, picture in enumerate(had) if has[place:place + 1] != [picture]]:
                return self.fault(path, f'"{name}" has lost or moved "{lost[0]}", which players have chosen by its place. It stays there, '
                                        "and others come behind it, also those of a new program; to take it back, draw another in its file")

        in_all_programs = sum(last.values(), [])  # one that lacks a picture would refuse the whole table

        def named(value):
            if isinstance(value, list):
                return [named(entry) for entry in value]
            if last and isinstance(value, str) and value not in in_all_programs and value in self.shipped:
                self.own.setdefault(value, self.shipped[value])
            return value | {"sprite": named(value["sprite"])} if isinstance(value, dict) else self.picture(path, value)
        new = {name: named(value) for name, value in lists.items()}
        return table | {"set": new} if path.is_file() or new != lists else None


def pictures_in(entries):
    return [entry["sprite"] if isinstance(entry, dict) else entry for entry in (entries if isinstance(entries, list) else [entries])]


def begins_with(value, shipped):
    """A list of pictures may go on behind the shipped ones; each entry is built like those."""
    if not isinstance(shipped, list):
        return value == shipped
    return (isinstance(value, list) and value[:len(shipped)] == shipped and
            all(type(entry) is type(shipped[-1]) and (isinstance(entry, str) or "sprite" in entry and
                                                      all(type(entry[name]) is type(shipped[-1].get(name)) for name in entry))
                for entry in value[len(shipped):]))


def numbers(text):
    return set(re.findall(r"\{(\d+)", str(text)))


def forms_of(text):
    return text if isinstance(text, dict) else {"other": text}


def losses(texts, shipped):
    """Of numbers and of forms for them. They may be meant."""
    for language, text in texts.items():
        before = shipped.get(language, next(iter((shipped or texts).values())))
        if lost := numbers(before) - numbers(forms_of(text)["other"]):
            yield f"has no {{{min(lost)}}} in {language}: is that meant?"
        if shipped and (lost := forms_of(before).keys() - forms_of(text).keys()):
            yield f'has no form for "{min(lost)}" in {language}: is that meant?'


def wrong_text(texts, shipped, languages):
    """A corrected text may leave out the languages in which it stays."""
    if not isinstance(texts, dict):
        return 'needs a text for each language: { "English": "..." }'
    if unknown := texts.keys() - languages:
        return f"is there in {min(unknown)}, which the game doesn't speak"
    texts = shipped | texts
    if missing := languages - texts.keys():
        return f"is missing in {min(missing)}"
    for language, text in texts.items():
        forms = forms_of(text)
        if not all(isinstance(form, str) and form for form in [forms.get("other"), *forms.values()]):
            return f'is neither a text in {language} nor its forms for numbers, {{ "one": "...", "other": "..." }}'
        if strange := numbers(text) - numbers(next(iter((shipped or texts).values()))):
            return f"has {{{min(strange)}}} in {language}, which nothing fills"
        if any(re.search(r"[{}]", re.sub(r"\{\d+(:[^{}]*)?\}", "", form)) for form in forms.values()):
            return f"has a brace in {language} that belongs to no {{0}}"
    return None
