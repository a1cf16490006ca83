import { parseColorFunction, parseHexColor } from '../../../../platform/theme/colors/parseColor.ts';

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

export function readColour(written: string): ColourReading | undefined {
  const text = written.trim().toLowerCase().replace('grey', 'gray');
  if (DARK.has(text)) return { lightness: 0, alpha: 1 };
  if (LIGHT.has(text)) return { lightness: 1, alpha: 1 };
  const colour = hexColourOf(text) ?? (mixesUnits(text) ? null : parseColorFunction(text));
  if (!colour) return undefined;
  const { r, g, b, a } = colour;
  return { lightness: (0.299 * r + 0.587 * g + 0.114 * b) / 255, alpha: a };
}

const hexColourOf = (text: string) =>
  /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/.test(text)
    ? parseHexColor(text.length === 5 ? text.replace(/[\da-f]/g, '$&$&') : text)
    : undefined;

/** Browsers refuse mixed units: with commas, an `rgb` has percentages throughout or none, and an `hsl` has two. */
function mixesUnits(text: string): boolean {
  const [first = '', second, third] = text.split(',').map((value) => value.includes('%'));
  if (third === undefined) return false;
  return text.startsWith('hsl') ? !(second && third) : first !== second || second !== third;
}
