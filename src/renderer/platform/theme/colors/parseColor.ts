import { clamp } from '../../../../foundation/clamp.ts';
import { hslToHex } from './hsl.ts';
import { oklabToSrgb } from './oklab.ts';

/** Channels are whole numbers from 0 to 255, `a` runs from 0 to 1. */
export interface RgbaColor {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** Takes three, six or eight digits. */
export function parseHexColor(text: string): RgbaColor {
  const digits = text.replace('#', '').trim();
  if (!/^(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i.test(digits)) throw new Error(`Invalid hex: ${text}`);
  const pairs = (digits.length === 3 ? digits.replace(/./g, '$&$&') : digits).match(/../g) ?? [];
  const [r = 0, g = 0, b = 0, alpha = 255] = pairs.map((pair) => Number.parseInt(pair, 16));
  return { r, g, b, a: alpha / 255 };
}

interface ColorFunction {
  name: 'rgb' | 'hsl' | 'oklab' | 'oklch';
  channels: readonly [string, string, string];
  alpha: number;
}

const FUNCTIONS: ReadonlyMap<string, ColorFunction['name']> = new Map([
  ['rgb', 'rgb'],
  ['rgba', 'rgb'],
  ['hsl', 'hsl'],
  ['hsla', 'hsl'],
  ['oklab', 'oklab'],
  ['oklch', 'oklch'],
]);

/** Reads `rgb()`, `hsl()`, `oklab()` and `oklch()`, with commas or without. Null for anything else. */
export function parseColorFunction(text: string): RgbaColor | null {
  const parsed = readFunction(text);
  const color = parsed && colorOf(parsed);
  return color && Object.values(color).every(Number.isFinite) ? color : null;
}

function readFunction(text: string): ColorFunction | null {
  const [, word = '', inside = ''] = /^([a-z]+)\(([^()]*)\)$/i.exec(text.trim()) ?? [];
  const name = FUNCTIONS.get(word.toLowerCase());
  const { channels, alpha } = splitArguments(inside.trim());
  const [first, second, third, ...more] = channels;
  if (!name || first === undefined || second === undefined || third === undefined || more.length > 0)
    return null;
  return {
    name,
    channels: [first, second, third],
    alpha: alpha === undefined ? 1 : clamp(numberOf(alpha, 1), 0, 1),
  };
}

function splitArguments(text: string): { channels: string[]; alpha?: string | undefined } {
  if (text.includes(',')) {
    const parts = text.split(',').map((part) => part.trim());
    return parts.length === 4 ? { channels: parts.slice(0, 3), alpha: parts[3] } : { channels: parts };
  }
  const [before = '', alpha, ...more] = text.split('/');
  return { channels: more.length > 0 ? [] : before.trim().split(/\s+/), alpha: alpha?.trim() };
}

/** Chroma that 100 % stands for. */
const FULL_CHROMA = 0.4;

/** What isn't a number becomes NaN in the colour. */
function colorOf({ name, channels, alpha }: ColorFunction): RgbaColor {
  const [first, second, third] = channels;
  switch (name) {
    case 'rgb': {
      const channelOf = (channel: string) => Math.round(clamp(numberOf(channel, 255), 0, 255));
      return { r: channelOf(first), g: channelOf(second), b: channelOf(third), a: alpha };
    }
    case 'hsl': {
      const h = ((degreesOf(first) % 360) + 360) % 360;
      const s = clamp(numberOf(second, 100) / 100, 0, 1);
      const l = clamp(numberOf(third, 100) / 100, 0, 1);
      if (Number.isNaN(h + s + l)) return { r: NaN, g: NaN, b: NaN, a: alpha };
      return { ...parseHexColor(hslToHex({ h, s, l })), a: alpha };
    }
    case 'oklab':
      return oklabToSrgb(
        { l: numberOf(first, 1), a: numberOf(second, FULL_CHROMA), b: numberOf(third, FULL_CHROMA) },
        alpha,
      );
    case 'oklch': {
      const chroma = numberOf(second, FULL_CHROMA);
      const hue = (degreesOf(third) * Math.PI) / 180;
      return oklabToSrgb(
        { l: numberOf(first, 1), a: chroma * Math.cos(hue), b: chroma * Math.sin(hue) },
        alpha,
      );
    }
    default:
      throw new Error(`Unknown color function: ${String(name satisfies never)}`);
  }
}

function numberOf(text: string, whole: number): number {
  if (text.toLowerCase() === 'none') return 0;
  const [, number, percent] = /^([+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?)(%?)$/i.exec(text) ?? [];
  if (number === undefined) return NaN;
  return percent ? (Number(number) / 100) * whole : Number(number);
}

const DEGREES_IN: Readonly<Record<string, number>> = { deg: 1, grad: 0.9, rad: 180 / Math.PI, turn: 360 };

function degreesOf(text: string): number {
  const [, number = text, unit = 'deg'] = /^(.+?)(deg|grad|rad|turn)$/i.exec(text) ?? [];
  return numberOf(number, 360) * (DEGREES_IN[unit.toLowerCase()] ?? NaN);
}
