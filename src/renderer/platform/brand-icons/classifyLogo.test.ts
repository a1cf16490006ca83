import sharp from 'sharp';
import { expect, test } from 'vitest';
import { classifyLogo } from './classifyLogo.ts';

const size = 48;

async function plate(content: string, aspect = 1) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${96 * aspect}" height="96" viewBox="0 0 ${24 * aspect} 24">${content}</svg>`;
  const raster = sharp(Buffer.from(svg)).resize(size, size, { fit: 'fill' }).ensureAlpha().raw();
  return classifyLogo({ rgba: new Uint8ClampedArray(await raster.toBuffer()), size, aspect });
}

const star = 'M12 3l2.5 6.5L21 10l-5 4.3L17.5 21 12 17.3 6.5 21 8 14.3 3 10l6.5-.5z';
const cases: [what: string, content: string, kind: string, plate: RegExp][] = [
  ['a dark mark stands on a light plate', `<path fill="#222" d="${star}"/>`, 'mark', /^#f/],
  ['a white mark stands on a dark plate', `<path fill="#fff" d="${star}"/>`, 'mark', /^#[23]/],
  [
    'a mark on a flat ground keeps that ground',
    `<path fill="#0a66c2" d="M0 0h24v24H0z"/><path fill="#fff" d="${star}"/>`,
    'mark',
    /^#0a66c2$/,
  ],
  [
    'a round tile merges with its plate',
    `<circle fill="#0a66c2" cx="12" cy="12" r="12"/><path fill="#fff" d="M9 9h6v6H9z"/>`,
    'tile',
    /^#0.6.c.$/,
  ],
  [
    'a tile on a white page covers the plate',
    `<path fill="#fff" d="M0 0h24v24H0z"/><rect fill="#c2330a" x="3" y="3" width="18" height="18" rx="3"/><path fill="#fff" d="M9 9h6v6H9z"/>`,
    'tile',
    /^#c2330a$/,
  ],
  [
    'a plate shows through holes',
    '<path fill="#333" fill-rule="evenodd" d="M1 1h22v22H1zM8 8v8h8V8z"/>',
    'cutout',
    /^#f/,
  ],
  [
    'a picture covers the plate',
    '<path fill="#7bafe9" d="M1 1h22v11H1z"/><path fill="#3fa266" d="M1 12h22v11H1z"/>',
    'cover',
    /^#/,
  ],
];

test.each(cases)('%s', async (_, content, kind, wanted) => {
  const plating = await plate(content);
  expect([plating?.kind, plating?.plate]).toEqual([kind, expect.stringMatching(wanted)]);
});

test('an empty picture isn’t classified', async () => {
  expect(await plate('')).toBeUndefined();
});

test('the visible part of a wide logo is centred and keeps its proportions', async () => {
  const { placement } = (await plate(
    '<path fill="#222" d="M12 6h6v12h-6zM27 6h6v12h-6zM42 6h6v12h-6z"/>',
    2.5,
  ))!;
  expect(placement.width / placement.height).toBeCloseTo(2.5);
  // The bars lie from 12 to 48 of 60, and from 6 to 18 of 24.
  expect(placement.left + placement.width * (30 / 60)).toBeCloseTo(0.5, 1);
  expect(placement.width * (36 / 60)).toBeCloseTo(0.6, 1);
});
