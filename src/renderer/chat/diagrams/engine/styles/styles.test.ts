import { expect, test } from 'vitest';
import { readAuthorStyle, textColourOf } from './authorStyles.ts';
import { readColour } from './colours.ts';
import { checkCssValue } from './cssGuard.ts';

test.each([
  ['#abc', readColour('#aabbcc')],
  [' LightGrey ', { lightness: 1, alpha: 1 }],
  ['hsl(-240 100% 50% / 0.5)', { lightness: 0.587, alpha: 0.5 }],
  ['#0f08', { lightness: 0.587, alpha: 136 / 255 }],
  ['oklch(100% 0 0)', { lightness: 1, alpha: 1 }],
  ['rgb(10%, 20, 30)', undefined],
  ['rgb(1 2 3 4)', undefined],
  ['hsl(1, 2, 3)', undefined],
])('reads the colour %j', (text, reading) => expect(readColour(text)).toEqual(reading));

test.each([
  ['var(--trelk-accent)', true],
  ['RGB(0 0 0 / 50%)', true],
  ['5 5', true],
  ['var(--trelk-x, var(--secret))', false],
  ['URL(//x.test)', false],
  ['rgb(0,0,0))(', false],
  ['red;top:0', false],
])('the guard on %j gives %s', (value, passes) =>
  expect(checkCssValue(value)).toBe(passes ? value : undefined),
);

test.each([
  ['fill:#fafafa', '#1a1a1a'],
  ['fill:rgb(0,0,80),stroke:red', '#ffffff'],
  ['fill:#fff,color:#333', '#333'],
  ['color:#000', undefined],
])('text with the style %j is readable in either theme', (style, colour) =>
  expect(textColourOf(readAuthorStyle(style))).toBe(colour),
);
