import { clamp } from '../../../../../foundation/clamp.ts';

export interface ColourReading {
  /** From 0 for black to 1 for white. */
  lightness: number;
  alpha: number;
}

const names = (list: string) => new Set(list.split(/\s+/));

const DARK =
  names(`black blue blueviolet brown chocolate crimson darkblue darkcyan darkgoldenrod darkgreen darkmagenta
  darkolivegreen darkorchid darkred darkslateblue darkslategray darkviolet deeppink dimgray dodgerblue firebrick
  forestgreen fuchsia gray green indianred indigo magenta maroon mediumblue mediumvioletred midnightblue navy olive
  olivedrab orangered purple rebeccapurple red royalblue saddlebrown seagreen sienna slateblue slategray steelblue teal`);

const LIGHT =
  names(`aliceblue antiquewhite aqua aquamarine azure beige bisque burlywood chartreuse coral cornflowerblue
  cornsilk cyan darkgray darkorange deepskyblue gainsboro ghostwhite gold goldenrod greenyellow honeydew hotpink ivory
  khaki lavender lemonchiffon lightblue lightcoral lightcyan lightgray lightgreen lightpink lightsalmon lightskyblue
  lightsteelblue lightyellow lime limegreen linen mintcream mistyrose moccasin orange orchid palegreen paleturquoise
  peachpuff pink plum powderblue salmon sandybrown seashell silver skyblue snow springgreen tan thistle tomato
  turquoise violet wheat white whitesmoke yellow yellowgreen`);

const DEGREES_IN: Record<string, number> = { '': 1, deg: 1, grad: 0.9, rad: 180 / Math.PI, turn: 360 };

export function readColour(written: string): ColourReading | undefined {
  const text = written.trim().toLowerCase().replace('grey', 'gray');
  if (DARK.has(text)) return { lightness: 0, alpha: 1 };
  if (LIGHT.has(text)) return { lightness: 1, alpha: 1 };
  const [red = NaN, green = NaN, blue = NaN, alpha = 1] = hexChannels(text) ?? functionChannels(text) ?? [];
  const lightness = 0.299 * red + 0.587 * green + 0.114 * blue;
  return Number.isNaN(lightness + alpha) ? undefined : { lightness, alpha };
}

function hexChannels(text: string): number[] | undefined {
  if (!/^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/.test(text)) return undefined;
  const digits = text.length <= 5 ? text.slice(1).replace(/./g, '$&$&') : text.slice(1);
  return digits.match(/../g)?.map((pair) => Number.parseInt(pair, 16) / 255);
}

function functionChannels(text: string): number[] | undefined {
  const [, name, inner = ''] = /^(rgb|hsl)a?\((.*)\)$/.exec(text) ?? [];
  const values = name && parseColourArguments(inner, name === 'hsl');
  if (!values) return undefined;
  const [first = '', second = '', third = '', alpha = '1'] = values;
  const channels =
    name === 'rgb'
      ? [first, second, third].map((value) => shareOf(value, 255))
      : hslChannels(degreesOf(first), shareOf(second, 100), shareOf(third, 100));
  return [...channels, shareOf(alpha, 1)];
}

function hslChannels(degrees: number, saturation: number, lightness: number): number[] {
  const hue = (((degrees % 360) + 360) % 360) / 30;
  return [0, 8, 4].map((n) => {
    const k = (n + hue) % 12;
    return (
      lightness - saturation * Math.min(lightness, 1 - lightness) * Math.max(-1, Math.min(k - 3, 9 - k, 1))
    );
  });
}

const shareOf = (value: string, scale: number) =>
  clamp(value.endsWith('%') ? Number(value.slice(0, -1)) / 100 : Number(value || NaN) / scale, 0, 1);

function degreesOf(angle: string): number {
  const [, amount, unit = ''] = /^([-+\d.]+)(deg|grad|rad|turn)?$/.exec(angle) ?? [];
  return Number(amount) * (DEGREES_IN[unit] ?? NaN);
}

export function parseColourArguments(text: string, isHsl: boolean): string[] | undefined {
  if (text.includes(',')) {
    const values = text.split(',').map((value) => value.trim());
    if (values.length < 3 || values.length > 4) return undefined;
    const percentages = values.slice(isHsl ? 1 : 0, 3).filter((value) => value.endsWith('%')).length;
    return (isHsl ? percentages === 2 : percentages % 3 === 0) ? values : undefined;
  }
  const [main = '', ...alpha] = text.split('/').map((part) => part.trim());
  const words = main.split(/\s+/);
  if (alpha.length > 1 || words.length !== 3) return undefined;
  return [...words, ...alpha].map((word) => (word === 'none' ? '0' : word));
}
