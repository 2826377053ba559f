#!/usr/bin/env python3
"""Writes the first user's quick-launch bar: make_shortcuts.py FOLDER. The layout is that of tools/finder/shortcut.cpp."""
import struct
import sys
from pathlib import Path

RESOURCE_TYPE, APPLICATION = 276, 6

for name, icons in [("HVN", "AppQDLIcons"), ("Console", "AppConsoleIcons"), ("Finder", "AppFinderIcons")]:
    target, empty, bank = name.encode() + b"\0", b"\0", icons.encode() + b"\0"
    body = struct.pack("<24x4xI4xI4xI4xIHHH2x", len(target), 1, 1, len(bank), 0, 0, APPLICATION) + target + empty + empty + bank
    Path(sys.argv[1], name + ".short").write_bytes(struct.pack("<4sHHI", b"EEEE", RESOURCE_TYPE, 0, 12 + len(body)) + body)
