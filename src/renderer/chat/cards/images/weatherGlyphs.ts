import { svgAddressOf } from './svgAddress.ts';

interface Inks {
  sun: string;
  moon: string;
  cloud: string;
  haze: string;
  water: string;
  snow: string;
}

const LIGHT: Inks = {
  sun: '#f5a623',
  moon: '#7f8bd6',
  cloud: '#aebacb',
  haze: '#8d9aac',
  water: '#3d8be0',
  snow: '#72b0e3',
};
const DARK: Inks = {
  sun: '#ffc44d',
  moon: '#c9d0ff',
  cloud: '#dde4ee',
  haze: '#9aa6b6',
  water: '#64adff',
  snow: '#cfe8ff',
};

const lines = (ink: string, path: string, width = 6) =>
  `<path d="${path}" fill="none" stroke="${ink}" stroke-width="${width}" stroke-linecap="round"/>`;
const sun = (inks: Inks) =>
  `<circle cx="48" cy="48" r="19" fill="${inks.sun}"/>${lines(inks.sun, 'M48 10v8M48 78v8M10 48h8M78 48h8M21 21l6 6M69 69l6 6M21 75l6-6M69 27l6-6')}`;
const moon = (inks: Inks) => `<path d="M44 16a32 32 0 1 0 36 38a26 26 0 0 1-36-38z" fill="${inks.moon}"/>`;
const cloud = (inks: Inks, shift = '0 0') =>
  `<path transform="translate(${shift})" d="M28 72a17 17 0 0 1-2-33.900a23 23 0 0 1 44 2a16 16 0 0 1 0 31.900z" fill="${inks.cloud}"/>`;
const behindCloud = (body: string, inks: Inks) =>
  `<g transform="translate(30 0) scale(.7)">${body}</g>${cloud(inks, '-4 8')}`;
const underCloud = (body: string, inks: Inks) => cloud(inks, '0 -12') + body;

const DRAWINGS = {
  sun,
  moon,
  'cloud-sun': (inks) => behindCloud(sun(inks), inks),
  'cloud-moon': (inks) => behindCloud(moon(inks), inks),
  cloud: (inks) => cloud(inks),
  fog: (inks) => underCloud(lines(inks.haze, 'M20 71h56M30 83h36'), inks),
  drizzle: (inks) => underCloud(lines(inks.water, 'M33 71l-1 3M50 79l-1 3M65 71l-1 3', 5), inks),
  rain: (inks) => underCloud(lines(inks.water, 'M34 70l-5 14M51 70l-5 14M68 70l-5 14'), inks),
  sleet: (inks) =>
    underCloud(lines(inks.water, 'M34 70l-5 14M68 70l-5 14') + lines(inks.snow, 'M48 78h.1', 9), inks),
  snow: (inks) => underCloud(lines(inks.snow, 'M30 72h.1M48 72h.1M66 72h.1M39 85h.1M57 85h.1', 8), inks),
  storm: (inks) => underCloud(`<path d="M52 48l-16 24h11l-4 19l19-27h-12l7-16z" fill="${inks.sun}"/>`, inks),
  wind: (inks) =>
    lines(inks.haze, 'M12 36h40a10 10 0 1 0-9-15M12 50h62a10 10 0 1 0-9-15M12 64h40a10 10 0 1 1-9 15'),
} satisfies Record<string, (inks: Inks) => string>;

export type WeatherGlyphName = keyof typeof DRAWINGS;

/** The address of a square picture. */
export const weatherGlyphImageOf = (glyph: WeatherGlyphName, theme: 'light' | 'dark'): string =>
  svgAddressOf(96, 96, DRAWINGS[glyph](theme === 'dark' ? DARK : LIGHT));
