#!/usr/bin/env python3
"""build_categories.py GAME_SCRIPT OUTPUT: what a venue can offer of the game.

A launch manager names tracks, trucks, modes and cameras by their positions, so the first two are taken from the game's own script.
"""
import pathlib
import sys

VENUE_CATEGORY = "2"
SEATS = 64      # for every simulator that a venue can have
GAME_MODES = ["Free drive", "Rolling start", "Grid start"]      # the game's modes 0, 1 and 2
CAMERAS = ["Cab", "Driver", "Near", "Far"]                      # a truck's "G" cameras
DIFFICULTIES = ["Easy", "Normal", "Hard", "Catch-up"]


def read_category(script):
    lists, number = {"LEVELS": [], "CARS": []}, None
    for line in script.splitlines():
        keyword, _, fields = (part.strip() for part in line.split("//")[0].partition("="))
        if keyword == "CATEGORY":
            number = fields
        elif number == VENUE_CATEGORY and keyword in lists:
            lists[keyword] += [field.strip() for field in fields.split(",")]
    if not all(lists.values()):
        sys.exit(f"The game's category {VENUE_CATEGORY} lacks tracks or trucks")
    return lists["LEVELS"], lists["CARS"]


def quoted(names):
    return ",".join(f'"{name}"' for name in names)


tracks, trucks = read_category(pathlib.Path(sys.argv[1]).read_text())
lines = ["[ADMIN]", f"Category={VENUE_CATEGORY},Trucks,Game,1,{SEATS}", f"GameModes={quoted(GAME_MODES)}"]
lines += [f'Event="{track}",1' for track in tracks] + [f'Vehicle="{truck}",1' for truck in trucks]
lines += [f"Cameras={quoted(CAMERAS)}", f"Difficulties={quoted(DIFFICULTIES)}"]

output = pathlib.Path(sys.argv[2])
output.parent.mkdir(parents=True, exist_ok=True)
output.write_text("\n".join(lines) + "\n")
