#!/usr/bin/env python3
"""The bodies of the town's people. Clothes, hair and bodies are drawn once, on a grown-up; this fits them to the others.
    people.py fit ART FOLDER    the pictures of clothes, heads and hair in the folder of art, on the bodies of children and
                                babies: outfits/dress/standing_child.svg. It leaves what is newer than its picture
    people.py layout                 where everything is on every body in every pose: content/data/KTECharacterDataHolder.json
"""
import json, re, sys
from pathlib import Path
from xml.etree import ElementTree

# A grown-up, in pixels from the point below the chin where clothes hang: x to its left (our right), y downwards.
# The soles are at 207.
GROUND = 216  # where the whole person stands: a little before its feet
HEAD = (150, 136)
PLACES = {
    'standing': {'hand': (54, 126), 'foot': (20, 197), 'neck': (0, 50), 'chest': (0, 86)},
    'sitting': {'hand': (54, 126), 'foot': (22, 178), 'neck': (0, 50), 'chest': (0, 86)},
}

# The others have shorter legs and bodies, but hands and feet of nearly the same shape. y: from a grown-up's height to
# theirs; wide: of everything across; small: of what is round; head: its size, and how high above the point its middle is.
AGES = {
    'Adult': {'scale': 1, 'head': 1, 'chin': 22},
    'Teenager': {'scale': 0.833, 'head': 0.96, 'chin': 27},
    'Child': {
        'scale': 1, 'head': 0.93, 'chin': 38, 'wide': 0.77, 'small': 0.8,
        'standing': [(0, -14), (26, 6), (40, 16), (115, 56), (137, 73), (187, 91), (207, 106), (216, 114)],
        'sitting': [(0, -14), (26, 6), (40, 16), (115, 56), (137, 73), (168, 82), (190, 98), (216, 122)],
    },
    'Baby': {
        'scale': 1, 'head': 0.84, 'chin': 45, 'wide': 0.76, 'small': 0.72,
        'standing': [(0, -24), (40, 2), (115, 22), (137, 37), (187, 47), (207, 61), (216, 69)],  # and so it sits
    },
}


def height(age, pose, y):
    """Where somebody of that age has what a grown-up has at height y."""
    marks = AGES[age].get(pose)
    if not marks: return y
    for (below, fitted_below), (above, fitted_above) in zip(marks, marks[1:]):
        if y <= above: break
    return fitted_below + (fitted_above - fitted_below) * (y - below) / (above - below)


# ---------------------------------------------------------------------------------------------------------- pictures

COORDINATES = {'M': 2, 'L': 2, 'H': 1, 'V': 1, 'C': 6, 'S': 4, 'Q': 4, 'T': 2, 'Z': 0}  # behind each command of a path


def fit_all(art, folder):
    wanted = set()
    for picture in [path for part in ('outfits', 'characters/head', 'characters/hair') for path in (art / part).rglob('*.svg')]:
        for age in ('Child', 'Baby'):
            if age == 'Baby' and picture.stem == 'sitting': continue  # they look as if they stood
            fitted = folder / picture.relative_to(art).with_stem(f'{picture.stem}_{age.lower()}')
            wanted.add(fitted)
            changed = max(picture.stat().st_mtime, Path(__file__).stat().st_mtime)
            if fitted.exists() and fitted.stat().st_mtime > changed: continue
            fitted.parent.mkdir(parents=True, exist_ok=True)
            fitted.write_text(fit(age, picture))
    for path in folder.rglob('*.svg'):
        if path not in wanted: path.unlink()


def fit(age, file):
    """Moves the points of what is drawn; so the outline stays as thick as it is."""
    body = AGES[age]
    pose = next((pose for pose in PLACES if pose in file.name), None)  # otherwise it belongs to the head
    wide, small = (body['wide'], body['small']) if pose else (body['head'], body['head'])
    def move(x, y): return x * wide, height(age, pose, y) if pose else y * wide

    ElementTree.register_namespace('', 'http://www.w3.org/2000/svg')
    picture = ElementTree.parse(file).getroot()
    for shape in picture.iter(): fit_shape(shape, move, wide, small, file)
    left, top, across, down = map(float, picture.get('viewBox').split())
    (x0, y0), (x1, y1) = move(left, top), move(left + across, top + down)
    if pose: y0 = min(top, 0)
    picture.set('viewBox', in_words(x0, y0, x1 - x0, y1 - y0))
    return ElementTree.tostring(picture, encoding='unicode')


def fit_shape(shape, move, wide, small, file):
    def value(name): return float(shape.get(name, 0))
    kind = shape.tag.split('}')[1]
    if shape.get('transform') not in (None, 'scale(-1 1)'): sys.exit(f'{file}: only scale(-1 1) can be fitted')
    if kind == 'path':
        shape.set('d', fit_path(shape.get('d'), move, file))
    elif kind in ('circle', 'ellipse'):
        x, y = move(value('cx'), value('cy'))
        shape.set('cx', in_words(x))
        shape.set('cy', in_words(y))
        size = wide if shape.get('class') == 'shadow' else small
        for radius in ('r', 'rx', 'ry'):
            if shape.get(radius): shape.set(radius, in_words(value(radius) * size))
    elif kind == 'use' and (shape.get('x') or shape.get('y')):  # a star or a heart
        x, y = move(value('x'), value('y'))
        shape.set('transform', f'translate({in_words(x, y)}) scale({small})')
        shape.attrib.pop('x', None)
        shape.attrib.pop('y', None)
    elif kind == 'rect':
        sys.exit(f'{file}: write the rectangle as a path')


def fit_path(data, move, file):
    """Moves all points of a path, as "M6 8H48L45 40Z"."""
    fitted, line_end, command = [], (0, 0), ''
    tokens = re.findall(r'[A-Za-z]|-?(?:\d+\.?\d*|\.\d+)', data)
    while tokens:
        if tokens[0].isalpha(): command = tokens.pop(0)
        if command not in COORDINATES:
            sys.exit(f'{file}: "{command}" in a path can\'t be fitted; write it with one of {" ".join(COORDINATES)}')
        numbers = [float(tokens.pop(0)) for _ in range(COORDINATES[command])]
        if command == 'Z':
            fitted.append('Z')
            continue
        if command == 'H': numbers = [numbers[0], line_end[1]]
        if command == 'V': numbers = [line_end[0], numbers[0]]
        line_end = numbers[-2:]
        points = [move(x, y) for x, y in zip(numbers[::2], numbers[1::2])]
        fitted.append(('L' if command in 'HV' else command) + in_words(*(part for point in points for part in point)))
        if command == 'M': command = 'L'
    return ''.join(fitted)


def in_words(*numbers):
    return ' '.join(f'{number:.2f}'.rstrip('0').rstrip('.') for number in numbers)


# ------------------------------------------------------------------------------------------------------------ layout

def top_of(age):
    """How high the point below the chin is above the ground."""
    return round(height(age, 'standing', GROUND) * AGES[age]['scale'])


def place_of(age, pose, part, side=1):
    """Of a hand, a foot …; side -1 is the right one."""
    body = AGES[age]
    x, y = PLACES[pose][part]
    return side * x * body.get('wide', 1) * body['scale'], top_of(age) - height(age, pose, y) * body['scale']


def in_units(*pixels):
    return [round(number / 100, 3) for number in pixels]


def outline(age, pose):
    """Feet, hands and head: the area in which a finger finds the person."""
    body = AGES[age]
    scale, middle = body['scale'], top_of(age) + body['chin']
    hand, foot = place_of(age, pose, 'hand'), place_of(age, pose, 'foot')
    across, up = HEAD[0] / 2 * body['head'], HEAD[1] / 2 * body['head']
    half = [(foot[0] + 18 * scale, foot[1] - 10 * scale), (hand[0] + 12 * scale, hand[1] - 10 * scale),
            (hand[0] + 8 * scale, hand[1] + 25 * scale), (across * 0.6, middle - up * 0.85), (across, middle - up * 0.1),
            (across * 0.8, middle + up * 0.7), (across * 0.35, middle + up)]
    return [in_units(x, y) for x, y in half + [(-x, y) for x, y in reversed(half)]]


def parts_of(age, pose):
    """Where the pictures and the places for clothes are, and how large."""
    body, top, parts = AGES[age], top_of(age), []

    def put(path, x, y, size=1):
        part = {'path': path.split('.'), 'localPosition': in_units(x, y)}
        if size != 1: part['localScale'] = [size, size, 1]
        parts.append(part)

    head, small, middle = body['head'], body.get('small', body['scale']), top + body['chin']
    put('visualData.bodyRenderer', 0, top)
    put('visualData.headRenderer', 0, middle)
    foot = place_of(age, pose, 'foot')
    put('socketData.shoes', 0, foot[1])
    put('visualData.leftShoe', foot[0], 0, small)
    put('visualData.rightShoe', -foot[0], 0, small)
    put('socketData.outfit', 0, top)
    for side, name in ((1, 'left'), (-1, 'right')):
        put(f'socketData.{name}Hand', *place_of(age, pose, 'hand', side))
        put(f'socketData.glove{name.title()}', *place_of(age, pose, 'hand', side), small)
    put('socketData.neck', *place_of(age, pose, 'neck'), head * 0.5 + small * 0.5)
    put('socketData.accesory', *place_of(age, pose, 'chest'), small)
    put('socketData.hat', 0, middle + 32 * head, head)
    put('socketData.wig', 0, middle, head)
    put('socketData.mouth', 0, middle - 35 * head)
    for name in ('mask', 'glasses'): put('socketData.' + name, 0, middle + 5 * head, head)
    return parts


def layout():
    sprites, states = [], []
    for age, body in AGES.items():
        suffix = {'Child': '_child', 'Baby': '_baby'}.get(age, '')
        sitting = 'standing' if age == 'Baby' else 'sitting'  # babies sit as they stand
        poses = {'sitting': sitting, 'standing': 'standing'}
        for gender in ('Male', 'Female'):
            sprites.append({'charType': age, 'charGender': gender, 'scale': body['scale'],
                            **{pose: f'outfits/bare/{seen}{suffix}' for pose, seen in poses.items()},
                            **{pose + 'Points': outline(age, seen) for pose, seen in poses.items()}})
            for state, pose in (('Standing', 'standing'), ('Sitting', sitting), ('Sleeping', 'standing')):
                states.append({'charType': age, 'charGender': gender, 'charState': state, 'data': parts_of(age, pose)})

    def lines(entries): return ',\n'.join('    ' + json.dumps(entry) for entry in entries)
    print('// Written by tools/people.py, which has the measures.\n{"type": "KTECharacterDataHolder", "bendsRightArm": false, "sizesGloves": true, "statesSprites": [\n' +
          lines(sprites) + '\n], "positionInfos": {"allStates": [\n' + lines(states) + '\n]}}')


if sys.argv[1:2] == ['fit'] and len(sys.argv) == 4: fit_all(*map(Path, sys.argv[2:]))
elif sys.argv[1:] == ['layout']: layout()
else: sys.exit(__doc__)
