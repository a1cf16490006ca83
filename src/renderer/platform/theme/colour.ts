import { clamp } from '../../../foundation/clamp.ts';
import { hslToHex } from './hsl.ts';
import { oklabToSrgb } from './oklab.ts';

/** Channels are whole numbers from 0 to 255, `a` runs from 0 to 1. */
export interface RgbaColor {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** Reads three, six or eight digits. */
export function parseHexColor(text: string): RgbaColor {
  const digits = text.replace('#', '').trim();
  const pairs = (digits.length === 3 ? digits.replace(/./g, '$&$&') : digits).match(/../g) ?? [];
  const isHex = /^(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i.test(digits);
  if (!isHex) throw new Error(`Invalid hex: ${text}`);
  const [r, g, b, alpha = 255] = pairs.map((pair) => Number.parseInt(pair, 16)) as [number, number, number];
  return { r, g, b, a: alpha / 255 };
}

export interface ColorFunction {
  name: 'rgb' | 'hsl' | 'oklab' | 'oklch';
  channels: readonly [string, string, string];
  alpha: number;
}

const functionNames: Readonly<Record<string, ColorFunction['name']>> = {
  rgb: 'rgb',
  rgba: 'rgb',
  hsl: 'hsl',
  hsla: 'hsl',
  oklab: 'oklab',
  oklch: 'oklch',
};

/** Reads `rgb()`, `hsl()`, `oklab()` and `oklch()`, with commas or without. Null is anything else. */
export function parseColorFunction(text: string): RgbaColor | null {
  const parsed = readColorFunction(text);
  const color = parsed && convertColorFunction(parsed);
  return color && Object.values(color).every(Number.isFinite) ? color : null;
}

function readColorFunction(text: string): ColorFunction | null {
  const [, word = '', inside = ''] = /^([a-z]+)\(([^()]*)\)$/i.exec(text.trim()) ?? [];
  const name = Object.hasOwn(functionNames, word.toLowerCase())
    ? functionNames[word.toLowerCase()]
    : undefined;
  if (!name) return null;
  const { channels, alpha } = splitArguments(inside.trim());
  if (channels.length !== 3) return null;
  return {
    name,
    channels: channels as [string, string, string],
    alpha: alpha === undefined ? 1 : readNumber(alpha, 1),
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

/** Text that is no number gives NaN, for which the reader answers null. */
export function convertColorFunction({ name, channels, alpha }: ColorFunction): RgbaColor {
  const a = clamp(alpha, 0, 1);
  const [first, second, third] = channels;
  switch (name) {
    case 'rgb': {
      const [r, g, b] = channels.map((channel) => Math.round(clamp(readNumber(channel, 255), 0, 255))) as [
        number,
        number,
        number,
      ];
      return { r, g, b, a };
    }
    case 'hsl': {
      const h = ((readAngle(first) % 360) + 360) % 360;
      const [s, l] = [second, third].map((channel) => clamp(readNumber(channel, 100) / 100, 0, 1)) as [
        number,
        number,
      ];
      if (Number.isNaN(h + s + l)) return { r: Number.NaN, g: Number.NaN, b: Number.NaN, a };
      return { ...parseHexColor(hslToHex({ h, s, l })), a };
    }
    case 'oklab':
      return oklabToSrgb(
        {
          l: readNumber(first, 1),
          a: readNumber(second, greatestChroma),
          b: readNumber(third, greatestChroma),
        },
        alpha,
      );
    case 'oklch': {
      const chroma = readNumber(second, greatestChroma);
      const hue = (readAngle(third) * Math.PI) / 180;
      return oklabToSrgb(
        { l: readNumber(first, 1), a: chroma * Math.cos(hue), b: chroma * Math.sin(hue) },
        alpha,
      );
    }
    default:
      throw new Error(`Unknown color function: ${String(name satisfies never)}`);
  }
}

/** What 100 % stands for. */
const greatestChroma = 0.4;

const numberPattern = /^([+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?)(%?)$/i;

function readNumber(text: string, whole: number): number {
  if (text.toLowerCase() === 'none') return 0;
  const [, number, percent] = numberPattern.exec(text) ?? [];
  if (number === undefined) return Number.NaN;
  return percent ? (Number(number) / 100) * whole : Number(number);
}

const degreesPerUnit: Readonly<Record<string, number>> = { deg: 1, grad: 0.9, rad: 180 / Math.PI, turn: 360 };

function readAngle(text: string): number {
  const [, number = text, unit = 'deg'] = /^(.+?)(deg|grad|rad|turn)$/i.exec(text) ?? [];
  return readNumber(number, 360) * degreesPerUnit[unit.toLowerCase()]!;
}
