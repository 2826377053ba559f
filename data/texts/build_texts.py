#!/usr/bin/env python3
"""Turns text tables into the spreadsheets that the program reads: build_texts.py system.ini FOLDER NAME.table ...

A table holds one text a line, its languages separated by "|" in the order of system.ini, English first:

    [Section] src/tools/finder/finder_texts.h
    TEXT_CANCEL: Cancel | Annuler | Abbrechen | ...

The program finds a text by its place in the section, counted from 0: the value of that name in one of the section's headers. Each
name of a text there must have one. "TEXT_CANCEL+2: ..." puts one two places behind, "17: ..." at place 17, and a line without either behind the
one before it. Places that are left out get a "-". A "\\n" in a text is a line break, and lines that begin with "#" are comments.
"""
import re
import sys
from pathlib import Path

PROJECT = Path(__file__).resolve().parents[2]


def read_languages(system_script):
    lines = re.findall(r"^LANG\s*=?\s*(.*)$", system_script.read_text(encoding="utf-8"), re.MULTILINE)
    return ["English"] + [re.split(r"[\s,]+", line)[0] for line in lines]


def read_places(header):
    """The names in a header's enumerations, each with its value, and those that must have a text."""
    places, texts = {}, []
    code = re.sub(r"//.*", "", (PROJECT / header).read_text(encoding="utf-8"))
    for kind, names in re.findall(r"enum (\w+)\s*:\s*\w+\s*\{([^}]*)\}", code):
        place = -1
        for name, value in re.findall(r"(\w+)(?:\s*=\s*(\w+))?\s*(?:,|$)", names.strip()):
            place = int(value, 0) if value else place + 1
            places[name] = place
            texts += [name] if kind.endswith("TEXT") else []
    return places, texts


def placeholders(text):
    return re.findall(r"%[-+0-9.]*(?:l{0,2})[a-zA-Z%]", text)


def check_row(texts, languages):
    """What is wrong with a row of translations, or None."""
    if len(texts) != len(languages):
        return f"{len(texts)} texts for {len(languages)} languages"
    for text, language in zip(texts, languages):
        if not text or text[0] == "[" or "<" in text:
            return f"the program can't read the {language} text"
        if placeholders(text) != placeholders(texts[0]):
            return f"the {language} text has other placeholders than the English one"
    return None


def keep_together(text):
    """French sets spaces before some marks and inside «»: no line may break there."""
    return re.sub(r"(?<=«) | (?=[:;!?»])", "\u00A0", text)


class Section:
    def __init__(self, marker, headers):
        self.marker = marker
        self.rows = []
        self.places = {}
        self.missing = set()
        for header in headers:
            places, texts = read_places(header)
            self.places.update(places)
            self.missing.update(texts)

    def find_place(self, label):
        """Where a line with this label goes."""
        if label.isdigit():
            return int(label)
        name, _, further = label.partition("+")
        if name not in self.places:
            raise ValueError(f"no header has the name {name}")
        self.missing.discard(name)
        return self.places[name] + int(further or 0)

    def add(self, line, languages):
        labelled = re.match(r"(\d+|[A-Z][A-Z0-9_]+(?:\+\d+)?): +(.*)", line)
        place = self.find_place(labelled[1]) if labelled else len(self.rows)
        if place < len(self.rows):
            raise ValueError(f"place {place} is taken, or the line belongs further up")
        texts = [keep_together(text.strip()).replace("\\n", "\n") for text in (labelled[2] if labelled else line).split("|")]
        fault = check_row(texts, languages)
        if fault:
            raise ValueError(fault)
        self.rows += [["-"] * len(languages)] * (place - len(self.rows)) + [texts]


def read_table(path, languages):
    sections = [Section(None, [])]
    try:
        lines = path.read_text(encoding="utf-8-sig").splitlines()
    except UnicodeDecodeError as fault:
        sys.exit(f"{path} isn't saved as UTF-8: {fault}")
    for number, line in enumerate(lines, 1):
        line = line.strip()
        try:
            if line.startswith("["):
                marker, *headers = line.split()
                sections.append(Section(marker, headers))
            elif line and not line.startswith("#"):
                sections[-1].add(line, languages)
        except ValueError as fault:
            sys.exit(f"{path}:{number}: {fault}")
    for section in sections:
        for name in section.missing:
            if section.places[name] >= len(section.rows) or section.rows[section.places[name]][0] == "-":
                sys.exit(f"{path}: {name} has no text")
    return sections[1:]


def write_cells(path, rows):
    cells = ("".join(f"<Cell><Data>{text}</Data></Cell>" for text in row) for row in rows)
    lines = ["<Table>"] + [f"<Row>{row}</Row>" for row in cells] + ["</Table>", ""]
    path.write_text("\n".join(lines), encoding="utf-8")


def main():
    system_script, folder, *tables = map(Path, sys.argv[1:])
    languages = read_languages(system_script)
    folder.mkdir(parents=True, exist_ok=True)
    for table in tables:
        rows = [[f"[{language}]" for language in languages]]
        for section in read_table(table, languages):
            rows += [[section.marker]] + section.rows
        write_cells(folder / (table.stem + ".xml"), rows)


main()
