"""The contact sheet of all effects: some frames of each, over somebody it could happen to."""
import glob
import os

from common import ROOT, element, group, number
from puppet import rig_of


def sheet(e):
    out = group(f'translate({number(e, "x"):g} {number(e, "y"):g})')
    for i, path in enumerate(sorted(glob.glob(os.path.join(ROOT, e.get("src"))))):
        folder, left, feet = os.path.relpath(path, ROOT), i % 3 * 580, i // 3 * 170 + 156
        rig = rig_of(folder)
        scale = 150 / max(150, rig.get("cell", [0, 0])[1])
        out.append(element("text", x=left, y=feet - 136, **{"class": "tiny"}))
        out[-1].text = os.path.basename(folder)
        for k, (motion, frame) in enumerate((name, frame) for name, motion in rig["motions"].items() for frame in motion["sheet"]):
            place = {"x": left + 112 * k + 56, "y": feet, "scale": scale, "dir": "N" if rig.get("turns") else "S"}
            out.extend([element("actor", src=e.get("on"), **place), element("actor", src=folder, motion=motion, frame=frame, **place)])
    return out
