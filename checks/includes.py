#!/usr/bin/env python3
"""Compares every #include with the order of the rooms in src/rooms.txt.

A room uses the rooms above it; its ui/ also their ui/. A lower floor knows no widget.
"""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
ROOMS = [line for line in (ROOT / "src/rooms.txt").read_text().split("\n") if line and not line.startswith("#")]
INCLUDE = re.compile(r'^\s*#include\s+["<]([^">]+)[">]')
WIDGETS = re.compile(r"^(QtWidgets/|QtPrintSupport/|QPrint|QWidget|QDialog|QMainWindow|QMessageBox|QLabel|QLineEdit"
                     r"|QApplication|QTableView|QPushButton|QFileDialog|QComboBox)")


def place(path):
    """The room and whether it is the upper floor."""
    parts = Path(path).parts
    return parts[0], len(parts) > 2 and parts[1] == "ui"


def fault(source, include):
    room, upper = place(source)
    if not upper and room != "programs" and WIDGETS.match(include):
        return "a lower floor knows no widget"
    other, other_upper = place(include)
    if other not in ROOMS:
        return None
    if ROOMS.index(other) > ROOMS.index(room):
        return f"{room} stands before {other}"
    if other_upper and not upper and room != "programs":
        return "a lower floor does not look up"
    return None


findings = []
for path in sorted((ROOT / "src").rglob("*")):
    if path.suffix not in (".cpp", ".h"):
        continue
    source = path.relative_to(ROOT / "src")
    if source.parts[0] not in ROOMS:
        findings.append(f"{path.relative_to(ROOT)}: no such room in src/rooms.txt")
        continue
    for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
        match = INCLUDE.match(line)
        reason = match and fault(source, match[1])
        if reason:
            findings.append(f"{path.relative_to(ROOT)}:{number}: {match[1]}: {reason}")
print("\n".join(findings) or "includes: in order")
sys.exit(bool(findings))
