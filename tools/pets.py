#!/usr/bin/env python3
"""The bodies of the town's pets: where everything is on every kind in every pose.
    pets.py layout     content/data/KTEPetDataHolder.json (the build calls this)
"""
import json, os, re, sys

# In pixels above the ground and to the right of the middle. Parts hang on their lower edge, so a head on its chin.
#   head: from its chin to the mouth, the eyes and the hat; how large hats and glasses are on it
#   standing, sitting: the chin; the outfit's lower edge, how wide and high it is there; the neck (further
#     numbers: how large collars are, and how they lean); the front and the back feet, and how large shoes are on them
KINDS = {
    'Dog': {
        'head': (30, 80, 102, 1), 'voice': 'dog', 'hand': 'pant',
        'standing': {'chin': (66, 68), 'outfit': (0, 18, 84, 70), 'neck': (40, 58, 0.8, 16), 'front': (38, 0, 0.8), 'back': (-32, 0, 0.8)},
        'sitting': {'chin': (0, 84), 'outfit': (0, 26, 96, 66), 'neck': (0, 62, 1, 0), 'front': (0, 0, 0.64), 'back': (0, 0, 0)},
    },
    'Cat': {
        'head': (27, 64, 88, 1), 'voice': 'cat', 'hand': 'purr',
        'standing': {'chin': (60, 62), 'outfit': (-2, 19, 78, 60), 'neck': (36, 52, 0.8, 16), 'front': (34, 0, 0.72), 'back': (-30, 0, 0.72)},
        'sitting': {'chin': (0, 78), 'outfit': (0, 28, 88, 60), 'neck': (0, 58, 0.9, 0), 'front': (0, 0, 0.56), 'back': (0, 0, 0)},
    },
    'Hamster': {
        'head': (20, 49, 66, 0.7), 'voice': 'squeak', 'hand': 'nibble',
        'standing': {'chin': (0, 50), 'outfit': (0, 10, 84, 50), 'neck': (0, 38, 0.9, 0), 'front': (0, 0, 0), 'back': (0, 0, 0.72)},
        'sitting': {'chin': (0, 44), 'outfit': (0, 10, 94, 42), 'neck': (0, 32, 0.95, 0), 'front': (0, 0, 0), 'back': (0, 0, 1.04)},
    },
    'Bird': {
        'head': (24, 42, 66, 0.7), 'voice': 'budgie', 'hand': 'twitter',
        'standing': {'chin': (-6, 62), 'outfit': (-1, 20, 80, 50), 'neck': (-2, 50, 0.75, 0), 'front': (0, 0, 0), 'back': (0, 0, 0.64)},
        'sitting': {'chin': (-6, 54), 'outfit': (-1, 10, 84, 50), 'neck': (-2, 42, 0.8, 0), 'front': (0, 0, 0), 'back': (0, 0, 0)},
    },
    'Lizard': {
        'head': (26, 68, 70, 0.9), 'voice': 'chirp', 'hand': 'nibble',
        'standing': {'chin': (62, 36), 'outfit': (4, 12, 72, 50), 'neck': (40, 28, 0.7, 16), 'front': (46, 0, 0.8), 'back': (-46, 0, 0.8)},
        'sitting': {'chin': (0, 72), 'outfit': (0, 24, 80, 60), 'neck': (0, 58, 0.8, 0), 'front': (0, 0, 0), 'back': (0, 0, 1.04)},
    },
    'Sloth': {
        'head': (26, 51, 84, 0.95), 'voice': 'yawn', 'hand': 'purr',
        'standing': {'chin': (0, 82), 'outfit': (0, 26, 74, 64), 'neck': (0, 68, 0.85, 0), 'front': (0, 0, 0), 'back': (0, 0, 0.72)},
        'sitting': {'chin': (0, 68), 'outfit': (0, 18, 80, 58), 'neck': (0, 54, 0.85, 0), 'front': (0, 0, 0), 'back': (0, 0, 1.2)},
    },
    'Bunny': {
        'head': (24, 54, 80, 0.75), 'voice': 'sniff', 'hand': 'nibble',
        'standing': {'chin': (34, 44), 'outfit': (-6, 14, 80, 64), 'neck': (26, 34, 0.7, 8), 'front': (32, 0, 0.72), 'back': (-26, 0, 0.96)},
        'sitting': {'chin': (0, 68), 'outfit': (0, 20, 86, 56), 'neck': (0, 54, 0.8, 0), 'front': (0, 0, 0.48), 'back': (0, 0, 1.28)},
    },
}
UPRIGHT = ('Hamster', 'Bird', 'Sloth')  # are seen from the front, even when they stand
SLOTH_DROP = 16.6  # of its head, when it sits: the game adds it
COLOURS = ['#fff3dc', '#ffab55', '#ff8fa8', '#ffd94f', '#8fd870', '#6fc9ec', '#a98ae0', '#b98e6c', '#8b8796']


def asleep(kind):
    """As if standing, but behind the edge of a basket, with the chin on it. What a pet wears isn't seen then."""
    standing = KINDS[kind]['standing']
    x, y = standing['chin']
    return dict(standing, chin=(x - 4, max(y - 26, 30)), body=-18, turn=0 if kind in UPRIGHT else -6)


def in_units(*pixels):
    return [round(number / 100, 3) for number in pixels]


def hull(points):
    """The corners of the smallest area without dents that has all points in it."""
    points, corners = sorted(set(points)), []
    for order in (points, points[::-1]):  # below, from left to right; then above, and back
        half = []
        for point in order:
            while len(half) > 1 and not turns_left(half[-2], half[-1], point): half.pop()
            half.append(point)
        corners += half[:-1]
    return [in_units(*corner) for corner in corners]


def turns_left(a, b, c):
    """Whether the way from a over b to c does."""
    return (b[0] - a[0]) * (c[1] - a[1]) > (b[1] - a[1]) * (c[0] - a[0])


def outline(kind, pose):
    """Of the pictures of head and body, without their corners."""
    points = []
    body = {'standing': 'stand', 'sitting': 'sit'}[pose]
    for name, (x, y) in ((body, (0, 0)), ('head', KINDS[kind][pose]['chin'])):
        picture = f'{os.path.dirname(__file__)}/../content/art/pets/{kind.lower()}/{name}.svg'
        left, _, width, height = map(float, re.search('viewBox="(.*?)"', open(picture).read())[1].split())
        points += [(x + left + width * across, y + height * up) for across, up in
                   ((0.05, 0.15), (0.05, 0.75), (0.2, 0), (0.2, 1), (0.8, 0), (0.8, 1), (0.95, 0.15), (0.95, 0.75))]
    return hull(points)


def parts_of(kind, state):
    """Where the pictures and the places for clothes are, and how large."""
    body, parts = KINDS[kind], []
    pose = {'Standing': body['standing'], 'Sitting': body['sitting'], 'Sleeping': asleep(kind)}[state]

    def put(path, x, y, scale=None, turn=0):
        part = {'path': path.split('.'), 'localPosition': in_units(x, y)}
        if turn: part['localRotation'] = turn
        if scale: part['localScale'] = [round(scale[0], 3), round(scale[1], 3), 1]
        parts.append(part)

    def evenly(size): return None if size == 1 else (size, size)

    mouth, eyes, top, size = body['head']
    x, chin = pose['chin']
    drop = SLOTH_DROP if (kind, state) == ('Sloth', 'Sitting') else 0
    put('visualData.bodyTransform', 0, pose.get('body', 0))
    put('visualData.headTransform', x, chin + drop, turn=pose.get('turn', 0))
    put('socketData.hat', x, chin + top, evenly(size))
    put('socketData.mouth', x, chin + mouth)
    put('socketData.glasses', x, chin + eyes, evenly(size))
    x, y, size, turn = pose['neck']
    put('socketData.neck', x, y, evenly(size), turn)
    x, y, width, height = pose['outfit']
    isFromSide = state != 'Sitting' and kind not in UPRIGHT
    drawn = (84, 70) if isFromSide else (96, 64)  # the size of the clothes' pictures
    put('socketData.outfit', x, y, (width / drawn[0], height / drawn[1]))
    for path, feet, others in (('shoesFront', 'front', 'back'), ('shoesBack', 'back', 'front')):
        x, y, size = pose[feet if pose[feet][2] else others]  # only one pair is seen: either's shoes are there
        put('socketData.' + path, x, y, evenly(size or 1))
    return parts


def layout():
    voices = [{'bodyType': kind, 'handSound': body['hand'], 'tapSounds': [body['voice']]} for kind, body in KINDS.items()]
    outlines = [{'charType': kind, **{pose + 'Points': outline(kind, pose) for pose in ('standing', 'sitting')}}
                for kind in KINDS]
    states = [{'charType': kind, 'charState': state, 'data': parts_of(kind, state)}
              for kind in KINDS for state in ('Standing', 'Sitting', 'Sleeping')]

    def lines(entries): return ',\n'.join('    ' + json.dumps(entry) for entry in entries)
    print('// Written by tools/pets.py, which has the measures.\n{"type": "KTEPetDataHolder", "colorPalette": ' + json.dumps(COLOURS) +
          ', "settings": [\n' + lines(voices) + '\n], "statesSprites": [\n' + lines(outlines) +
          '\n], "positionInfos": {"allStates": [\n' + lines(states) + '\n]}}')


if sys.argv[1:] == ['layout']: layout()
else: sys.exit(__doc__)
