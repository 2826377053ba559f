#!/usr/bin/env python3
"""Turns text tables into the spreadsheets that the program reads: build_texts.py system.ini FOLDER NAME.table ...

A table holds one text a line, its languages separated by "|" in the order of system.ini, English first:

    [Section]
    Cancel | Annuler | Abbrechen | ...

The program finds a text by its place in the section, counted from 0. "17: Cancel | ..." puts one at place 17; the
places left out before it get a "-". A "\\n" in a text is a line break, and lines that begin with "#" are comments.
"""
import re
import sys
from pathlib import Path


def read_languages(system_script):
    lines = re.findall(r"^LANG\s*=?\s*(.*)$", system_script.read_text(encoding="utf-8"), re.MULTILINE)
    return ["English"] + [re.split(r"[\s,]+", line)[0] for line in lines]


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


def read_table(path, languages):
    """The rows of a table; a section's marker stands alone."""
    rows = []
    place = 0
    for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
        line = line.strip()
        if not line or line.startswith("#"):
            continue
        if line.startswith("["):
            rows.append([line])
            place = 0
            continue
        numbered = re.match(r"(\d+):\s*(.*)", line)
        if numbered:
            line = numbered[2]
            if int(numbered[1]) < place:
                sys.exit(f"{path}:{number}: place {numbered[1]} is taken")
            rows += [["-"] * len(languages)] * (int(numbered[1]) - place)
            place = int(numbered[1])
        texts = [text.strip().replace("\\n", "\n") for text in line.split("|")]
        fault = check_row(texts, languages)
        if fault:
            sys.exit(f"{path}:{number}: {fault}")
        rows.append(texts)
        place += 1
    return rows


def write_cells(path, rows):
    cells = ("".join(f"<Cell><Data>{text}</Data></Cell>" for text in row) for row in rows)
    lines = ["<Table>"] + [f"<Row>{row}</Row>" for row in cells] + ["</Table>", ""]
    path.write_text("\n".join(lines), encoding="utf-8")


def main():
    system_script, folder, *tables = map(Path, sys.argv[1:])
    languages = read_languages(system_script)
    folder.mkdir(parents=True, exist_ok=True)
    for table in tables:
        header = [f"[{language}]" for language in languages]
        write_cells(folder / (table.stem + ".xml"), [header] + read_table(table, languages))


main()
