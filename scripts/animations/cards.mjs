// The company card: how to photograph it, accepted, refused, active, with a new PIN.
import { animation, arc, box, dot, group, layer, line, moving, sparks } from './lottie.mjs'

/**
 * The centre of the 300 by 300 picture. Shapes are placed around their layer's own origin, so a
 * layer put here is centred.
 */
const middle = [150, 150]

/**
 * The first shape lies on top, so the card's body comes last; further up it would hide the
 * details.
 */
const front = [
  box('green', [28, 22], [-60, -8], 5),
  box('white', [58, 7], [-45, 32], 3),
  box('white', [24, 7], [62, 32], 3),
  box('ink', [180, 114], [0, 0], 14),
]

const back = [
  box('green', [34, 20], [56, 8], 4),
  box('white', [92, 20], [-27, 8], 4),
  box('violet', [70, 6], [-38, 37], 3),
  box('violet', [180, 22], [0, -28]),
  box('ink', [180, 114], [0, 0], 14),
]

/**
 * Draws itself in 16 frames: tick(20) starts at frame 20 and is whole at 36.
 */
const tick = (from) =>
  line(
    'ink',
    9,
    [
      [-17, 1],
      [-5, 13],
      [18, -12],
    ],
    moving({ [from]: 0, [from + 16]: 100 }),
  )
const cross = [
  line('ink', 9, [
    [-12, -12],
    [12, 12],
  ]),
  line('ink', 9, [
    [12, -12],
    [-12, 12],
  ]),
]

/**
 * Grows from nothing to 114 percent, then settles at 100. With popUp(10) these sizes fall on
 * frames 10, 21 and 28.
 */
const popUp = (from) => moving({ [from]: [0, 0], [from + 11]: [114, 114], [from + 18]: [100, 100] })

/**
 * The badge sits over the card's lower right corner. Its tick starts at frame 20, when the disc
 * has almost reached full size, and the sparks have faded by frame 48 of 70.
 */
const accepted = animation(70, [
  layer([tick(20), dot('green', 70)], { from: 10, position: [226, 198], scale: popUp(10) }),
  layer(front, { position: middle, scale: moving({ 0: [88, 88], 16: [100, 100] }) }),
  ...sparks(14, middle, 140),
])

/**
 * The badge is there from the start and swells once, while the card shakes with shrinking swings
 * until frame 38. The remaining frames hold still.
 */
const refused = animation(120, [
  layer([...cross, dot('red', 70)], {
    position: [226, 198],
    scale: moving({ 0: [100, 100], 14: [112, 112], 34: [100, 100] }),
  }),
  layer(front, { position: middle, rotation: moving({ 0: 0, 6: -4, 14: 4, 22: -3, 30: 2, 38: 0 }) }),
])

/** The corners of a viewfinder. */
const corners = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
].map(([x, y]) =>
  line('green', 7, [
    [x * 112, y * 56],
    [x * 112, y * 82],
    [x * 86, y * 82],
  ]),
)

/**
 * The front narrows to no width at frame 30, and there the back takes over and widens, which looks
 * like a turn around the upright axis. The two layers must change places on the same frame. The
 * viewfinder closes in after the turn, and a white flash on top peaks at frame 97.
 */
const turnToBack = animation(150, [
  layer([box('white', [300, 300])], { from: 92, position: middle, opacity: moving({ 92: 0, 97: 90, 116: 0 }) }),
  layer(corners, {
    from: 52,
    position: middle,
    scale: moving({ 52: [116, 116], 72: [100, 100] }),
    opacity: moving({ 52: 0, 66: 100 }),
  }),
  layer(back, { from: 30, position: middle, scale: moving({ 30: [0, 100], 46: [100, 100] }) }),
  layer(front, { until: 30, position: middle, scale: moving({ 14: [100, 100], 30: [0, 100] }) }),
])

/** A card with a face, arms and legs; every half second it hops to the other side. */
const hops = (...values) => moving(Object.fromEntries(values.map((value, index) => [index * 15, value])))
/**
 * The points are measured from the joint, so a limb that starts at [0, 0] swings around the place
 * where it meets the body.
 */
const limb = (points, joint, rotation) => group([line('ink', 9, points)], { position: joint, rotation })

/**
 * Eleven values, 15 frames apart, end exactly at frame 150, and each series ends as it began, so a
 * repeat shows no jump. At frame 15 the card is up and to the left with its left leg out; at 45 it
 * is the right one's turn.
 */
const dance = animation(150, [
  layer(
    [
      dot('ink', 11, [-20, -14]),
      dot('ink', 11, [20, -14]),
      arc('ink', 6, [40, 34], [0, -4], [29, 71]),
      box('white', [62, 8], [0, 36], 4),
      box('green', [104, 124], [0, 0], 22),
      limb(
        [
          [0, 0],
          [-34, -22],
        ],
        [-50, 0],
        hops(0, 50, 0, -40, 0, 50, 0, -40, 0, 50, 0),
      ),
      limb(
        [
          [0, 0],
          [34, -22],
        ],
        [50, 0],
        hops(0, 40, 0, -50, 0, 40, 0, -50, 0, 40, 0),
      ),
      limb(
        [
          [0, 0],
          [0, 36],
          [-12, 36],
        ],
        [-22, 60],
        hops(0, 24, 0, 0, 0, 24, 0, 0, 0, 24, 0),
      ),
      limb(
        [
          [0, 0],
          [0, 36],
          [12, 36],
        ],
        [22, 60],
        hops(0, 0, 0, -24, 0, 0, 0, -24, 0, 0, 0),
      ),
    ],
    {
      position: hops(
        ...[150, 128, 150, 172, 150, 128, 150, 172, 150, 128, 150].map((x, at) => [x, at % 2 ? 128 : 150]),
      ),
      rotation: hops(0, -9, 0, 9, 0, -9, 0, 9, 0, -9, 0),
    },
  ),
  ...sparks(4, [150, 130], 150),
  ...sparks(74, [150, 130], 150),
])

/**
 * The four dots pop up 9 frames apart, at x 84, 128, 172 and 216, evenly around the middle. The
 * last settles at frame 45, just before the badge appears at 46.
 */
const newPin = animation(110, [
  layer([tick(58), dot('green', 84)], { from: 46, position: [150, 104], scale: popUp(46) }),
  ...[0, 1, 2, 3].map((digit) =>
    layer([dot('ink', 18)], { from: digit * 9, position: [84 + digit * 44, 206], scale: popUp(digit * 9) }),
  ),
  layer([box('lilac', [200, 58], [0, 0], 16)], { position: [150, 206] }),
  ...sparks(50, [150, 104], 110),
])

export const animations = {
  'zel-card-validation-correct': accepted,
  'zel-card-validation-wrong': refused,
  'zel-card-back': turnToBack,
  'plinketo-dance': dance,
  'pin-change-success': newPin,
}
