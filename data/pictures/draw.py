#!/usr/bin/env python3
"""Draws the pictures that are installed with the programs.

    python3 draw.py [WORD]      all pictures, or those with the word in their path

Needs rsvg-convert (librsvg2-bin) and ImageMagick's convert.
"""
import subprocess
import sys
import tempfile
from dataclasses import replace
from pathlib import Path

sys.dont_write_bytecode = True

from figures import (
    AERO, BLUE, CHEERING, CHILD, CLIMBING, DARK, DOWNHILL, DROPS, GREEN, HOODS, MOUNTAIN, NAVY, RED, ROAD, RUNNING, SKY,
    STANDING, STRIDING, TRACK, TRACKING, TRAIL, TRIAL, WAVING, WHITE, YELLOW, Body, Kit, Position, bicycle, on_foot, rider,
)
from scenery import (
    ASPHALT, FOREST, MEADOW, bare_tree, barrier, boards, bunting, buoy, chequers, clock, cloud, cone, gate, hill, hills,
    houses, mark, mountains, pine, podium, ridge, road, rock, sea, shadow, shield, sky, slope, sun, trail, tree,
)
from shapes import blob, bow, box, circle, dots, line, path, placed, toward, words

HERE = Path(__file__).resolve().parent
INSTALLED = HERE.parent / "installed" / "Brunvel"

# ---- who rides ------------------------------------------------------------------------------------------------------

KITS = (
    Kit(RED, WHITE, NAVY, WHITE),
    Kit(BLUE, YELLOW, DARK, YELLOW, "#C98D66", "#2B211C", ponytail=True),
    Kit(YELLOW, NAVY, NAVY, RED, "#F0C3A0", "#B8813F"),
    Kit(GREEN, WHITE, DARK, WHITE, "#8A5A3C", "#221A17"),
    Kit(WHITE, RED, NAVY, NAVY, "#E9B48E", "#6B4A34", ponytail=True),
)
GREY = Kit("#AEB7C1", "#C6CDD5", "#8C97A3", "#C6CDD5", "#CFC8C2", "#A8A29C", "#C6CDD5", "#C6CDD5")
SMALL = Body(size=0.70, head=1.2)
SEATED_CHILD = Position(back=58, hip=(18, -62), neck=(74, -140))
CROSS = replace(ROAD, tyre=34, knobs=True, colour=GREEN)


def numbered(i, number=None):
    return replace(KITS[i % len(KITS)], bib=str(number or (7, 23, 41, 58, 12, 36, 64, 19, 80)[i % 9]))


def ride(b, x, ground, scale, kit, position=HOODS, crank=20, turn=0.0, **more):
    """A rider on the road with his shadow; x is below the bottom bracket."""
    return shadow(x + 90 * scale, ground + 2, 1750 * scale * b.wheel / 340) + placed(
        rider(b, kit, position, crank, **more), x, ground, scale, turn
    )


def run(pose, x, ground, scale, kit, **more):
    return shadow(x + 40 * scale, ground + 3, 900 * scale) + placed(on_foot(pose, kit, **more), x, ground, scale)


def carry(x, ground, scale, kit):
    """A cyclo-cross rider with the bicycle on the shoulder."""
    load = placed(bicycle(CROSS, 60), 118, -628, 1, 2)
    return run(CLIMBING, x, ground, scale, kit, cover="road", sleeve=0.62, shorts=0.66, load=load)


# ---- landscapes of 640 x 400, wheels at 346 -------------------------------------------------------------------------

W, H, GROUND = 640, 400, 346


def road_land():
    return (
        sky(W, H)
        + sun(536, 74)
        + cloud(110, 70)
        + mountains(W, 268)
        + hills(W, 336)
        + tree(40, 326, 62)
        + tree(604, 326, 74)
        + road(W, H, GROUND)
    )


def town_land():
    return sky(W, H) + sun(90, 66, 28) + cloud(330, 52, 0.9) + houses(W, 316) + barrier(-20, 660, 332, 44) + road(W, H, GROUND)


def forest_land():
    pines = "".join(pine(x, 334 + (x * 3) % 9, 96 + (x * 7) % 62) for x in (24, 78, 148, 470, 548, 610))
    return (
        sky(W, H)
        + sun(84, 66, 30)
        + cloud(444, 62, 0.9)
        + mountains(W, 280, 170)
        + hills(W, 340, 84, "#9CC296")
        + pines
        + trail(W, H, GROUND)
    )


def autumn_land():
    trees = "".join(bare_tree(x, 334, 104 + (x * 7) % 50) for x in (34, 120, 470, 590))
    return (
        sky(W, H, "#E6ECF0")
        + cloud(120, 62, 1.2)
        + cloud(430, 48, 1.4)
        + hills(W, 338, 96, "#C9C08F")
        + trees
        + "".join(line([(x, 332), (x, 300)], "#7A5C44", 4) for x in range(20, 660, 74))
        + line([(0, 306), (640, 306)], YELLOW, 3)
        + trail(W, H, GROUND, "#A88560")
    )


def coast_land(shore=184):
    return (
        sky(W, H)
        + sun(548, shore * 0.38, 30)
        + cloud(280, shore * 0.3)
        + mountains(W, shore + 6, shore * 0.5, "")
        + sea(W, shore, 300)
        + hill(dots("-20,304 200,296 440,306 660,298"), MEADOW, 400)
        + road(W, H, GROUND)
    )


def school_land():
    return (
        sky(W, H)
        + sun(76, 74, 30)
        + cloud(470, 74)
        + hills(W, 322, 92)
        + tree(40, 326, 96)
        + tree(600, 326, 110)
        + bunting(-10, 320, 16, 18)
        + bunting(320, 650, 16, 18)
        + box(0, 322, W, 80, "#C4CBD2")
        + box(0, 322, W, 3, WHITE)
    )


# ---- pictures by kind of race ---------------------------------------------------------------------------------------


def against_the_clock(land, b, position, kit, crank=60):
    return land + clock(548, 340, 44, 172) + ride(b, 236, GROUND, 0.176, kit, position, crank)


def group(b, position, scale=0.128, places=dots("120,-16 300,-12 474,-14 196,14 392,18"), ground=GROUND):
    """Riders side by side, those at the back first."""
    return "".join(
        ride(
            b,
            x,
            ground + y,
            scale * (1 + y / 260),
            numbered(i),
            position if i % 3 else replace(position, back=position.back - 5),
            35 + i * 77,
        )
        for i, (x, y) in enumerate(places)
    )


def runners(scale=0.14, places=dots("120,-12 330,-14 520,-10 222,16 430,18"), ground=GROUND):
    return "".join(
        run(
            (RUNNING, STRIDING)[i % 2],
            x,
            ground + y,
            scale * (1 + y / 260),
            numbered(i),
            cover=("hair", "hair", "cap", "hair", "cap")[i % 5],
        )
        for i, (x, y) in enumerate(places)
    )


def team_trial():
    kit = Kit(BLUE, YELLOW, NAVY, YELLOW)
    return road_land() + "".join(
        ride(TRIAL, 92 + i * 146, GROUND, 0.104, kit, replace(AERO, back=17 + i % 2), 20 + i * 55) for i in range(4)
    )


def last_one_out():
    return boards(W, H, GROUND) + "".join(
        ride(TRACK, x, GROUND + y, 0.132, kit, TRACKING, crank)
        for x, y, kit, crank in ((96, 0, GREY, 150), (306, -12, numbered(1), 40), (452, 8, numbered(0), 100))
    )


def relay():
    """One rider sends the next one off with a push."""
    first, second = (214, GROUND + 8), (378, GROUND - 6)
    scale = 0.156
    back = ((second[0] - first[0]) / scale - 262, -880)
    return (
        forest_land()
        + ride(MOUNTAIN, *second, scale, numbered(2, 8), TRAIL, 15)
        + ride(
            MOUNTAIN,
            *first,
            scale,
            replace(numbered(2, 8), ponytail=True, hair="#5A3A28"),
            replace(TRAIL, back=38, elbow=1),
            130,
            hand=back,
        )
    )


def downhill():
    land = (
        sky(W, H)
        + sun(500, 70, 32)
        + cloud(120, 64, 0.9)
        + mountains(W, 330, 230)
        + "".join(pine(x, y, h) for x, y, h in ((46, 214, 130), (560, 352, 120), (612, 364, 96), (470, 336, 86)))
    )
    return (
        land
        + slope(W, H, 206, 386)
        + rock(96, 262, 1.1)
        + rock(520, 372, 0.9)
        + placed(rider(DOWNHILL, numbered(0, 5), STANDING, 0), 268, 286, 0.166, 14)
    )


def barriers():
    """Cyclo-cross: off the bicycle and over the planks."""
    planks = "".join(box(x, GROUND - 34, 12, 40, "#F3E7D3") + box(x, GROUND - 34, 12, 7, RED) for x in (346, 560))
    return autumn_land() + planks + carry(286, GROUND, 0.176, numbered(0))


def children(land, count=2):
    kits = (Kit(YELLOW, RED, BLUE, RED, bib="4"), Kit(RED, WHITE, NAVY, BLUE, "#C98D66", "#2B211C", ponytail=True, bib="9"))
    return land + "".join(
        ride(CHILD, x, GROUND + y, 0.188, kit, replace(SEATED_CHILD, cover="road"), crank, body=SMALL)
        for (x, y, crank), kit in list(zip(((178, 0, 20), (452, 8, 110)), kits))[:count]
    )


def swimmer(x, y, scale, cap=RED):
    """Head and arm over the water; y is the surface."""
    skin, deep = "#E9B48E", "#C99873"
    arm = bow(dots("-120,20 -60,-190 120,-215 250,-20"), skin, 62)
    head = (
        circle((70, -44), 92, skin)
        + path("M-20,-62 A94,94 0 0 1 156,-84 Z", cap)
        + blob(dots("118,-62 158,-66 166,-40 126,-36"), DARK)
    )
    back = blob(dots("-420,20 -300,-46 -120,-66 20,-30 40,30"), deep)
    splash = "".join(bow([(a, 6), (a + 50, -16), (a + 100, 6)], WHITE, 15) for a in (-480, -360, -130, 20, 190, 270))
    return placed(back + head + arm + box(-520, 14, 920, 150, "#7DB4DC") + splash, x, y, scale)


def triathlon():
    return (
        coast_land(140)
        + buoy(600, 240, 1)
        + buoy(258, 164, 0.7)
        + swimmer(356, 226, 0.2)
        + ride(TRIAL, 120, GROUND + 10, 0.132, numbered(1), AERO, 60)
        + run(RUNNING, 500, GROUND + 10, 0.15, numbered(0))
    )


def duathlon():
    return (
        road_land() + run(RUNNING, 122, GROUND + 4, 0.16, numbered(0)) + ride(TRIAL, 408, GROUND + 4, 0.15, numbered(0), AERO, 60)
    )


def triathlon_race():
    return (
        coast_land(108)
        + buoy(584, 146, 0.9)
        + swimmer(146, 154, 0.11, YELLOW)
        + swimmer(330, 172, 0.12)
        + swimmer(500, 160, 0.11, GREEN)
        + "".join(
            ride(TRIAL, x, GROUND + y, 0.108, numbered(i), AERO, 30 + i * 80)
            for i, (x, y) in enumerate(((96, 2), (302, 10), (506, 4)))
        )
    )


def duathlon_race():
    return (
        town_land()
        + "".join(
            run((RUNNING, STRIDING)[i % 2], x, GROUND + y, 0.126, numbered(i)) for i, (x, y) in enumerate(((70, -4), (190, 10)))
        )
        + "".join(
            ride(TRIAL, x, GROUND + y, 0.126, numbered(i + 2), AERO, 30 + i * 90)
            for i, (x, y) in enumerate(((350, -4), (510, 10)))
        )
    )


def season(land, b=None, foot=False):
    """Three on the steps, after many races."""
    steps, tops = podium(188, GROUND + 18, 300)
    people = "".join(
        placed(
            on_foot(
                (WAVING, CHEERING, WAVING)[i],
                replace(KITS[(1, 2, 0)[i]], bib=""),
                cover="hair",
                sleeve=0.0 if foot else 0.62,
                shorts=0.5 if foot else 0.68,
            ),
            x - 2,
            top + 2,
            0.118,
        )
        for i, (x, top) in enumerate(tops)
    )
    beside = (
        ""
        if b is None
        else placed(bicycle(b, 35), 84, GROUND + 14, 0.1) + placed(bicycle(replace(b, colour=RED), 35), 542, GROUND + 14, 0.1)
    )
    return land + bunting(-10, 320, 16, 18) + bunting(320, 650, 16, 18) + beside + people + steps


def strip(content, ground=138):
    """The lower 160 pixels of a landscape, with a row of racers."""
    return placed(content, 0, ground - GROUND)


def portraits(b, position, colours=(("#DCEBF5", 3), ("#FDF0C4", 1), ("#DDEFDD", 2), ("#F8DDD6", 0))):
    """One of each category, as far as the shoulders reach."""
    parts = ""
    for i, (ground, kit) in enumerate(colours):
        x = i * 160
        body = Body(size=0.84, head=1.14) if i == 2 else Body()
        parts += (
            f'<svg x="{x}" y="0" width="160" height="400">'
            + box(0, 0, 160, 400, ground)
            + circle((84, 196), 66, WHITE, opacity=0.55)
            + placed(
                rider(b, replace(KITS[kit], bib=str(i + 1)), position, 20 + i * 90, body=body), 50, 490 if i != 2 else 462, 0.25
            )
            + "</svg>"
            + box(x, 0, 3, 400, WHITE)
        )
    return parts


KINDS = {
    "carretera": lambda: road_land() + ride(ROAD, 288, GROUND, 0.176, numbered(0), HOODS, 20),
    "carretera cri": lambda: against_the_clock(road_land(), TRIAL, AERO, numbered(1)),
    "cre": team_trial,
    "circuito": lambda: town_land()
    + ride(ROAD, 166, GROUND - 4, 0.15, numbered(3), HOODS, 70)
    + ride(ROAD, 412, GROUND + 6, 0.156, numbered(2), DROPS, 10),
    "escuelas": lambda: children(school_land() + cone(40, 372, 0.9) + cone(318, 384) + cone(600, 376, 0.9)),
    "eliminacio": last_one_out,
    "pista": lambda: boards(W, H, GROUND) + ride(TRACK, 292, GROUND, 0.176, numbered(0), TRACKING, 30),
    "BTT": lambda: forest_land() + ride(MOUNTAIN, 278, GROUND, 0.168, numbered(2), TRAIL, 15),
    "btt cri": lambda: against_the_clock(forest_land(), MOUNTAIN, TRAIL, numbered(4), 20),
    "BTT kidscup": lambda: children(forest_land()),
    "team relay": relay,
    "descenso": downhill,
    "ciclo cros": barriers,
    "atletisme": lambda: forest_land()
    + rock(70, 352)
    + rock(590, 356, 0.8)
    + run(RUNNING, 316, GROUND, 0.172, numbered(0), cover="cap"),
    "atletisme cri": lambda: forest_land() + clock(520, 340, 44, 172) + run(STRIDING, 254, GROUND, 0.172, numbered(1)),
    "triatlon": triathlon,
    "Duatlon": duathlon,
    "carretera carrera": lambda: road_land() + group(ROAD, HOODS),
    "btt carrera": lambda: forest_land() + group(MOUNTAIN, TRAIL, 0.12),
    "ciclocross carrera": lambda: autumn_land()
    + ride(CROSS, 118, GROUND - 8, 0.124, numbered(1), HOODS, 60)
    + ride(CROSS, 314, GROUND + 4, 0.128, numbered(2), HOODS, 10)
    + carry(500, GROUND + 8, 0.13, numbered(0)),
    "atletisme carrera": lambda: forest_land() + runners(),
    "triatlon carrera": triathlon_race,
    "duatlon carrera": duathlon_race,
    "carretera challenge": lambda: season(road_land(), ROAD),
    "btt challenge": lambda: season(forest_land(), MOUNTAIN),
    "ciclocross challenge": lambda: season(autumn_land(), CROSS),
    "pista challenge": lambda: season(boards(W, H, GROUND), TRACK),
    "atletisme challenge": lambda: season(forest_land(), foot=True),
    "clas carretera": lambda: portraits(ROAD, HOODS),
    "clas btt": lambda: portraits(MOUNTAIN, TRAIL),
}
ROW = dots("62,-6 186,4 310,-6 434,4 556,-6")
STRIPS = {
    "carretera carrera 2": lambda: strip(road_land() + group(ROAD, HOODS, 0.076, ROW)),
    "btt carrera 2": lambda: strip(forest_land() + group(MOUNTAIN, TRAIL, 0.07, ROW)),
    "atletisme carrera 2": lambda: strip(forest_land() + runners(0.078, ROW)),
}


# ---- the programs' own pictures ---------------------------------------------------------------------------------------


def badge():
    """The mark and three lines of speed."""
    return (
        box(1, 1, 238, 118, NAVY, rx=18)
        + mark(160, 66, 39)
        + "".join(
            line([(x, y), (106 - abs(y - 66) * 0.25, y)], colour, 8)
            for x, y, colour in ((46, 48, YELLOW), (26, 66, WHITE), (56, 84, "#8FB4E3"))
        )
    )


def cover():
    """The start window: the road to a finish."""
    land = (
        sky(800, 450)
        + sun(640, 84, 42)
        + cloud(150, 78, 1.3)
        + cloud(430, 54, 0.9)
        + mountains(800, 318, 230)
        + hills(800, 386, 100)
    )
    trees = "".join(tree(x, 376, h) for x, h in ((34, 76), (92, 54), (758, 90)))
    places = dots("150,-10 330,-12 500,-8 232,20 420,22 610,14")
    return land + trees + road(800, 450, 396, 50) + group(ROAD, HOODS, 0.142, places, 394)


def backdrop(paper):
    """A landscape that is hardly there, as lists and texts stand on it."""
    land = (
        mountains(640, 262, 170, "")
        + hills(640, 322, 74)
        + "".join(tree(x, 314, h) for x, h in ((30, 46), (60, 34), (604, 52)))
        + box(0, 318, 640, 60, ASPHALT)
        + "".join(box(x, 344, 40, 3, WHITE) for x in range(-10, 640, 84))
        + group(ROAD, HOODS, 0.062, dots("404,-4 476,-4 552,-4 440,10 516,10"), 334)
    )
    return box(0, 0, 1920, 1080, paper) + placed(land, 0, 0, 3, 0, 0.13)


def card_shield(field, charge):
    return placed(shield(field, charge), -2, -2, 0.82)


def shield_tile(field, charge):
    """A shield on a ground of its own, for files that cannot be transparent."""
    return box(0, 0, 200, 200, NAVY) + placed(shield(field, charge, edge=NAVY, rim=YELLOW), 8, 6, 0.92)


def peaks():
    return ridge(dots("0,150 46,96 70,118 112,62 150,112 170,96 200,130"), "#9DB9D2", 200, WHITE)


def cyclist_charge(meadow):
    return (
        peaks()
        + box(0, 150, 200, 50, meadow)
        + placed(rider(replace(ROAD, tyre=36), replace(KITS[0], bib=""), HOODS, 20), 88, 156, 0.079)
    )


def runner_charge():
    return (
        peaks()
        + hill(dots("0,158 60,146 130,152 200,138"), FOREST, 200)
        + placed(on_foot(RUNNING, replace(KITS[0], bib="")), 96, 154, 0.078)
    )


def duathlon_charge():
    return (
        box(100, 0, 100, 200, YELLOW)
        + placed(on_foot(RUNNING, replace(KITS[0], bib="")), 64, 134, 0.054)
        + circle((138, 88), 24, stroke=NAVY, stroke_width=7)
        + "".join(line([(138, 88), toward((138, 88), a, 21)], NAVY, 2.2) for a in range(0, 360, 30))
        + circle((138, 88), 5, NAVY)
    )


def triathlon_charge():
    waves = "".join(
        bow([(x, y), (x + 11, y - 6), (x + 22, y), (x + 33, y + 6), (x + 44, y)], WHITE, 4.5)
        for y in (34, 50)
        for x in (8, 52, 96, 140)
    )
    return placed(duathlon_charge(), 0, 26, 1) + box(0, 0, 200, 66, BLUE) + waves + box(0, 64, 200, 5, WHITE)


def header(kind):
    """Over a printed page: 170 mm wide, little ink."""
    land, b, position, scale = (
        (mountains(2008, 150, 150, ""), ROAD, HOODS, 0.083),
        (hills(2008, 150, 110), MOUNTAIN, TRAIL, 0.077),
        (box(0, 0, 2008, 165, SKY) + box(0, 92, 2008, 5, BLUE) + box(0, 118, 2008, 4, RED), TRACK, TRACKING, 0.083),
    )[kind]
    riders = "".join(
        placed(rider(b, numbered(i), position, 20 + i * 65), x, 146, scale)
        for i, x in enumerate((980, 1140, 1300, 1470, 1640, 1830))
    )
    return (
        box(0, 0, 2008, 165, WHITE)
        + placed(land, 0, 0, 1, 0, 0.5)
        + box(0, 147, 2008, 18, NAVY)
        + box(0, 143, 2008, 4, YELLOW)
        + mark(92, 82, 42, NAVY, "#8FB4E3", RED)
        + riders
    )


def footer(kind):
    colour = (NAVY, GREEN, BLUE)[kind]
    return (
        box(0, 0, 2008, 118, WHITE)
        + box(0, 30, 2008, 10, colour)
        + box(0, 44, 2008, 4, YELLOW)
        + box(930, 0, 148, 118, WHITE)
        + mark(1004, 68, 34, colour, "#8FB4E3", RED)
        + chequers(0, 54, 16, 2, 12, colour)
        + chequers(2008 - 192, 54, 16, 2, 12, colour)
    )


def screen_strip():
    riders = "".join(
        placed(rider(ROAD, numbered(i), HOODS, 20 + i * 65), x, 66, 0.036) for i, x in enumerate(range(300, 960, 74))
    )
    return (
        box(0, 0, 1010, 73, SKY)
        + mountains(1010, 62, 62, "")
        + box(0, 65, 1010, 8, ASPHALT)
        + box(0, 0, 190, 73, NAVY)
        + mark(95, 41, 22)
        + chequers(190, 1, 2, 6, 12)
        + riders
    )


def finish():
    """A sprint under the arch, 640 x 480."""
    land = sky(640, 480) + sun(96, 84, 36) + cloud(470, 60, 1.1) + mountains(640, 330, 210) + hills(640, 396, 90)
    crowd = "".join(
        circle((x, 334 + x % 11), 10, KITS[x % 5].skin) + box(x - 12, 346 + x % 11, 24, 60, KITS[x % 3].jersey, rx=9)
        for x in range(6, 640, 26)
    )
    return (
        land
        + crowd
        + gate(392, 412, 236, 322, NAVY)
        + barrier(-20, 660, 410, 46)
        + road(640, 480, 426, 56)
        + chequers(538, 402, 3, 7, 8)
        + ride(ROAD, 110, 414, 0.15, numbered(3), DROPS, 60)
        + ride(ROAD, 262, 440, 0.172, numbered(1), DROPS, 200)
        + ride(ROAD, 430, 430, 0.172, numbered(0), DROPS, 20)
    )


def diploma():
    """A4 across; name, club and time are printed between 90 and 155 mm from the top."""
    land = placed(mountains(1652, 1130, 300, "") + hills(1652, 1150, 120), 0, 0, 1, 0, 0.42)
    land = f'<svg x="51" y="51" width="1652" height="1138" viewBox="51 51 1652 1138">{placed(land, 51, 0)}</svg>'
    riders = "".join(
        placed(rider(ROAD, numbered(i), HOODS, 20 + i * 65), x, 1146, 0.115)
        for i, x in enumerate((230, 470, 700, 940, 1180, 1430))
    )
    sprig = bow([(0, 0), (150, -26), (290, -8)], YELLOW, 7) + "".join(
        placed(blob(dots("0,0 16,-15 46,-12 56,0 30,7"), YELLOW), x, -18 + abs(x - 150) * 0.09, 1, turn)
        for x in range(30, 280, 42)
        for turn in (-38, 38)
    )
    sprigs = placed(sprig, 1246, 252) + f'<g transform="translate(508 252) scale(-1 1)">{sprig}</g>'
    frame = box(28, 28, 1698, 1184, "none", stroke=NAVY, stroke_width=14) + box(
        48, 48, 1658, 1144, "none", stroke=YELLOW, stroke_width=5
    )
    title = words("DIPLOMA", (874, 282), 104, NAVY, font_family="DejaVu Serif", letter_spacing=18)
    return (
        box(0, 0, 1754, 1240, "#FFFEFA")
        + land
        + box(51, 1146, 1652, 43, NAVY)
        + riders
        + frame
        + mark(877, 138, 44, NAVY, "#8FB4E3", RED)
        + sprigs
        + title
    )


def pointer():
    """A bicycle of 32 pixels, with a light edge to be seen on any ground."""
    back, front, pedals, saddle, bar = (7.5, 21), (24.5, 21), (14.5, 21), (12, 11.5), (21.5, 11)
    lines = (
        [back, pedals, saddle, back],
        [pedals, (21.8, 13.5), (12.6, 13.5)],
        [front, bar, (24.5, 10)],
        [(9.8, 10.5), (14, 10.5)],
    )
    drawing = "".join(
        "".join(circle(c, 6, stroke=WHITE if halo else DARK, stroke_width=4.4 if halo else 2) for c in (back, front))
        + "".join(line(points, WHITE if halo else RED, 4.4 if halo else 1.9) for points in lines)
        for halo in (True, False)
    )
    return drawing


def application():
    return box(8, 8, 240, 240, NAVY, rx=52) + mark(128, 142, 76)


OTHERS = {
    "datos/imagenes/tapa2.gif": ((800, 450), 96, cover),
    "datos/imagenes/tapa-cat.jpg": ((1920, 1080), 96, lambda: backdrop("#FCFDEB")),
    "datos/imagenes/tapa-cas.jpg": ((1920, 1080), 96, lambda: backdrop("#EFFAF4")),
    "datos/imagenes/logo.gif": ((240, 120), 96, badge),
    "datos/imagenes/logo petit.gif": ((120, 60), 96, lambda: placed(badge(), 0, 0, 0.5)),
    "datos/imagenes/EscutPrimerCat2.gif": ((160, 160), 96, lambda: card_shield("#FFF3B0", cyclist_charge("#E8C65A"))),
    "datos/imagenes/EscutPrimer.gif": ((160, 160), 96, lambda: card_shield("#DAF6E5", cyclist_charge("#7DB894"))),
    "datos/imagenes/EscutPrimerTri.gif": ((160, 160), 96, lambda: card_shield(SKY, triathlon_charge())),
    "datos/imagenes/EscutPrimerMunt.gif": ((160, 160), 96, lambda: card_shield(SKY, runner_charge())),
    "datos/escudos/escudo-Ciclismo.jpg": ((200, 200), 96, lambda: shield_tile(SKY, cyclist_charge(MEADOW))),
    "datos/escudos/escudo-elegido.jpg": ((200, 200), 96, lambda: shield_tile(SKY, cyclist_charge(MEADOW))),
    "datos/escudos/escudo-Triatlon2.jpg": ((200, 200), 96, lambda: shield_tile(SKY, triathlon_charge())),
    "datos/escudos/escudo-Triatlon.jpg": ((200, 200), 96, lambda: shield_tile(SKY, placed(duathlon_charge(), -8, 6, 1.08))),
    "datos/escudos/escudo-Muntanya.jpg": ((200, 200), 96, lambda: shield_tile(SKY, runner_charge())),
    "datos/cabezales/logo.jpg": ((1010, 73), 96, screen_strip),
    "datos/foto.jpg": ((1280, 960), 96, lambda: placed(finish(), 0, 0, 2)),
    "datos/diploma.jpg": ((1754, 1240), 150, diploma),
    "bicycle.ICO": ((32, 32), 96, pointer),
    "../../pictures/app.svg": ((256, 256), 96, application),
    "../../pictures/app.png": ((96, 96), 96, lambda: placed(application(), 0, 0, 0.375)),
}
for i, name in enumerate(("cabezal", "cabezal2", "cabezal3")):
    OTHERS[f"datos/cabezales/{name}.jpg"] = ((2008, 165), 300, lambda i=i: header(i))
    OTHERS[f"datos/cabezales/{name} bajo.jpg"] = ((2008, 118), 300, lambda i=i: footer(i))


# ---- files ----------------------------------------------------------------------------------------------------------


def pictures():
    """Path below the installed folder, size in pixels, dots per inch, content."""
    for name, content in KINDS.items():
        yield f"datos/imagenes/{name}.jpg", (640, 400), 96, content
    for name, content in STRIPS.items():
        yield f"datos/imagenes/{name}.jpg", (640, 160), 96, content
    for name, (size, dpi, content) in OTHERS.items():
        yield name, size, dpi, content


def render(file, size, dpi, content, folder):
    width, height = size
    source, pixels = (file if file.suffix == ".svg" else folder / "picture.svg"), folder / "picture.png"
    source.write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}">{content()}</svg>',
        encoding="utf-8",
    )
    if file == source:
        return
    subprocess.run(["rsvg-convert", source, "-o", pixels], check=True)
    file.parent.mkdir(parents=True, exist_ok=True)
    resolution = ["-units", "PixelsPerInch", "-density", str(dpi)]
    form = {
        ".jpg": ["-background", "white", "-flatten", "-quality", "86"],
        ".gif": ["-channel", "A", "-threshold", "50%", "+channel", "+dither", "-colors", "255"],
        ".ICO": [],
        ".png": [],
    }[file.suffix]
    subprocess.run(
        ["convert", pixels, "-strip", *form, *resolution, ("ico:" if file.suffix == ".ICO" else "") + str(file)], check=True
    )


def main():
    wanted = sys.argv[1] if len(sys.argv) > 1 else ""
    with tempfile.TemporaryDirectory() as folder:
        for name, size, dpi, content in pictures():
            if wanted in name:
                render(INSTALLED / name, size, dpi, content, Path(folder))


if __name__ == "__main__":
    main()
