#!/usr/bin/env python3
"""Lists the functions that headers below src/ declare and nobody calls; "tests" marks those that only tests call. They
belong to the game's interfaces and work: keep them, but don't take them for living code. Folders named "more" hold
hardly anything else, so they are left out. A function that shares its name with a living one isn't found.

    python3 tools/uncalled.py [src/FOLDER]"""
import collections, pathlib, re, sys

root = pathlib.Path(__file__).resolve().parent.parent
COMMENT = re.compile(r'//[^\n]*|/\*.*?\*/', re.S)
WORD = re.compile(r'[A-Za-z_]\w*')
# A name with an argument list behind a type, an operator of access or a label: "Ref<float> ToRedRef(", "~" excluded.
DECLARED = re.compile(r'^[ \t]*(?:[A-Za-z_][^;(){}=]*[ \t&*>])([A-Z]\w*)\(', re.M)
KEYWORDS = re.compile(r'\b(return|new|throw|co_yield|co_return|co_await|else|case|using|friend|delete|explicit)\b')
DEFINED = re.compile(r'^[A-Za-z_][^;(){}=]*[ \t&*>][\w:<>]*?(\w+)\(', re.M)


def read(path):
    return COMMENT.sub(' ', path.read_text())


def words(folder, patterns):
    count = collections.Counter()
    for pattern in patterns:
        for path in (root / folder).rglob(pattern):
            count.update(WORD.findall(read(path)))
    return count


headers = {path: read(path) for path in sorted((root / 'src').rglob('*.h'))}
sources = [read(path) for path in (root / 'src').rglob('*.cpp')]
inside = collections.Counter()
for text in [*headers.values(), *sources]:
    inside.update(WORD.findall(text))
tests, assets = words('tests', ['*.cpp', '*.h']), words('assets', ['*.json'])

# What a name is written for besides calls: its declarations and definitions.
told, declared = collections.Counter(), {}
for path, text in headers.items():
    names = [m[1] for m in DECLARED.finditer(text) if not KEYWORDS.search(m[0])]
    told.update(names)
    for line in text.splitlines():  # an overload that hands on to its namesake
        m = DECLARED.match(line)
        if m and not KEYWORDS.search(m[0]):
            told[m[1]] += WORD.findall(line).count(m[1]) - 1
    declared[path] = list(dict.fromkeys(names))
for text in sources:
    told.update(m[1] for m in DEFINED.finditer(text) if not KEYWORDS.search(m[0]))

wanted = root / (sys.argv[1] if len(sys.argv) > 1 else 'src')
total = 0
for path, names in declared.items():
    if 'more' in path.parts or not path.is_relative_to(wanted.resolve()):
        continue
    idle = [name + (' (tests)' if tests[name] else '') for name in names
            if inside[name] <= told[name] and not assets[name]]
    total += len(idle)
    if idle:
        print(f'{path.relative_to(root)}: {", ".join(idle)}')
print(f'{total} functions')
