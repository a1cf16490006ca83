import { expect, test } from 'vitest';
import { analyzeImageFit } from './products/imageFit.ts';
import { iconFitOf } from './shipment/iconFit.ts';
import { type Pixel, range } from './images/pixelGrid.ts';

const SIDE = 32;
const CLEAR: Pixel = [0, 0, 0, 0];
const GREY: Pixel = [240, 240, 240, 255];
const INK: Pixel = [20, 40, 90, 255];

type Painter = (x: number, y: number) => Pixel;
const gridOf = (paint: Painter) =>
  range(0, SIDE - 1).flatMap((y) => range(0, SIDE - 1).flatMap((x) => paint(x, y)));
const discOn =
  (ground: Pixel): Painter =>
  (x, y) =>
    Math.hypot(x - 15.5, y - 15.5) < 12 ? INK : ground;
const boxFrom =
  (left: number): Painter =>
  (x, y) =>
    x >= left && x <= 30 && y >= 1 && y <= 30 ? INK : GREY;
const busy: Painter = (x, y) => [x * 8, y * 8, (x * y) % 256, 255];

test.each([
  ['an object on grey', discOn(GREY), { kind: 'contain', background: 'rgb(240 240 240)' }],
  ['an object on nothing', discOn(CLEAR), { kind: 'contain', background: 'rgb(255 255 255)' }],
  [
    'a photo in a thin border',
    boxFrom(1),
    { kind: 'crop', boxAspect: 2, box: { left: 2 / 32, right: 30 / 32 } },
  ],
  ['a photo that touches one edge', boxFrom(0), { kind: 'contain' }],
  ['a busy photo', busy, { kind: 'cover' }],
])('the fit of a product picture with %s', (_, paint, fit) => {
  expect(analyzeImageFit(gridOf(paint), SIDE, 2)).toMatchObject(fit);
});

test.each([
  ['clear corners', discOn(CLEAR), { kind: 'glyph', ink: 'dark', inkReach: expect.closeTo(0.75, 1) }],
  [
    'a solid ground',
    discOn(GREY),
    { kind: 'tile', backdrop: 'rgb(240 240 240)', inkReach: expect.closeTo(0.75, 1) },
  ],
  ['varied colour', busy, { kind: 'cover' }],
])('the fit of a carrier icon with %s', (_, paint, fit) => {
  expect(iconFitOf(gridOf(paint), SIDE)).toEqual(fit);
});
