// Square pictures. They follow the words of the seed where they can: `green-mug`, `Alder Books`.
import type { Dice } from './dice.ts';
import { circle, ellipse, line, rect, SHADE, SHINE, shape, svg } from './svg.ts';

const COLOURS = {
  red: '#cf5540',
  blue: '#3c6fb8',
  green: '#4f8f6a',
  yellow: '#e2a93b',
  purple: '#8464ad',
  black: '#33373d',
};

const PRODUCTS = {
  mug: (fill) =>
    line('M320 190h18a48 48 0 0 1 0 110h-18', fill, 24) +
    rect(130, 140, 200, 240, fill, 30) +
    ellipse(230, 158, 82, 10, SHADE) +
    line('M160 200v120', SHINE, 10),
  book: (fill) =>
    rect(148, 104, 200, 276, '#f1ead9', 8) +
    rect(134, 92, 204, 280, fill, 8) +
    rect(134, 92, 22, 280, SHADE, 8) +
    circle(246, 200, 46, SHINE) +
    line('M204 290h84M220 314h52', '#fff', 8),
  lamp: (fill) =>
    rect(233, 220, 14, 150, '#8a6848') +
    rect(176, 360, 128, 20, '#8a6848', 10) +
    circle(240, 236, 26, '#ffe3a3') +
    shape('M130 236l48-136h124l48 136z', fill),
  bag: (fill) =>
    line('M190 180v-30a50 50 0 0 1 100 0v30', '#8a6848', 14) +
    shape('M138 170h204l22 210H116z', fill) +
    rect(190, 250, 100, 76, SHADE, 10),
  bottle: (fill) =>
    rect(208, 76, 64, 48, '#9aa1a8', 10) +
    rect(176, 116, 128, 264, fill, 40) +
    line('M202 176v140', SHINE, 10),
  headphones: (fill) =>
    line('M134 280v-60a106 106 0 0 1 212 0v60', fill, 24) +
    rect(108, 250, 76, 126, fill, 34) +
    rect(296, 250, 76, 126, fill, 34) +
    rect(164, 258, 26, 110, '#22262b', 13) +
    rect(290, 258, 26, 110, '#22262b', 13),
  jacket: (fill) =>
    shape('M184 110h112l70 44 34 150-54 14-14-56v118H148V262l-14 56-54-14 34-150z', fill) +
    shape('M190 110a50 50 0 0 1 100 0l-50 36z', SHADE) +
    line('M240 146v234', SHADE, 6),
} satisfies Record<string, (fill: string) => string>;

function namedIn<Item>(seed: string, items: Record<string, Item>, dice: Dice): Item {
  const all = Object.entries(items);
  return (all.find(([name]) => seed.toLowerCase().includes(name)) ?? dice.pick(all))[1];
}

export const product = (dice: Dice, seed: string): string =>
  svg(
    480,
    480,
    rect(0, 0, 480, 480, '#f6f4f0'),
    ellipse(240, 384, 140, 12, SHADE),
    namedIn(seed, PRODUCTS, dice)(namedIn(seed, COLOURS, dice)),
  );

export function logo(dice: Dice, seed: string): string {
  const letter = /[\p{L}\p{N}]/u.exec(seed)?.[0].toUpperCase() ?? '';
  return svg(
    128,
    128,
    rect(0, 0, 128, 128, namedIn(seed, COLOURS, dice)),
    circle(dice.pick([0, 128]), dice.pick([0, 128]), 84, '#ffffff22'),
    `<text x="64" y="90" fill="#fff" font-family="${dice.pick(['serif', 'sans-serif'])}" font-size="74" font-weight="700" text-anchor="middle">${letter}</text>`,
  );
}

export function avatar(dice: Dice, seed: string): string {
  const skin = dice.pick(['#f3cfb0', '#dba87e', '#b27a52', '#7d5238']);
  const hair = dice.pick(['#2b2320', '#6b4428', '#c08a45', '#9a9a9e']);
  return svg(
    128,
    128,
    rect(0, 0, 128, 128, dice.pick(['#cfe3f2', '#f6dfc4', '#d6e9d2', '#e6d9ee'])),
    rect(35, 24, 58, dice.pick([44, 80]), hair, 28),
    ellipse(64, 132, 48, 36, namedIn(seed, COLOURS, dice)),
    rect(55, 78, 18, 26, skin, 9) + ellipse(64, 60, 23, 27, skin),
    shape('M39 56q-2-32 27-30q25 0 23 28q-20-2-30-14q-6 12-20 16z', hair),
    circle(55, 62, 2.4, '#2b2320') +
      circle(73, 62, 2.4, '#2b2320') +
      line('M57 73q7 6 14 0', '#00000077', 2.4),
  );
}
