"""Bicycles, riders and runners, built from measures in millimetres: the ground lies at y = 0, ahead is to the right."""
import math
from dataclasses import dataclass, replace

from shapes import (
    Limb, add, blob, bow, box, circle, dots, curve, joint, line, mixed, path, placed, polygon, toward, turned, words,
)

NAVY, BLUE, SKY, YELLOW, RED, GREEN, WHITE = "#12306B", "#2F6DB5", "#DCEBF5", "#FFC93C", "#D8483A", "#3E8E6B", "#FFFFFF"
DARK, STEEL = "#1B2430", "#8A97A6"


# ---- bicycles -------------------------------------------------------------------------------------------------------


@dataclass(frozen=True)
class Bicycle:
    """Places are measured from the bottom bracket; y points down."""

    colour: str = NAVY
    wheel: float = 340
    tyre: float = 24
    knobs: bool = False
    rear: str = "spokes"  # or "disc", "deep"
    front: str = "spokes"
    rear_axle: tuple = (-404, -70)
    front_axle: tuple = (588, -70)
    head_top: tuple = (390, -562)
    head_bottom: tuple = (432, -424)
    seat_top: tuple = (-142, -482)
    saddle: tuple = (-212, -716)
    fork: str = "rigid"  # or "suspension"
    tube: float = 36
    bar: str = "drop"  # or "flat", "aero", "track"
    clamp: tuple = (492, -604)
    crank: float = 172
    shock: bool = False

    @property
    def height(self):
        """How high the bottom bracket stands over the ground."""
        return self.wheel + self.rear_axle[1]

    @property
    def hoods(self):
        return add(self.clamp, {"drop": (92, -34), "track": (72, 104), "flat": (14, -16), "aero": (236, -62)}[self.bar])

    @property
    def drops(self):
        return add(self.clamp, (72, 104))


ROAD = Bicycle()
TRIAL = replace(
    ROAD,
    rear="disc",
    front="deep",
    bar="aero",
    tube=44,
    saddle=(-158, -724),
    seat_top=(-112, -492),
    head_top=(408, -520),
    clamp=(478, -548),
)
TRACK = replace(
    ROAD,
    rear="disc",
    front="deep",
    bar="track",
    front_axle=(566, -58),
    rear_axle=(-392, -58),
    head_top=(392, -540),
    clamp=(490, -560),
)
MOUNTAIN = Bicycle(
    wheel=368,
    tyre=54,
    knobs=True,
    rear_axle=(-432, -58),
    front_axle=(706, -58),
    head_top=(444, -610),
    head_bottom=(484, -510),
    seat_top=(-128, -428),
    saddle=(-222, -706),
    fork="suspension",
    tube=42,
    bar="flat",
    clamp=(496, -652),
)
DOWNHILL = replace(
    MOUNTAIN,
    rear_axle=(-440, -22),
    front_axle=(790, -22),
    head_top=(444, -600),
    head_bottom=(492, -490),
    seat_top=(-104, -330),
    saddle=(-186, -520),
    tube=52,
    shock=True,
    clamp=(492, -650),
)
CHILD = Bicycle(
    wheel=262,
    tyre=46,
    knobs=True,
    rear_axle=(-330, -8),
    front_axle=(502, -8),
    head_top=(300, -470),
    head_bottom=(330, -372),
    seat_top=(-96, -300),
    saddle=(-150, -470),
    tube=38,
    bar="flat",
    clamp=(318, -530),
    crank=127,
)


def wheel(centre, bicycle, kind):
    radius, tyre = bicycle.wheel, bicycle.tyre
    rim = radius - tyre
    parts = []
    if kind == "disc":
        parts += [
            circle(centre, rim, mixed(DARK, WHITE, 0.16)),
            circle(centre, rim * 0.62, stroke=mixed(DARK, WHITE, 0.4), stroke_width=10),
        ]
    else:
        depth = 64 if kind == "deep" else 15
        for i in range(18):
            a = toward(centre, i * 20 + 4, 24)
            parts.append(line([a, toward(centre, i * 20 + (16 if i % 2 else -8), rim - depth / 2)], STEEL, 5))
        parts.append(
            circle(centre, rim - depth / 2, stroke=mixed(DARK, WHITE, 0.2) if kind == "deep" else STEEL, stroke_width=depth)
        )
    parts.append(circle(centre, radius - tyre / 2, stroke=DARK, stroke_width=tyre))
    if bicycle.knobs:
        parts.append(circle(centre, radius - 2, stroke=DARK, stroke_width=14, stroke_dasharray="22 17"))
    parts.append(circle(centre, 26, DARK))
    return "".join(parts)


def handlebar(b):
    c = b.clamp
    if b.bar in ("drop", "track"):
        turn = [add(c, p) for p in dots("0,0 52,2 92,22 104,66 72,112 8,122")]
        lever = (
            ""
            if b.bar == "track"
            else (
                blob([add(c, p) for p in dots("62,-10 84,-48 104,-50 112,-18 100,18 78,16")], DARK)
                + bow([add(c, p) for p in ((106, -24), (122, 20), (104, 74))], DARK, 13)
            )
        )
        return bow(turn, DARK, 27) + lever
    if b.bar == "aero":
        return (
            bow([add(c, p) for p in dots("-8,4 64,4 118,12 150,-4")], DARK, 28)
            + bow([add(c, p) for p in dots("-40,-46 130,-46 222,-62 246,-84")], DARK, 22)
            + line([add(c, (0, 0)), add(c, (0, -44))], DARK, 26)
            + line([add(c, (-76, -54)), add(c, (10, -54))], DARK, 30)
        )
    return line([add(c, (-26, -4)), add(c, (22, -12))], DARK, 30) + line([add(c, (22, -10)), add(c, (62, 18))], DARK, 10)


def bicycle_frame(b, pedal):
    dark = mixed(b.colour, DARK, 0.35)
    bb, tube = (0, 0), b.tube
    crown = add(b.head_bottom, (4, 14))
    parts = []
    if b.fork == "suspension":
        middle = ((crown[0] * 0.56 + b.front_axle[0] * 0.44), (crown[1] * 0.56 + b.front_axle[1] * 0.44))
        parts += [
            line([crown, middle], STEEL, 30),
            line([middle, b.front_axle], DARK, 46),
            line([add(crown, (-14, 0)), add(crown, (14, 4))], DARK, 42),
        ]
    else:
        near_axle = add(b.front_axle, (-26, -66))
        parts.append(
            bow([crown, ((crown[0] + near_axle[0]) / 2 - 4, (crown[1] + near_axle[1]) / 2), near_axle, b.front_axle], dark, 27)
        )
    if b.shock:
        parts += [line([b.rear_axle, (-10, -70)], dark, 32), line([b.rear_axle, (-60, -280), (20, -300)], dark, 28)]
    else:
        parts += [line([b.rear_axle, bb], dark, 23), line([b.rear_axle, add(b.seat_top, (4, 34))], dark, 18)]
    head = (b.head_bottom[0] - b.head_top[0], b.head_bottom[1] - b.head_top[1])
    post = (b.saddle[0] + 8, b.saddle[1] + 20)
    parts += [
        line([b.seat_top, post], DARK, 27),
        line([bb, b.seat_top], b.colour, tube * 0.84),
        line([add(b.seat_top, (6, 26)), add(b.head_top, head, 0.26)], b.colour, tube * 0.8),
        line([bb, add(b.head_bottom, head, -0.22)], b.colour, tube * 1.12),
        line([b.head_top, b.head_bottom], b.colour, tube * 1.12),
        line([add(b.head_top, (-6, -20)), b.clamp], DARK, 27),
    ]
    if b.shock:
        parts += [line([(10, -300), (196, -262)], STEEL, 18), line([(50, -292), (150, -271)], YELLOW, 44)]
    s = b.saddle
    parts.append(path(curve([add(s, p) for p in dots("-138,-18 -60,-14 40,-12 142,-6 146,8 60,14 -30,26 -122,18")]), DARK))
    ring, cog = (0, 0), b.rear_axle
    big, small = (66 if b.knobs else 96), 44
    parts += [
        line([(0, -big), add(cog, (0, -small))], DARK, 9),
        line([(0, big), add(cog, (34, 96 if b.knobs else 76))], DARK, 9)
        if b.bar != "track"
        else line([(0, big), add(cog, (0, small))], DARK, 9),
        circle(cog, small, DARK),
        circle(ring, big, stroke=DARK, stroke_width=17),
        circle(ring, 32, DARK),
    ]
    if b.bar != "track":
        parts.append(line([add(cog, (8, 34)), add(cog, (34, 92 if b.knobs else 72))], DARK, 20))
    parts.append(line([bb, pedal], DARK, 28))
    return "".join(parts)


def bicycle(b, crank=20):
    """The bicycle alone, standing on the ground."""
    near, far = toward((0, 0), crank, b.crank), toward((0, 0), crank + 180, b.crank)
    return placed(
        "".join(
            (
                line([(0, 0), far], mixed(DARK, WHITE, 0.2), 26),
                line([add(far, (-48, 0)), add(far, (48, 0))], DARK, 24),
                wheel(b.rear_axle, b, b.rear),
                wheel(b.front_axle, b, b.front),
                bicycle_frame(b, near),
                handlebar(b),
                line([add(near, (-48, 0)), add(near, (48, 0))], DARK, 24),
            )
        ),
        0,
        -b.height,
    )


# ---- people ---------------------------------------------------------------------------------------------------------


@dataclass(frozen=True)
class Kit:
    jersey: str = RED
    band: str = WHITE
    shorts: str = NAVY
    helmet: str = WHITE
    skin: str = "#E9B48E"
    hair: str = "#5A3A28"
    shoes: str = WHITE
    socks: str = WHITE
    bib: str = ""
    ponytail: bool = False


@dataclass(frozen=True)
class Body:
    """Lengths of the limbs; size scales them and their thickness, head the head on top of that."""

    size: float = 1.0
    head: float = 1.0
    thigh: float = 442
    shank: float = 436
    upper_arm: float = 300
    forearm: float = 296
    trunk: float = 510


THIGH = ((0, 96, 104), (0.3, 92, 94), (0.65, 74, 72), (1, 56, 54))
SHANK = ((0, 55, 52), (0.14, 50, 62), (0.32, 42, 74), (0.55, 38, 54), (0.8, 32, 32), (1, 32, 34))
UPPER_ARM = ((0, 62, 62), (0.35, 54, 52), (0.7, 44, 42), (1, 38, 38))
FOREARM = ((0, 38, 40), (0.25, 40, 42), (0.7, 30, 28), (1, 25, 25))


def leg(hip, knee, ankle, foot, kit, body, shade=0.0, shorts=0.66):
    """The foot is the angle of the sole: 0 is flat, positive points the toes down."""

    def tone(colour):
        return mixed(colour, DARK, shade)

    size = body.size
    thigh, shank = Limb(hip, knee, THIGH, size), Limb(knee, ankle, SHANK, size)
    shoe = [
        add(ankle, turned((x * size, y * size), foot))
        for x, y in dots("-46,-14 -2,-34 40,-12 92,28 176,52 198,76 188,98 90,104 -40,100 -66,84 -62,34")
    ]
    sole = [add(ankle, turned((x * size, y * size), foot)) for x, y in ((-52, 99), (188, 97))]
    return "".join(
        (
            thigh.draw(tone(kit.skin)),
            shank.draw(tone(kit.skin)),
            shank.draw(tone(kit.socks), 0.68, 1, 4),
            line(sole, tone(DARK), 16 * size),
            blob(shoe, tone(kit.shoes)),
            thigh.draw(tone(kit.shorts), 0, shorts, 5),
        )
    )


def arm(shoulder, elbow, hand, kit, body, shade=0.0, sleeve=0.62, glove=DARK):
    def tone(colour):
        return mixed(colour, DARK, shade)

    upper, fore = Limb(shoulder, elbow, UPPER_ARM, body.size), Limb(elbow, hand, FOREARM, body.size)
    palm = [add(hand, p, body.size) for p in dots("-34,-18 4,-32 38,-20 44,10 14,30 -24,22")]
    lower = fore.draw(tone(kit.jersey if sleeve > 1 else kit.skin))
    return upper.draw(tone(kit.skin)) + lower + blob(palm, tone(glove)) + upper.draw(tone(kit.jersey), 0, min(sleeve, 1), 6)


def trunk(hip, shoulder, kit, body, curl=1.0, hem=0.1):
    """The jersey from its hem up, and the pelvis for who sits. Ahead of this limb, which points upwards, is the back."""
    size = body.size
    back = Limb(
        hip,
        shoulder,
        ((0, 104, 92), (0.25, 98 + 14 * curl, 92), (0.55, 100 + 34 * curl, 98), (0.8, 92 + 26 * curl, 108), (1, 66, 78)),
        size,
    )
    pelvis = [add(hip, p, size) for p in dots("-104,-18 -52,-98 50,-96 100,-10 60,88 -46,92 -100,50")]
    return (
        (blob(pelvis, kit.shorts) if hem > 0 else "") + back.draw(kit.jersey, abs(hem), 1, 4) + back.draw(kit.band, 0.7, 0.8, 4.5)
    )


def bib(hip, shoulder, kit, body):
    if not kit.bib:
        return ""
    along = (shoulder[0] - hip[0], shoulder[1] - hip[1])
    lean = math.degrees(math.atan2(along[1], along[0]))
    middle = add(add(hip, along, 0.44), turned((0, -38), lean), body.size)
    return placed(
        box(-74, -58, 148, 116, WHITE, rx=10) + words(kit.bib, (0, 36), 98, DARK), *middle, body.size, lean if lean > -60 else 0
    )


def head(shoulder, centre, tilt, kit, body, cover="road"):
    """The cover is what the head wears: road, aero, mountain, full (a full-face helmet), hair, cap."""
    size = body.size * body.head
    skin, deep = kit.skin, mixed(kit.skin, DARK, 0.14)
    neck = Limb(
        add(shoulder, (6, 8)), add(centre, turned((-18, 40), tilt), size), ((0, 66, 66), (0.5, 54, 54), (1, 52, 54)), body.size
    ).draw(deep)
    face = blob(dots("-84,-30 -70,-92 10,-112 78,-80 90,-26 112,16 92,28 92,58 76,96 34,104 -14,66 -58,58"), skin)
    ear = circle((-22, 12), 19, deep)
    glasses = path(curve(dots("94,-28 96,0 58,14 26,-6 22,-24"), closed=True), DARK) + line([(30, -16), (-20, -6)], DARK, 9)
    strap = line([(-8, -10), (14, 62), (42, 100)], DARK, 8)
    shell = mixed(kit.helmet, DARK, 0.3)
    covers = {
        "road": strap
        + ear
        + glasses
        + blob(dots("-128,-26 -132,-78 -86,-136 0,-160 76,-138 116,-84 112,-48 40,-48 -40,-34 -92,-2"), kit.helmet)
        + "".join(
            bow(points, shell, 17) for points in ([(-96, -74), (-30, -112), (50, -108)], [(-92, -38), (-26, -72), (58, -74)])
        ),
        "aero": ear
        + blob(dots("-262,14 -190,-56 -110,-128 0,-156 82,-130 118,-62 116,-30 50,-26 10,24 -46,50 -120,22 -196,24"), kit.helmet)
        + path(curve(dots("116,-62 118,-8 96,14 40,4 30,-34")), DARK),
        "full": blob(
            dots(
                "-122,-10 -124,-84 -78,-142 6,-162 86,-134 112,-78 108,-44 60,-30 60,10 130,24 146,62 112,106 30,118 -54,92 -104,50"
            ),
            kit.helmet,
        )
        + blob(dots("60,-54 106,-52 112,4 62,6"), DARK)
        + polygon(dots("40,-150 176,-128 178,-110 84,-100"), shell)
        + line([(-118, -20), (60, -20)], DARK, 16),
        "hair": ear
        + blob(dots("-96,10 -104,-60 -66,-118 10,-134 78,-106 86,-70 20,-74 -20,-46 -40,-10 -58,40"), kit.hair)
        + circle((74, -18), 9, DARK),
        "cap": ear
        + blob(dots("-98,-32 -92,-92 -30,-134 50,-122 92,-70 84,-48 0,-50"), kit.helmet)
        + line([(60, -58), (144, -46)], shell, 17)
        + circle((74, -18), 9, DARK)
        + blob(dots("-96,-34 -40,-48 -44,10 -70,44 -94,14"), kit.hair),
    }
    covers["mountain"] = covers["road"] + polygon(dots("60,-128 166,-98 166,-84 92,-82"), shell)
    tail = blob(dots("-84,-10 -128,-14 -196,26 -232,96 -176,84 -116,44"), kit.hair) if kit.ponytail else ""
    return neck + placed(tail + face + covers[cover], *centre, size, tilt)


@dataclass(frozen=True)
class Position:
    """How somebody sits: where the hip is, seen from the saddle, how far the back leans (0 lies flat, 90 is upright)."""

    hip: tuple = (22, -78)
    back: float = 42
    grip: str = "hoods"
    tilt: float = 4
    neck: tuple = (114, -126)
    cover: str = "road"
    elbow: float = -1


HOODS = Position()
DROPS = Position(back=31, grip="drops", tilt=10, neck=(134, -106))
AERO = Position(hip=(30, -76), back=17, tilt=-6, neck=(166, -74), cover="aero")
TRACKING = replace(DROPS, cover="aero", back=28, tilt=-2)
TRAIL = Position(back=50, cover="mountain", neck=(104, -132))
STANDING = Position(hip=(-60, -300), back=24, cover="full", tilt=12, neck=(150, -110))


def rider(b, kit=Kit(), position=HOODS, crank=20, body=Body(), hand=None):
    """Somebody riding. The crank is the angle of the near pedal; a hand may reach for a point other than the bar."""
    size = body.size
    hip = add(b.saddle, position.hip, size if body.size < 1 else 1)
    shoulder = toward(hip, -position.back, body.trunk * size)
    grip = b.drops if position.grip == "drops" else b.hoods

    def side(angle, reach, shade):
        pedal = toward((0, 0), angle, b.crank)
        foot = 14 + 10 * (1 if 100 < angle % 360 < 260 else 0)
        ankle = add(pedal, turned((-112 * size, -112 * size), foot))
        knee = joint(hip, ankle, body.thigh * size, body.shank * size, 1)
        start = add(shoulder, (-4, 22), size)
        elbow = joint(start, reach, body.upper_arm * size, body.forearm * size, position.elbow)
        return (
            pedal,
            leg(hip, knee, ankle, foot, kit, body, shade, 0.66 if position.cover != "full" else 0.9),
            arm(start, elbow, reach, kit, body, shade, 1.2 if position.cover in ("aero", "full") else 0.62),
        )

    far_pedal, far_leg, far_arm = side(crank + 180, add(grip, (14, -6)), 0.3)
    near_pedal, near_leg, near_arm = side(crank, hand or grip, 0.0)
    centre = add(shoulder, position.neck, size)
    return placed(
        "".join(
            (
                far_arm,
                line([(0, 0), far_pedal], mixed(DARK, WHITE, 0.2), 26),
                far_leg,
                wheel(b.rear_axle, b, b.rear),
                wheel(b.front_axle, b, b.front),
                bicycle_frame(b, near_pedal),
                handlebar(b),
                line([add(near_pedal, (-44, 4)), add(near_pedal, (44, 4))], DARK, 22),
                head(shoulder, centre, position.tilt, kit, body, position.cover),
                trunk(hip, shoulder, kit, body),
                bib(hip, shoulder, kit, body),
                near_leg,
                near_arm,
            )
        ),
        0,
        -b.height,
    )


# ---- on foot --------------------------------------------------------------------------------------------------------


@dataclass(frozen=True)
class Pose:
    """Angles of the limbs, 0 ahead and 90 down: (thigh, shank, foot) and (upper arm, forearm), near side first."""

    legs: tuple
    arms: tuple
    back: float = 80


RUNNING = Pose(legs=((52, 96, -4), (108, 172, 70)), arms=((142, 48), (66, -34)), back=79)
STRIDING = Pose(legs=((112, 134, 40), (30, 84, -10)), arms=((62, -36), (146, 60)), back=78)
CLIMBING = Pose(legs=((18, 102, 0), (104, 122, 30)), arms=((132, 40), (70, -20)), back=66)
CHEERING = Pose(legs=((88, 92, 0), (84, 93, 0)), arms=((-122, -102), (-58, -78)), back=90)
WAVING = Pose(legs=((88, 92, 0), (84, 93, 0)), arms=((104, 84), (-52, -84)), back=90)


def standing_height(pose, body):
    """How high the hip is when the lower foot touches the ground."""

    def sole(thigh, shank, foot):
        ankle = toward(toward((0, 0), thigh, body.thigh), shank, body.shank)
        return max(add(ankle, turned(p, foot))[1] for p in ((-52, 104), (186, 104)))

    return max(sole(*angles) for angles in pose.legs)


def on_foot(pose, kit=Kit(), body=Body(), cover="hair", sleeve=0.0, shorts=0.5, load=""):
    """Somebody running or standing; the load is drawn on the near shoulder, under the arm."""
    size = body.size
    hip = (0, -standing_height(pose, body) * size)
    shoulder = toward(hip, -pose.back, body.trunk * size)

    def lower(angles, shade):
        knee = toward(hip, angles[0], body.thigh * size)
        return leg(hip, knee, toward(knee, angles[1], body.shank * size), angles[2], kit, body, shade, shorts)

    def upper(angles, shade):
        start = add(shoulder, (0, 30), size)
        elbow = toward(start, angles[0], body.upper_arm * size)
        return arm(start, elbow, toward(elbow, angles[1], (body.forearm - 30) * size), kit, body, shade, sleeve, kit.skin)

    centre = add(shoulder, (40 if pose.back < 88 else 16, -176), size)
    return "".join(
        (
            upper(pose.arms[1], 0.26),
            lower(pose.legs[1], 0.26),
            head(shoulder, centre, 0, kit, body, cover),
            lower(pose.legs[0], 0.0),
            trunk(hip, shoulder, kit, body, 0.0, -0.06),
            bib(hip, shoulder, kit, body),
            load,
            upper(pose.arms[0], 0.0),
        )
    )
