#!/usr/bin/env python3
"""Writes the shader programs of the installation: build_programs.py FOLDER

The materials' programs come from two templates, scene.vsh and scene.psh. Lines between #if, #elif, #else and #endif stay
when the condition holds for the variant; a condition is made of the variant's words with !, & and |. "#include FILE MAP"
puts in the lines of another template, with the sampler MAP in place of the word MAP. Lines between "#times N" and #end
come N times, with the numbers from 0 on in place of {n}. FAMILIES lists passes with several variants; the programs below
passes stand for themselves. Both program levels get them, in a folder each.
"""
import itertools
import re
import sys
from pathlib import Path

HERE = Path(__file__).parent
LEVELS = {1: ("vs_1_1", "ps_1_3"), 2: ("vs_2_0", "ps_2_0")}

# The end of a program's name, and what the variant has. "d" stands for a map that turns with the view.
VERTEX_NAMES = {
    "tad": "", "tads": "", "tb": "bump", "tbs": "bump", "tadsr": "", "tadsrb": "bump", "tadsrd": "view", "tadsrdb": "view bump",
    "tadscr": "cube", "tadscrb": "cube bump", "tadscrd": "view cube", "tadscrbd": "view cube bump",
}
FRAGMENT_NAMES = {
    "tad": "", "tads": "specular", "tb": "bump", "tbs": "bump specular", "tadsr": "reflexion", "tadsrb": "reflexion bump",
    "tadscr": "reflexion cube", "tadscrb": "reflexion cube bump",
}
FAMILIES = {
    "shadow_map.vsh": {"VP_shadow_map": ""},
    "shadow_map.psh": {"FP_shadow_map": "", "FP_shadow_map_alpha": "holes", "FP_shadow_map_alpha_bump": "holes bump"},
    "blur.psh": {"FP_hblur": "across", "FP_vblur": ""},
    "particle.vsh": {"VP_particle_blend": "", "VP_particle_add": "", "VP_particle_sm_blend": "box", "VP_particle_sm_add": "box"},
    "particle.psh": {"FP_particle": "", "FP_particle_sm": ""},
    "ground_shadow.vsh": {f"VP_shadow_{name}_proj": "" for name in ("sky", "sky_sun", "sky2_sun", "map")},
    "ground_shadow.psh": {"FP_shadow_sky_proj": "", **{f"FP_shadow_{name}_proj": "map" for name in ("sky_sun", "sky2_sun", "map")}},
}
SHADOW_PREFIXES = {"": "", "s": "box", "s_s": "box map"}


def holds(condition, words):
    terms = re.sub(r"\w+", lambda word: str(word[0] in words), condition)
    return eval(terms.replace("!", " not ").replace("&", " and ").replace("|", " or "))


def repeat(block):
    return "".join(block[2].replace("{n}", str(number)) for number in range(int(block[1])))


def choose_lines(template, words):
    """The template's lines for a variant."""
    while "#times" in template:         # innermost first
        template = re.sub(r"^#times (\d+)\n((?:(?!#times).)*?)^#end\n", repeat, template, flags=re.MULTILINE | re.DOTALL)
    lines = []
    branches = []           # for each open #if: the branch in use, and whether one was found before
    for line in template.splitlines():
        command, _, condition = line.partition(" ")
        if command == "#if":
            branches.append([holds(condition, words)] * 2)
        elif command == "#elif":
            found = branches[-1][1]
            branches[-1] = [not found and holds(condition, words), found or holds(condition, words)]
        elif command == "#else":
            branches[-1][0] = not branches[-1][1]
        elif command == "#endif":
            branches.pop()
        elif not all(chosen for chosen, _ in branches):
            continue
        elif command == "#include":
            file, sampler = condition.split()
            lines += (HERE / file).read_text().replace("MAP", sampler).splitlines()
        else:
            lines.append(line)
    return "\n".join(lines) + "\n"


def write_program(folder, name, text):
    version = re.search(r"^[vp]s_\w+$", text, re.MULTILINE)
    (folder / name).write_text(f"//profile {version[0]}\n{text}")


def write_level(programs, level):
    vertex_folder, fragment_folder = (programs / name for name in LEVELS[level])
    for folder in vertex_folder, fragment_folder:
        folder.mkdir(parents=True, exist_ok=True)
    kinds = ((vertex_folder, "VP_", ".vsh", VERTEX_NAMES), (fragment_folder, "FP_", ".psh", FRAGMENT_NAMES))
    for folder, prefix, extension, names in kinds:
        template = (HERE / f"scene{extension}").read_text()
        for (shadow, shadow_words), (name, words) in itertools.product(SHADOW_PREFIXES.items(), names.items()):
            variant = set(f"{words} {shadow_words} level{level}".split())
            if {"level1", "bump", "box"} <= variant:
                variant.remove("box")       # its stage holds another texture there
            write_program(folder, f"{prefix}{shadow}{name}{extension}", choose_lines(template, variant))
        for family, members in FAMILIES.items():
            for name, words in members.items() if family.endswith(extension) else ():
                write_program(folder, name + extension, choose_lines((HERE / family).read_text(), set(words.split()) | {f"level{level}"}))
        for path in (HERE / "passes").glob(f"*{extension}"):
            write_program(folder, path.name, choose_lines(path.read_text(), {f"level{level}"}))


if __name__ == "__main__":
    for each in LEVELS:
        write_level(Path(sys.argv[1]), each)
