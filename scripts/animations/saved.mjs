// What brings the news that a receipt has been saved and signed: a boat, a flying saucer, a car or a rocket.
import { animation, box, dot, group, layer, line, moving, sparks } from './lottie.mjs'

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
const paper = [box('white', [46, 58], [0, 0], 5), box('violet', [52, 64], [0, 0], 8)]

/** In from the left, to rest in the middle: the last picture is all that people see who asked for less motion. */
const arriving = (height) => moving({ 0: [-90, height], 45: [150, height] })
const swaying = (degrees) =>
  moving(Object.fromEntries([0, 30, 60, 90, 120, 150, 180].map((time, turn) => [time, turn % 2 ? degrees : -degrees])))

const wave = (y, color, shift) =>
  layer(
    Array.from({ length: 9 }, (_, index) => dot(color, 62, [index * 44 - 30, 0])),
    { position: moving({ 0: [0, y], 90: [shift, y], 180: [0, y] }) },
  )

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

const saucer = animation(180, [
  layer(
    [
      ...[-44, 0, 44].map((x) => dot('amber', 11, [x, 8])),
      box('green', [150, 34], [0, 6], 17),
      dot('lilac', 78, [0, -16]),
    ],
    { position: arriving(90), rotation: swaying(6) },
  ),
  layer([receipt([0, 0])], {
    from: 50,
    until: 122,
    position: moving({ 50: [150, 240], 105: [150, 120], 120: [150, 96] }),
    scale: moving({ 50: [110, 110], 105: [90, 90], 120: [20, 20] }),
    rotation: moving({ 50: -10, 85: 12, 120: 0 }),
  }),
  layer([box('lilac', [84, 170], [0, 0], 30)], {
    from: 48,
    until: 126,
    position: [150, 185],
    opacity: moving({ 48: 0, 58: 70, 116: 70, 125: 0 }),
  }),
  ...sparks(118, [150, 90], 120),
])

const wheel = (x) => group([dot('white', 14), dot('ink', 38)], { position: [x, 34] })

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

const rocket = animation(180, [
  layer(
    [
      dot('lilac', 30, [0, -34]),
      box('white', [30, 5], [0, 8], 2),
      box('white', [30, 5], [0, 20], 2),
      box('ink', [62, 130], [0, 0], 31),
      box('red', [102, 38], [0, 44], 14),
      box('amber', [26, 50], [0, 78], 13),
    ],
    {
      position: moving({ 0: [150, 380], 45: [150, 150], 110: [150, 162], 175: [150, 150] }),
      rotation: swaying(3),
    },
  ),
  ...sparks(46, [150, 150], 140),
])

export const animations = { barco: boat, ovni: saucer, coche: car, cohete: rocket }
