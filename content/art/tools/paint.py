#!/usr/bin/env python3
"""Renders an art source with the palette and the style sheet.

paint.py FILE.svg|ACTOR-FOLDER|tiles/SET.svg OUT.png [SCALE]     a picture (an actor's view with all that it inherits), a contact sheet of all motions, or a numbered chip set
paint.py palette                                                 writes palette.svg from palette.json and style.css
paint.py flat FILE.svg OUT.svg                                   plain SVG for the atlas packer, groups and ids kept

Beside plain SVG a source may hold these elements; src is relative to samples/:
  <art src="items/sword_01.svg" x="" y="" width="" part="ids" swap="leaf:ember" face="02"/>
  <slice src="ui/row.svg" x="" y="" width="" height=""/>         nine-slice; the drawing carries data-slice="left top right bottom"
  <actor src="actors/rusk" dir="SE" motion="walk" frame="8" x="" y="" scale="" wear="weapon:01" without="basket" swap=""/>  x, y: feet
  <effects src="effects/*" on="actors/rusk" x="" y=""/>          some frames of every effect
  <map src="tiles/normal.svg" x="" y="">rows of # . ~ ></map>    <minimap x="" y="">rows</minimap>
  <chips src="tiles/normal.svg" x="" y="" width=""/>             a whole numbered chip set
  <letters text="128" ramp="amber" x="" y="" size=""/>           popup digits and logo
  <shelf src="items/sword_* items/rod_*" x="" y="" columns="" size="" gap="" back="well" part=""/>   every drawing that fits, so no sheet is out of date
"""
import glob
import os
import re
import subprocess
import sys
import tempfile
import xml.etree.ElementTree as ET

import effects
import floor
import puppet
from common import ROOT, SVG, children, data, element, group, load, number, recolour


def palette():
    """The paints and classes that every picture gets: url(#sky) for round forms, url(#sky-flat) for boards, and so on."""
    colours = data("palette.json")
    out, css = [], [open(os.path.join(ROOT, "style.css")).read()]

    def paint(kind, name, place, stops):
        stops = "".join('<stop offset="{}" stop-color="{}"/>'.format(*s.split()) for s in stops)
        out.append(f'<{kind}Gradient id="{name}" {place}>{stops}</{kind}Gradient>')

    for name, (light, base, shade) in colours["ramps"].items():
        tones = lambda a, b: [f"0 {light}", f"{a} {base}", f"{b} {base}", f"{b + 0.03:.2f} {shade}"]
        paint("radial", name, 'cx=".5" cy=".12" r=".95"', tones(0.45, 0.77))
        paint("linear", name + "-flat", 'x2="0" y2="1"', tones(0.3, 0.7))
        for tone, colour in zip(("light", "base", "shade"), (light, base, shade)):
            css.append(f".{name}-{tone}{{fill:{colour}}} .{name}-{tone}-line{{stroke:{colour}}}")
    for name, stops in colours["flames"].items():
        paint("radial", name, 'cx=".5" cy=".75" r=".8"', stops)
    for name, stops in colours["glows"].items():
        paint("radial", name, "", stops)
    for name, stops in colours["skies"].items():
        paint("linear", name, 'x2="0" y2="1"', stops)
    for stage, shades in colours["stages"].items():
        for name, colour in zip(colours["stage colours"], shades.split()):
            inside = "" if stage == "normal" else f".{stage} "
            css.append(f"{inside}.{name}{{{'stroke' if name in ('kerb', 'ripple', 'foam') else 'fill'}:{colour}}}")
            if name == "slab-gap":
                css.append(f"{inside}.crack{{stroke:{colour}}}")
    return "<defs>\n" + "\n".join(out) + "\n<style>\n" + "\n".join(css) + "\n</style></defs>"


def swatches():
    svg = element("svg", viewBox="0 0 960 714")
    svg.append(element("rect", width=960, height=714, fill="#6f75a1"))
    colours = data("palette.json")

    def note(x, y, text, size=13):
        svg.append(element("text", x=x, y=y, style=f"font-size:{size}px", **{"class": "mid"}))
        svg[-1].text = text

    for i, (name, ramp) in enumerate(colours["ramps"].items()):
        x, y = 14 + i % 7 * 135, 14 + i // 7 * 180
        svg.append(element("circle", cx=x + 34, cy=y + 36, r=32, fill=f"url(#{name})", **{"class": "ink"}))
        svg.append(element("rect", x=x + 74, y=y + 4, width=50, height=64, rx=12, fill=f"url(#{name}-flat)", **{"class": "ink"}))
        for k, colour in enumerate(ramp):
            svg.append(element("rect", x=x + k * 42, y=y + 78, width=42, height=30, fill=colour))
            note(x + k * 42 + 21, y + 121, colour[1:], 10)
        note(x + 62, y + 142, name, 17)
    for i, (name, colour) in enumerate(colours["ui"].items()):
        svg.append(element("rect", x=14 + i * 93, y=378, width=86, height=34, rx=6, fill=colour, **{"class": "ink thin"}))
        note(57 + i * 93, 426, f"{name} {colour[1:]}", 10)
    for row, (stage, shades) in enumerate(colours["stages"].items()):
        note(44, 456 + row * 24, stage, 13)
        for i, colour in enumerate(shades.split()):
            svg.append(element("rect", x=90 + i * 66, y=440 + row * 24, width=66, height=22, fill=colour))
    for i, name in enumerate(colours["stage colours"]):
        note(123 + i * 66, 622, name, 11)
    for i, name in enumerate([*colours["flames"], *colours["glows"], *colours["skies"]]):
        svg.append(element("rect", x=14 + i * 93, y=640, width=60, height=44, rx=6, fill=f"url(#{name})"))
        note(44 + i * 93, 700, name)
    return svg


def art(e):
    svg = load(e.get("src"))
    left, top, width, _ = (float(v) for v in svg.get("viewBox").split())
    scale = number(e, "width", width) / width
    out = group(f'translate({number(e, "x"):g} {number(e, "y"):g}) scale({scale:g}) translate({-left:g} {-top:g})',
                children(svg, e.get("part")))
    if e.get("face"):  # portraits share their faces
        wanted = data("portraits/faces.json")[e.get("face")]
        next(k for k in out if k.get("id") == "face").extend(children(load("portraits/faces.svg"), wanted))
    for k in out.iter():  # ids name the parts of the drawing that is painted, not of what it borrows
        k.attrib.pop("id", None)
    if svg.get("class"):
        out.set("class", svg.get("class"))
    return recolour(expand(out), e.get("swap"))


def nine_slice(e):
    svg = load(e.get("src"))
    x0, y0, w, h = (float(v) for v in svg.get("viewBox").split())
    left, top, right, bottom = (float(v) for v in svg.get("data-slice").split())
    width, height = number(e, "width", w), number(e, "height", h)
    if left + right == w:  # a drawing of fixed width: one column, no joint
        left, right, width = w, 0, w
    columns = ((0, left, 0, left), (left, w - left - right, left, width - left - right), (w - right, right, width - right, right))
    rows = ((0, top, 0, top), (top, h - top - bottom, top, height - top - bottom), (h - bottom, bottom, height - bottom, bottom))
    out = group(f'translate({number(e, "x"):g} {number(e, "y"):g})')
    for sy, sh, dy, dh in rows:
        for sx, sw, dx, dw in columns:
            if min(sw, sh, dw, dh) > 0:
                out.append(element("svg", x=dx, y=dy, width=dw, height=dh, viewBox=f"{x0 + sx} {y0 + sy} {sw} {sh}", preserveAspectRatio="none"))
                out[-1].extend(children(svg))
    return out


def letters(e):
    strokes = {p.get("id"): p.get("d") for p in load("ui/digits.svg")}
    text, scale, ramp = e.get("text"), number(e, "size", 64) / 64, e.get("ramp", "bone")
    known = data("ui/digits.json")  # of 48 units
    widths = [48 * known.get(c, 0.9) + number(e, "gap") for c in text]
    out = group(f'translate({number(e, "x"):g} {number(e, "y"):g}) scale({scale:g}) translate({-sum(widths) / 2:g} 0)')
    for look, down in (("letter-edge", 0), (f"letter {ramp}-shade-line", 3), (f"letter {ramp}-base-line", 0), (f"letter-lit {ramp}-light-line", -2)):
        x = 0
        for c, w in zip(text, widths):
            out.append(element("path", d=strokes[c], transform=f"translate({x + w / 2 - 24:g} {down})", **{"class": look}))
            x += w
    return out


def shelf(e):
    out = group(f'translate({number(e, "x"):g} {number(e, "y"):g})')
    size, gap, columns = number(e, "size", 96), number(e, "gap", 10), int(number(e, "columns", 10))
    for i, path in enumerate(path for pattern in e.get("src").split() for path in sorted(glob.glob(os.path.join(ROOT, pattern)))):
        _, _, width, height = load(path).get("viewBox").split()
        place = {"x": i % columns * (size + gap), "y": i // columns * (size + gap), "width": size, "height": size}
        if e.get("back"):
            out.append(element("rect", rx=14, fill=f'url(#{e.get("back")})', **place))
        out.append(element("svg", viewBox=f"0 0 {width} {height}", **place))
        out[-1].append(art(element("art", src=os.path.relpath(path, ROOT), part=e.get("part", ""))))
    return out


def chips(e):
    svg = floor.chip_set(e.get("src"))
    for key in ("x", "y", "width"):
        svg.set(key, e.get(key, "0"))
    svg.set("height", e.get("width"))
    return svg


HANDLERS = {"art": art, "shelf": shelf, "chips": chips, "slice": nine_slice, "actor": lambda e: expand(puppet.actor(e)), "effects": lambda e: expand(effects.sheet(e)), "map": floor.floor_map, "minimap": floor.minimap, "letters": letters}


def expand(e):
    handler = HANDLERS.get(e.tag.replace(SVG, ""))
    if handler:
        return handler(e)
    for i, k in enumerate(list(e)):
        e[i] = expand(k)
    return e


def source(path):
    if os.path.isdir(path):
        return puppet.contact_sheet(os.path.relpath(path, ROOT))
    folder, name = os.path.split(os.path.relpath(path, ROOT))
    if folder == "tiles":
        return floor.chip_set(os.path.join(folder, name))
    if os.path.exists(os.path.join(ROOT, folder, "rig.json")):
        return puppet.drawing(folder, name[:-4])
    return ET.parse(path).getroot()


def text_of(svg):
    *_, width, height = svg.get("viewBox").split()
    svg.set("width", width), svg.set("height", height)
    return re.sub(r"(<svg[^>]*>)", lambda m: m[1] + palette(), ET.tostring(expand(svg), encoding="unicode"), count=1)


if __name__ == "__main__":
    if sys.argv[1] == "palette":
        open(os.path.join(ROOT, "palette.svg"), "w").write(text_of(swatches()))
    elif sys.argv[1] == "flat":
        open(sys.argv[3], "w").write(text_of(source(sys.argv[2])))
    else:
        with tempfile.NamedTemporaryFile("w", suffix=".svg") as f:
            f.write(text_of(source(sys.argv[1])))
            f.flush()
            subprocess.run(["rsvg-convert", "-z", sys.argv[3] if len(sys.argv) > 3 else "1", "-o", sys.argv[2], f.name], check=True)
