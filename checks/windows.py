#!/usr/bin/env python3
"""Finds windows that no test opens: each stands in a table of tests/house/windows/ by its object name.

A window gets that name where its constructor calls the one of a class that derives from platform::Window.
"""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
CODE = {path: path.read_text(encoding="utf-8") for path in sorted((ROOT / "src").rglob("*"))
        if path.suffix in (".cpp", ".h")}

derived = {name: base for text in CODE.values()
           for name, base in re.findall(r"^\s*class (\w+)(?: final)?\s*: public (?:\w+::)*(\w+)", text, re.M)}


def is_window(name):
    return name == "Window" or (name in derived and is_window(derived[name]))


tables = "".join(path.read_text(encoding="utf-8") for path in (ROOT / "tests/house/windows").glob("*.cpp"))
findings = [f"{path.relative_to(ROOT)}: {name} stands in no table of tests/house/windows/"
            for path, text in CODE.items()
            for base, name in re.findall(r"[:,]\s+(?:\w+::)*(\w+)\((?:[^\"();]+, )?\"(\w+)\"", text)
            if is_window(base) and f'"{name}"' not in tables]
print("\n".join(findings) or "windows: all are opened by a test")
sys.exit(bool(findings))
