import { expect, test } from 'vitest';
import { hslToHex } from './hsl.ts';
import { oklabToSrgb, srgbToOklab } from './oklab.ts';
import { parseColorFunction, parseHexColor } from './parseColor.ts';

const rgba = (r: number, g: number, b: number, a = 1) => ({ r, g, b, a });

test.each([
  ['#abc', rgba(170, 187, 204)],
  [' #FF000080 ', rgba(255, 0, 0, 128 / 255)],
])('reads %s', (text, want) => expect(parseHexColor(text)).toEqual(want));

test.each(['#abcd', '#abcde', '##abc', 'red', ''])('refuses "%s" as hex', (text) =>
  expect(() => parseHexColor(text)).toThrow(`Invalid hex: ${text}`),
);

test.each([
  ['rgb(255, 0, 0, 0.5)', rgba(255, 0, 0, 0.5)],
  ['RGB(255 0 0 / 50%)', rgba(255, 0, 0, 0.5)],
  ['rgba(300 -5 50%)', rgba(255, 0, 128)],
  ['hsl(-120 100% 50%)', rgba(0, 0, 255)],
  ['hsl(0.5turn, 100%, 50%)', rgba(0, 255, 255)],
  ['hsl(0 0% 50%)', rgba(128, 128, 128)],
  ['oklab(100% 0 0 / 7)', rgba(255, 255, 255)],
  ['oklch(62.8% 0.2577 29.23deg)', rgba(255, 0, 0)],
  ['rgb(1 2 3 / 4 / 5)', null],
  ['rgb(1 2)', null],
  ['rgb(1, , 3)', null],
  ['hsl(x 1% 1%)', null],
  ['lab(1 2 3)', null],
])('reads %s', (text, want) => expect(parseColorFunction(text)).toEqual(want));

test('converting a colour and back gives the same colour', () => {
  expect(hslToHex({ h: 0, s: 0, l: 1 })).toBe('#ffffff');
  for (const color of [rgba(123, 175, 233), rgba(20, 18, 16), rgba(252, 107, 131)])
    expect(oklabToSrgb(srgbToOklab(color), 1)).toEqual(color);
});
