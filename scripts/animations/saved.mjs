// What brings the news that a receipt has been saved and signed: a boat, a flying saucer, a car or a rocket.
import { animation, box, dot, group, layer, line, moving, oval, shape, sparks } from './lottie.mjs'

/** The receipt on board. */
const receipt = (position, rotation = 0) =>
  group(
    [
      box('green', [26, 7], [-4, 16], 3),
      box('violet', [34, 5], [0, 2], 2),
      box('violet', [34, 5], [0, -10], 2),
      ...paper,
    ],
    { position, rotation },
  )
/**
 * The violet sheet is 6 larger each way, which leaves an edge of 3 around the white one. This must
 * be set before the first picture below calls receipt, which reads it.
 */
const paper = [box('white', [46, 58], [0, 0], 5), box('violet', [52, 64], [0, 0], 8)]

/** In from the left, to rest in the middle: the last picture is all that people see who asked for less motion. */
const arriving = (height) => moving({ 0: [-90, height], 45: [150, height] })
/**
 * Leans to the other side every 30 frames: swaying(5) gives -5 at 0, 5 at 30 and -5 at 60. Seven
 * steps end at 180 with the same lean as at the start.
 */
const swaying = (degrees) =>
  moving(Object.fromEntries([0, 30, 60, 90, 120, 150, 180].map((time, turn) => [time, turn % 2 ? degrees : -degrees])))

/**
 * Discs 62 wide stand 44 apart and so overlap into a scalloped row from -61 to 353. That is wide
 * enough for a shift of 40 either way to leave no gap at the edges of the picture.
 */
const wave = (y, color, shift) =>
  layer(
    Array.from({ length: 9 }, (_, index) => dot(color, 62, [index * 44 - 30, 0])),
    { position: moving({ 0: [0, y], 90: [shift, y], 180: [0, y] }) },
  )

/**
 * The first wave passes in front of the hull and the second behind it, in opposite directions. The
 * sparks wait until the boat has arrived at frame 45.
 */
const boat = animation(180, [
  wave(262, 'violet', -40),
  layer(
    [
      box('green', [128, 12], [0, 22], 6),
      box('ink', [108, 40], [0, 38], 18),
      line('ink', 6, [
        [-34, 18],
        [-34, -58],
      ]),
      box('amber', [34, 22], [-16, -46], 4),
      receipt([18, -12], 6),
    ],
    { position: arriving(190), rotation: swaying(5) },
  ),
  wave(252, 'lilac', 40),
  ...sparks(48, [150, 130], 130),
])

/**
 * The handles are relative to their corner. Both pull up by 52, which makes an arch 39 high, three
 * quarters of the pull; the way back has no handles and stays flat.
 */
const dome = shape('lilac', [
  [
    [-40, 0],
    [0, 0],
    [0, -52],
  ],
  [
    [40, 0],
    [0, -52],
  ],
])

/**
 * Corners without handles give straight sides, widening from 60 at the top to 140 at the bottom.
 */
const beam = shape('lilac', [[[-30, -85]], [[30, -85]], [[70, 85]], [[-70, 85]]])

/**
 * The saucer hovers from frame 45 to 130. Meanwhile the beam lights up, and the receipt rises in
 * it, shrinks to a fifth and slips behind the saucer, whose layer lies above. The receipt's layer
 * ends at 122, before the beam's at 126 and before the saucer sinks to the middle.
 */
const saucer = animation(180, [
  layer(
    [
      ...[-52, 0, 52].map((x) => dot('amber', 10, [x, x ? 6 : 12])),
      oval('green', [176, 44], [0, 6]),
      oval('ink', [84, 30], [0, 20]),
      group([dome], { position: [0, -6] }),
    ],
    { position: moving({ 0: [-100, 90], 45: [150, 90], 130: [150, 90], 175: [150, 140] }), rotation: swaying(5) },
  ),
  layer([receipt([0, 0])], {
    from: 50,
    until: 122,
    position: moving({ 50: [150, 240], 105: [150, 130], 120: [150, 100] }),
    scale: moving({ 50: [110, 110], 105: [90, 90], 120: [20, 20] }),
    rotation: moving({ 50: -10, 85: 12, 120: 0 }),
  }),
  layer([beam], {
    from: 48,
    until: 126,
    position: [150, 190],
    opacity: moving({ 48: 0, 58: 70, 116: 70, 125: 0 }),
  }),
  ...sparks(118, [150, 90], 120),
])

const wheel = (x) => group([dot('white', 14), dot('ink', 38)], { position: [x, 34] })

/**
 * The wheels reach 53 below the car's centre, so at height 200 they touch 253, the top edge of the
 * road. Moving the car, the wheels or the road means adjusting the others. The tilt swings over as
 * the car stops and is level by frame 52.
 */
const car = animation(180, [
  layer(
    [
      wheel(-42),
      wheel(44),
      box('amber', [10, 12], [78, 10], 4),
      box('green', [164, 44], [0, 12], 16),
      box('white', [34, 26], [22, -22], 6),
      box('white', [34, 26], [-18, -22], 6),
      box('green', [98, 50], [2, -20], 20),
      receipt([0, -70], -5),
    ],
    { position: arriving(200), rotation: moving({ 0: -2, 40: 3, 52: 0 }) },
  ),
  layer([box('lilac', [300, 8], [0, 0], 4)], { position: [150, 257] }),
  ...sparks(48, [150, 120], 130),
])

/**
 * The left side mirrors the right, with the two handles swapped because the outline runs down one
 * side and up the other. Handles go by position, so an empty first one must be written out to give
 * the second.
 */
const hull = shape('ink', [
  [
    [0, -84],
    [-20, 16],
    [20, 16],
  ],
  [
    [33, -6],
    [0, -32],
    [0, 24],
  ],
  [
    [20, 50],
    [9, -14],
  ],
  [
    [-20, 50],
    [0, 0],
    [-9, -14],
  ],
  [
    [-33, -6],
    [0, 24],
    [0, -32],
  ],
])
/**
 * A side of 1 or -1 mirrors each x, so one outline serves both fins.
 */
const fin = (side) =>
  shape('green', [
    [
      [side * 26, 4],
      [0, 0],
      [side * 26, 12],
    ],
    [
      [side * 52, 66],
      [0, -30],
      [side * -12, -14],
    ],
    [
      [side * 16, 50],
      [side * 14, 0],
    ],
  ])
/**
 * Size is half the width at the top, and the tip hangs 3.4 times as far down: 34 for a size of 10.
 * The top stays at the origin, so stretching the flame doesn't lift it off the rocket.
 */
const flame = (color, size) =>
  shape(color, [
    [
      [-size, 0],
      [0, 0],
      [0, size],
    ],
    [
      [0, size * 3.4],
      [-size * 0.6, -size],
    ],
    [
      [size, 0],
      [0, size],
    ],
  ])

/**
 * Starts wholly below the picture, reaches its height at frame 45 and then bobs by 12. The flames
 * lie behind the hull and switch between 106 and 78 percent of their length every 10 frames, up to
 * the last.
 */
const rocket = animation(180, [
  layer(
    [
      dot('lilac', 24, [0, -24]),
      dot('white', 34, [0, -24]),
      box('green', [22, 5], [0, 28], 2),
      box('lilac', [30, 5], [0, 16], 2),
      hull,
      fin(-1),
      fin(1),
      group([flame('amber', 10), flame('red', 16)], {
        position: [0, 50],
        scale: moving(
          Object.fromEntries(Array.from({ length: 19 }, (_, turn) => [turn * 10, [100, turn % 2 ? 78 : 106]])),
        ),
      }),
    ],
    {
      position: moving({ 0: [150, 400], 45: [150, 140], 110: [150, 152], 175: [150, 140] }),
      rotation: swaying(3),
    },
  ),
  ...sparks(46, [150, 150], 140),
])

export const animations = { barco: boat, ovni: saucer, coche: car, cohete: rocket }
