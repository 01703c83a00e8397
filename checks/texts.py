#!/usr/bin/env python3
# A new message gets a line in data/texts/ROOM.tsv without a number (empty column) and with an English name.
# ROOM is the first one in src/rooms.txt that says it.
"""Texts for the operator: makes a room's header from its table, and checks tables and code.

    texts.py header ROOM OUT.h
    texts.py check
"""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
TABLES = ROOT / "data" / "texts"
ROOMS = [line for line in (ROOT / "src/rooms.txt").read_text().split("\n") if line and not line.startswith("#")]
HEADING = ["name", "number", "catalan", "spanish"]

KEYWORDS = set("""
    alignas alignof and and_eq asm auto bitand bitor bool break case catch char char8_t char16_t char32_t class
    co_await co_return co_yield compl concept const const_cast consteval constexpr constinit continue decltype
    default delete do double dynamic_cast else enum explicit export extern false float for friend goto if inline
    int long mutable namespace new noexcept not not_eq nullptr operator or or_eq private protected public register
    reinterpret_cast requires return short signed sizeof static static_assert static_cast struct switch template
    this thread_local throw true try typedef typeid typename union unsigned using virtual void volatile wchar_t
    while xor xor_eq emit foreach forever signals slots""".split())


def read_table(path):
    """The rows (line, name, number, catalan, spanish) that are sound, and the findings on the others."""
    rows, findings, heading = [], [], None
    with open(path, encoding="utf-8") as file:
        for line, content in enumerate(file, 1):
            if content.startswith("#"):
                continue
            columns = content.rstrip("\n").split("\t")
            if not heading:
                heading = columns
                if columns != HEADING:
                    findings.append((path, line, "the heading is not: " + " ".join(HEADING)))
                continue
            if len(columns) != 4:
                findings.append((path, line, f"{len(columns)} columns instead of 4"))
                continue
            name, number, catalan, spanish = columns
            if not re.fullmatch(r"[A-Za-z][A-Za-z0-9_]*", name) or name in KEYWORDS:
                findings.append((path, line, f"'{name}' cannot be a name in C++"))
            elif not re.fullmatch(r"([1-9][0-9]*)?", number):
                findings.append((path, line, f"'{number}' is no number"))
            elif not catalan or not spanish:
                missing = " and ".join(w for w, text in (("Catalan", catalan), ("Spanish", spanish)) if not text)
                findings.append((path, line, f"{name} has no {missing} text"))
            else:
                rows.append((line, name, number, catalan, spanish))
                continue
            # Names stay known, so that one fault is not told again for each use.
            rows.append((line, name, "", catalan, spanish))
    return rows, findings


def literal(text):
    return 'u"' + text.replace("\\", "\\\\").replace('"', '\\"') + '"'


def write_header(room, out):
    path = TABLES / f"{room}.tsv"
    rows, findings = read_table(path) if path.exists() else ([], [])
    if findings:
        return findings
    lines = ["#pragma once", '#include "platform/text/text.h"', "", "namespace text {"]
    lines += [f"inline constexpr Text {name}{{{number or 0}, {literal(catalan)}, {literal(spanish)}}};"
              for _, name, number, catalan, spanish in rows]
    content = ("\n".join(lines + ["}"]) + "\n").encode("utf-8")
    out = Path(out)
    if not out.exists() or out.read_bytes() != content:
        out.parent.mkdir(parents=True, exist_ok=True)
        out.write_bytes(content)
    return []


def check_tables():
    """The names of all tables, and the findings on them."""
    findings, names, numbers = [], {}, {}
    for path in sorted(TABLES.glob("*.tsv")):
        rows, faults = read_table(path)
        findings += faults
        for line, name, number, _, _ in rows:
            for what, seen in ((name, names), (number, numbers)):
                if what and what in seen:
                    first, at = seen[what]
                    findings.append((path, line, f"{what} stands in {first.name}:{at} already"))
                elif what:
                    seen[what] = (path, line)
    return names, findings


TOKEN = re.compile(r"""
    //[^\n]* | /\*.*?\*/
    | R"(?P<mark>[^\s()\\]*)\((?P<raw>.*?)\)(?P=mark)"
    | "(?P<plain>(?:\\.|[^"\\\n])*)"
    | '(?:\\.|[^'\\\n])*'
    | \b\d[\w.']*          # the ' in 1'000 opens no character
    """, re.S | re.X)


def split_code(source):
    """The source with comments and literals blanked, and the string literals by their position."""
    strings = {}

    def blank(match):
        if match["plain"] is None and match["raw"] is None:
            return re.sub(r"[^\n]", " ", match[0])
        text = match["raw"] if match["plain"] is None else re.sub(r"\\.", " ", match["plain"])
        strings[match.start()] = text
        return '"' + re.sub(r"[^\n]", " ", match[0][1:])

    return TOKEN.sub(blank, source), strings


SHOWING = re.compile(r"\b(?:setText|setWindowTitle|setToolTip|addAction)\s*\("
                     r"|\bnew\s+(?:QLabel|QPushButton)\s*[({]"
                     r"|\bQMessageBox\b(?:\s*::\s*\w+|\s+\w+)?\s*[({]")
# Calls that hand a literal on as it is; in any other (a key, a format, a file) it is not what is shown.
PASSING = re.compile(r"(?:\b(?:QString|QStringLiteral|QLatin1String|QLatin1StringView|QStringView|tr|fromUtf8"
                     r"|fromLatin1|arg|append|prepend)|[({,?:+=])\s*$")


def shown_strings(code, strings):
    """Positions of the literals that a window shows."""
    for call in SHOWING.finditer(code):
        passing = [True]
        position = call.end()
        while passing and position < len(code):
            sign = code[position]
            before = code[max(0, position - 60):position]
            if sign in "({[":
                passing.append(passing[-1] and sign != "[" and bool(PASSING.search(before)))
            elif sign in ")}]":
                passing.pop()
            elif sign == '"' and passing[-1] and not re.search(r"[=!]=\s*\w*$", before):
                yield position
            position += 1


def has_word(text):
    return re.search(r"[^\W\d_]{2,}", re.sub(r"<[^>]*>|&#?\w+;|%L?\d+", " ", text))


def check_code(names):
    findings, rooms = set(), {}
    for path in sorted((ROOT / "src").rglob("*")):
        if path.suffix not in (".cpp", ".h"):
            continue
        code, strings = split_code(path.read_text(encoding="utf-8", errors="replace"))

        def found(position, what):
            findings.add((path, code.count("\n", 0, position) + 1, what))

        for use in re.finditer(r"(?<!\w)(?<!\w::)text\s*::\s*([a-z]\w*)", code):
            rooms.setdefault(use[1], set()).add(path.relative_to(ROOT / "src").parts[0])
            if use[1] not in names:
                found(use.start(), f"text::{use[1]} stands in no table")
        for position in shown_strings(code, strings):
            if has_word(strings.get(position, "")):
                found(position, f'"{strings[position]}" is shown, but stands in no table')
    findings.update((*names[name], f"{name} is shown nowhere") for name in names.keys() - rooms.keys())
    for name in names.keys() & rooms.keys():
        table, line = names[name]
        first = min(rooms[name], key=ROOMS.index)
        if table.stem not in ("stored", first):
            findings.add((table, line, f"{name} belongs in {first}.tsv: no room before it says this"))
    return sorted(findings)


def main(arguments):
    if len(arguments) == 3 and arguments[0] == "header":
        findings = write_header(*arguments[1:])
    elif arguments == ["check"]:
        names, findings = check_tables()
        findings += check_code(names)
    else:
        sys.exit(__doc__)
    for path, line, what in findings:
        print(f"{path.relative_to(ROOT).as_posix()}:{line}: {what}")
    return 1 if findings else 0


if __name__ == "__main__":
    sys.exit(main(sys.argv[1:]))
