"""What stands behind and under the riders. Lengths are pixels of a picture 400 high; `ground` is where the wheels touch."""
import math

from shapes import add, blob, bow, box, circle, dots, curve, line, mixed, path, placed, polygon, toward
from figures import BLUE, DARK, GREEN, NAVY, RED, SKY, STEEL, WHITE, YELLOW

MEADOW, FOREST, EARTH, ASPHALT, WOOD = "#B9D3A4", "#6FA183", "#C9A77C", "#76828F", "#E4C79B"


def sky(width, height, colour=SKY):
    return box(0, 0, width, height, colour)


def sun(x, y, radius=34):
    return circle((x, y), radius * 1.45, "#F3EED3") + circle((x, y), radius, YELLOW)


def cloud(x, y, size=1.0):
    return placed(
        path("M-46,14 a17,17 0 0 1 6,-33 a27,27 0 0 1 50,-7 a20,20 0 0 1 32,17 a12,12 0 0 1 2,23 Z", WHITE, opacity=0.85),
        x,
        y,
        size,
    )


def ridge(points, colour, floor, snow=""):
    """A row of peaks; the highest ones may wear snow."""
    peaks = polygon([(points[0][0], floor), *points, (points[-1][0], floor)], colour)
    if not snow:
        return peaks
    top = min(y for _, y in points)
    caps = ""
    for (x0, y0), (x, y), (x1, y1) in zip(points, points[1:], points[2:]):
        if y < y0 and y < y1 and y < top + 45:
            depth = 26
            left = (x + (x0 - x) * depth / (y0 - y), y + depth)
            right = (x + (x1 - x) * depth / (y1 - y), y + depth)
            caps += polygon(
                [
                    (x, y),
                    right,
                    (x + (right[0] - x) * 0.3, y + depth * 0.62),
                    (x, y + depth * 1.05),
                    (x - (x - left[0]) * 0.4, y + depth * 0.6),
                    left,
                ],
                snow,
            )
    return peaks + caps


def mountains(width, floor, height=190, snow=WHITE):
    far = dots("-20,0.50 0.10,0.74 0.2,0.52 0.35,0.98 0.48,0.58 0.60,0.84 0.72,0.5 0.88,0.9 1.05,0.4")
    near = dots("-20,0.30 0.14,0.46 0.3,0.2 0.46,0.38 0.66,0.22 0.80,0.5 1.05,0.24")

    def spread(rows):
        return [(x if x < 0 else x * width, floor - height * y) for x, y in rows]

    return ridge(spread(far), "#B7CCE0", floor + 90, snow) + ridge(spread(near), "#9DB9D2", floor + 90)


def hill(points, colour, floor):
    return path(curve(points, closed=False) + f"L{points[-1][0]},{floor} L{points[0][0]},{floor}Z", colour)


def hills(width, floor, height=70, colour=MEADOW):
    back = [
        (-20, floor - height * 0.6),
        (width * 0.22, floor - height),
        (width * 0.5, floor - height * 0.45),
        (width * 0.78, floor - height * 0.86),
        (width + 20, floor - height * 0.4),
    ]
    front = [
        (-20, floor - height * 0.2),
        (width * 0.3, floor - height * 0.1),
        (width * 0.62, floor - height * 0.46),
        (width + 20, floor - height * 0.12),
    ]
    return hill(back, mixed(colour, "#9DB9D2", 0.35), floor) + hill(front, colour, floor)


def pine(x, y, height, colour=FOREST):
    w = height * 0.24
    return box(x - height * 0.025, y - height * 0.16, height * 0.05, height * 0.16, "#7A5C44") + "".join(
        polygon(
            [(x, y - height * top), (x + w * wide, y - height * low), (x - w * wide, y - height * low)], mixed(colour, DARK, dark)
        )
        for top, low, wide, dark in ((0.66, 0.12, 1, 0.1), (0.84, 0.38, 0.8, 0.04), (1, 0.62, 0.56, 0))
    )


def tree(x, y, height, colour=FOREST):
    return (
        line([(x, y), (x, y - height * 0.5)], "#7A5C44", height * 0.06)
        + circle((x, y - height * 0.66), height * 0.27, colour)
        + circle((x + height * 0.17, y - height * 0.52), height * 0.18, mixed(colour, DARK, 0.08))
        + circle((x - height * 0.16, y - height * 0.5), height * 0.17, colour)
    )


def bare_tree(x, y, height):
    colour = "#8C7A6B"
    return line([(x, y), (x + 2, y - height)], colour, height * 0.06) + "".join(
        line([(x + 1, y - height * at), (x + side * height * 0.24, y - height * (at + 0.26))], colour, height * 0.035)
        for at, side in dots("0.36,1 0.46,-1 0.62,1 0.7,-1")
    )


def road(width, height, ground, thickness=44):
    """A road seen from its side; the wheels touch a little below its edge."""
    top = ground - thickness * 0.45
    return (
        box(0, top - 7, width, height - top + 7, mixed(MEADOW, FOREST, 0.45))
        + box(0, top, width, thickness, ASPHALT)
        + box(0, top + 4, width, 2.5, WHITE, opacity=0.8)
        + "".join(box(x, top + thickness * 0.72, 46, 4, WHITE, opacity=0.8) for x in range(-16, int(width), 92))
    )


def trail(width, height, ground, colour=EARTH):
    top = ground - 12
    stones = "".join(
        placed(blob(dots("-9,0 -6,-7 4,-8 10,0"), mixed(colour, DARK, 0.3)), x, ground + 8 + (x * 7) % 23, 0.7 + (x % 5) / 7)
        for x in range(22, int(width), 67)
    )
    wave = [(x, top + (4 if i % 2 else -3)) for i, x in enumerate(range(-40, int(width) + 80, 80))]
    return hill([(x, y - 10) for x, y in wave], FOREST, height) + hill(wave, colour, height) + stones


def slope(width, height, left, right, colour=EARTH):
    """A trail that falls from left to right."""
    wave = [
        (-20, left),
        (width * 0.3, left + (right - left) * 0.34),
        (width * 0.62, left + (right - left) * 0.58),
        (width + 20, right),
    ]
    return hill([(x, y - 9) for x, y in wave], FOREST, height) + hill(wave, colour, height)


def rock(x, y, size=1.0):
    return placed(
        polygon(dots("-30,0 -22,-22 -2,-32 20,-22 32,0"), "#9AA3AC") + polygon(dots("-2,-32 20,-22 32,0 6,0"), "#838D98"),
        x,
        y,
        size,
    )


def boards(width, height, ground):
    """The banking of a track, with the lines that every track has."""
    top = ground - 122
    seats = box(0, 0, width, top, "#D5DFEA") + "".join(box(0, y, width, 9, "#C3D0DE") for y in range(34, int(top) - 22, 24))
    heads = "".join(
        circle((x + (y // 24 % 2) * 13, y), 7, (RED, BLUE, YELLOW, WHITE, GREEN, STEEL)[(x * 5 + y * 3) // 7 % 6], opacity=0.4)
        for y in range(32, int(top) - 22, 24)
        for x in range(8, int(width), 26)
    )
    rail = box(0, top - 18, width, 18, NAVY) + box(0, top - 18, width, 4, WHITE)
    planks = box(0, top, width, height - top, WOOD) + "".join(
        box(0, y, width, 1.6, mixed(WOOD, DARK, 0.12)) for y in range(int(top) + 15, int(height), 15)
    )
    return (
        seats
        + heads
        + rail
        + planks
        + box(0, ground - 48, width, 6, BLUE)
        + box(0, ground + 14, width, 5, RED)
        + box(0, ground + 30, width, 5, DARK)
        + box(0, ground + 42, width, 40, "#8FC1E3")
    )


def clock(x, ground, radius=40, post=150):
    """The clock that counts down to a start."""
    c = (x, ground - post)
    marks = "".join(
        line([toward(c, a, radius * 0.72), toward(c, a, radius * 0.84)], NAVY, radius * (0.08 if a % 90 else 0.13))
        for a in range(0, 360, 30)
    )
    return (
        line([(x, ground), c], DARK, radius * 0.16)
        + line([(x - radius * 0.5, ground), (x + radius * 0.5, ground)], DARK, radius * 0.18)
        + circle(c, radius * 1.06, NAVY)
        + circle(c, radius * 0.92, WHITE)
        + path(
            f"M{c[0]},{c[1]} L{c[0]},{c[1] - radius * 0.66} A{radius * 0.66},{radius * 0.66} 0 0 0 {c[0] - radius * 0.66},{c[1]} Z",
            YELLOW,
        )
        + marks
        + line([c, toward(c, -90, radius * 0.62)], DARK, radius * 0.09)
        + line([c, toward(c, 180, radius * 0.56)], RED, radius * 0.09)
        + circle(c, radius * 0.1, DARK)
    )


def cone(x, y, size=1.0):
    return placed(
        polygon(dots("-5,-34 5,-34 13,0 -13,0"), "#F08A3C")
        + polygon(dots("-7.6,-22 7.6,-22 10,-12 -10,-12"), WHITE)
        + box(-18, -3, 36, 5, "#D9752A"),
        x,
        y,
        size,
    )


def bunting(x0, x1, y, sag=16, count=12):
    colours = (RED, YELLOW, BLUE, WHITE, GREEN)
    at = [(x0 + (x1 - x0) * i / count, y + sag * math.sin(math.pi * i / count)) for i in range(count + 1)]
    return bow(at, DARK, 1.4) + "".join(
        polygon([a, b, ((a[0] + b[0]) / 2, (a[1] + b[1]) / 2 + (b[0] - a[0]) * 0.78)], colours[i % 5])
        for i, (a, b) in enumerate(zip(at, at[1:]))
    )


def barrier(x0, x1, ground, height=40):
    """Fences along a course, hung with plain cloths."""
    parts, x, i = "", x0, 0
    while x < x1:
        parts += box(x, ground - height, 74, height * 0.72, (NAVY, YELLOW, RED, BLUE)[i % 4]) + box(
            x + 8, ground - height * 0.68, 58, height * 0.1, WHITE, opacity=0.75
        )
        parts += line([(x + 37, ground - height * 0.3), (x + 37, ground)], STEEL, 3)
        x, i = x + 78, i + 1
    return line([(x0, ground - height - 2), (x, ground - height - 2)], STEEL, 3) + parts


def chequers(x, y, columns, rows, size, colour=DARK):
    return box(x, y, columns * size, rows * size, WHITE) + "".join(
        box(x + c * size, y + r * size, size, size, colour) for c in range(columns) for r in range(rows) if (c + r) % 2 == 0
    )


def gate(x, ground, width=200, height=250, colour=RED):
    """An arch over the finish line."""
    post = width * 0.09
    return (
        box(x, ground - height, post, height, colour)
        + box(x + width - post, ground - height, post, height, colour)
        + box(x, ground - height, width, height * 0.17, colour, rx=6)
        + chequers(x + post * 1.4, ground - height * 0.965, int((width - post * 2.8) // 9), 3, 9)
    )


def houses(width, floor):
    parts, x, i = "", -12, 0
    walls, roofs = ("#F3E7D3", "#EBD9C0", "#F7F0E2", "#E6DCCB"), ("#CF8163", "#BE6F55")
    while x < width:
        w, h = 56 + (i * 23) % 34, 66 + (i * 37) % 58
        parts += box(x, floor - h, w, h, walls[i % 4]) + polygon(
            [(x - 4, floor - h), (x + w / 2, floor - h - 22), (x + w + 4, floor - h)], roofs[i % 2]
        )
        parts += "".join(
            box(wx, wy, 9, 13, "#8FA9C0")
            for wy in range(int(floor - h + 14), int(floor - 26), 26)
            for wx in range(int(x + 10), int(x + w - 14), 19)
        )
        x, i = x + w + 3, i + 1
    tower = width * 0.74
    return (
        parts
        + box(tower, floor - 178, 34, 178, "#EAD8BC")
        + polygon([(tower - 5, floor - 178), (tower + 17, floor - 214), (tower + 39, floor - 178)], roofs[0])
        + box(tower + 11, floor - 162, 12, 20, "#8FA9C0", rx=6)
    )


def sea(width, top, bottom):
    waves = "".join(
        bow([(x, y), (x + 13, y - 4), (x + 26, y)], WHITE, 2.4, opacity=0.7)
        for y in range(int(top) + 14, int(bottom) - 2, 17)
        for x in range((y * 3) % 60 - 20, int(width), 88)
    )
    return box(0, top, width, bottom - top, "#7DB4DC") + waves


def buoy(x, y, size=1.0):
    return placed(blob(dots("-15,0 -12,-17 0,-24 12,-17 15,0"), "#F08A3C") + box(-13, -12, 26, 5, WHITE), x, y, size)


def podium(x, ground, width=300):
    """Steps for three; gives the tops as well, second, first, third."""
    w, tops = width / 3, (ground - 52, ground - 80, ground - 36)
    steps = "".join(
        box(x + i * w, top, w, ground - top, (BLUE, NAVY, BLUE)[i]) + box(x + i * w, top, w, 7, WHITE)
        for i, top in enumerate(tops)
    )
    return steps, [(x + (i + 0.5) * w, top) for i, top in enumerate(tops)]


def shield(field, charge, edge=NAVY, rim=WHITE):
    """A shield 200 high; the charge is drawn inside it."""
    shape = "M22,14 H178 V96 C178,146 142,174 100,190 C58,174 22,146 22,96 Z"
    return (
        f'<clipPath id="shield"><path d="{shape}"/></clipPath><g clip-path="url(#shield)">'
        + path(shape, field)
        + charge
        + "</g>"
        + path(shape, stroke=rim, stroke_width=14, stroke_linejoin="round")
        + path(shape, stroke=edge, stroke_width=7, stroke_linejoin="round")
    )


def mark(x, y, radius, ring=WHITE, spokes="#8FB4E3", hand=YELLOW):
    """The system's own mark: a wheel that is a stopwatch."""
    c, r = (x, y), radius
    lines = "".join(line([toward(c, a, r * 0.2), toward(c, a, r * 0.76)], spokes, r * 0.045) for a in range(0, 360, 30))
    return (
        line([toward(c, -90, r * 0.9), toward(c, -90, r * 1.26)], ring, r * 0.2, stroke_linecap="butt")
        + line([add(c, (-r * 0.2, -r * 1.3)), add(c, (r * 0.2, -r * 1.3))], ring, r * 0.2)
        + line([toward(c, -45, r * 1.02), toward(c, -45, r * 1.2)], ring, r * 0.18)
        + circle(c, r * 0.88, stroke=ring, stroke_width=r * 0.22)
        + lines
        + line([c, toward(c, -52, r * 0.66)], hand, r * 0.15)
        + circle(c, r * 0.17, hand)
    )


def shadow(x, y, width, strength=0.16):
    return f'<ellipse cx="{x:.0f}" cy="{y:.0f}" rx="{width / 2:.0f}" ry="{max(3, width / 44):.0f}" fill="{DARK}" opacity="{strength}"/>'
