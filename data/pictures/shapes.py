"""Plain geometry for pictures, as texts of SVG. Lengths are millimetres of the thing drawn, y points down."""
import math


def add(a, b, factor=1.0):
    return (a[0] + b[0] * factor, a[1] + b[1] * factor)


def turned(p, degrees, around=(0, 0)):
    angle = math.radians(degrees)
    x, y = p[0] - around[0], p[1] - around[1]
    return (around[0] + x * math.cos(angle) - y * math.sin(angle), around[1] + x * math.sin(angle) + y * math.cos(angle))


def toward(p, degrees, length):
    """The point at this distance; 0 degrees is ahead (right), 90 is down."""
    return add(p, turned((length, 0), degrees))


def joint(a, b, upper, lower, side):
    """Where a knee or an elbow lies between a and b. Side 1 is ahead of a limb that hangs down, -1 behind it."""
    distance = min(math.dist(a, b), (upper + lower) * 0.999)
    along = (upper**2 - lower**2 + distance**2) / (2 * distance)
    out = math.sqrt(max(0.0, upper**2 - along**2)) * side
    dx, dy = (b[0] - a[0]) / math.dist(a, b), (b[1] - a[1]) / math.dist(a, b)
    return (a[0] + dx * along + dy * out, a[1] + dy * along - dx * out)


def number(value):
    return f"{value:.1f}".removesuffix(".0")


def point(p):
    return f"{number(p[0])},{number(p[1])}"


def dots(text):
    """The points of an outline, written as "x,y x,y ..."."""
    return [tuple(float(value) for value in pair.split(",")) for pair in text.split()]


def curve(points, closed=True):
    """The data of a smooth path through all points."""
    count = len(points)

    def at(i):
        return points[i % count] if closed else points[max(0, min(i, count - 1))]

    data = "M" + point(points[0])
    for i in range(count if closed else count - 1):
        before, start, end, after = at(i - 1), at(i), at(i + 1), at(i + 2)
        data += "C" + " ".join(
            (
                point((start[0] + (end[0] - before[0]) / 6, start[1] + (end[1] - before[1]) / 6)),
                point((end[0] - (after[0] - start[0]) / 6, end[1] - (after[1] - start[1]) / 6)),
                point(end),
            )
        )
    return data + ("Z" if closed else "")


def path(data, fill="none", **more):
    return f'<path d="{data}" fill="{fill}"{attributes(more)}/>'


def blob(points, fill, **more):
    return path(curve(points), fill, **more)


def polygon(points, fill, **more):
    return path("M" + "L".join(point(p) for p in points) + "Z", fill, **more)


def line(points, stroke, width, **more):
    return path(
        "M" + "L".join(point(p) for p in points),
        stroke=stroke,
        stroke_width=width,
        **{"stroke_linecap": "round", "stroke_linejoin": "round", **more},
    )


def bow(points, stroke, width, **more):
    return path(curve(points, closed=False), stroke=stroke, stroke_width=width, stroke_linecap="round", **more)


def circle(centre, radius, fill="none", **more):
    return f'<circle cx="{number(centre[0])}" cy="{number(centre[1])}" r="{number(radius)}" fill="{fill}"{attributes(more)}/>'


def box(x, y, width, height, fill, **more):
    return (
        f'<rect x="{number(x)}" y="{number(y)}" width="{number(width)}" height="{number(height)}"'
        f' fill="{fill}"{attributes(more)}/>'
    )


def words(text, at, size, fill, **more):
    return (
        f'<text x="{number(at[0])}" y="{number(at[1])}" font-size="{number(size)}" fill="{fill}"'
        f'{attributes({"font_family": "DejaVu Sans", "font_weight": "bold", "text_anchor": "middle", **more})}>{text}</text>'
    )


def attributes(more):
    return "".join(f' {name.replace("_", "-")}="{value}"' for name, value in more.items())


def placed(content, x, y, scale=1.0, turn=0.0, opacity=1.0):
    fade = "" if opacity == 1 else f' opacity="{opacity}"'
    return f'<g transform="translate({number(x)} {number(y)}) rotate({number(turn)}) scale({scale:.4f})"{fade}>{content}</g>'


def mixed(colour, other, share):
    """The colour with this share of the other one in it."""

    def parts(text):
        return [int(text[i : i + 2], 16) for i in (1, 3, 5)]

    return "#" + "".join(f"{round(a + (b - a) * share):02X}" for a, b in zip(parts(colour), parts(other)))


class Limb:
    """A thigh, a forearm …: thick in the right places. The profile has rows of (place from 0 to 1, width ahead, width behind)."""

    def __init__(self, start, end, profile, size=1.0):
        self.start, self.end, self.size, self.profile = start, end, size, profile
        length = math.dist(start, end) or 1
        self.along = ((end[0] - start[0]) / length, (end[1] - start[1]) / length)
        self.ahead = (self.along[1], -self.along[0])

    def edge(self, place, side, extra):
        rows = self.profile
        for (p0, *w0), (p1, *w1) in zip(rows, rows[1:]):
            if place <= p1:
                break
        share = (place - p0) / (p1 - p0)
        width = w0[side] + (w1[side] - w0[side]) * share + extra
        middle = (self.start[0] + (self.end[0] - self.start[0]) * place, self.start[1] + (self.end[1] - self.start[1]) * place)
        return add(middle, self.ahead, width * self.size * (1 if side == 0 else -1))

    def draw(self, fill, start=0.0, end=1.0, extra=0.0):
        """All of it with round ends, or the piece that a sleeve or a sock covers: cut straight where it does not reach the end."""
        places = [start] + [row[0] for row in self.profile if start < row[0] < end] + [end]
        ahead = [self.edge(p, 0, extra) for p in places]
        behind = [self.edge(p, 1, extra) for p in places]
        first, last = self.profile[0], self.profile[-1]
        tip = [add(self.end, self.along, (sum(last[1:]) / 2 + extra) * self.size)] if end == 1 else []
        root = [add(self.start, self.along, -(sum(first[1:]) / 2 + extra) * self.size)] if start == 0 else []
        if tip and root:
            return blob(ahead + tip + behind[::-1] + root, fill)
        if root:
            return path(curve(behind[::-1] + root + ahead, closed=False) + "Z", fill)
        if tip:
            return path(curve(ahead + tip + behind[::-1], closed=False) + "Z", fill)
        return path(curve(ahead, closed=False) + "L" + curve(behind[::-1], closed=False)[1:] + "Z", fill)
