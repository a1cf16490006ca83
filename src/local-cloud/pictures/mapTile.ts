import { type Point, TILE_PX } from '../../foundation/mapProjection.ts';
import { BLOCK_PX, banksAt, chanceAt, crossingAt, PLAN_ZOOM, streetsNear, SWAY_BLOCKS } from './townPlan.ts';

const PALETTES = {
  light: {
    land: '#efece5',
    busy: '#f3e7d8',
    house: '#e0dbd1',
    street: '#ffffff',
    kerb: '#d9d4c9',
    avenue: '#ffffff',
    highway: '#fbdf9d',
    park: '#c5e3b4',
    tree: '#b0d69e',
    water: '#a6d2ee',
  },
  dark: {
    land: '#212428',
    busy: '#2a2829',
    house: '#2c3036',
    street: '#343940',
    kerb: '#1b1d21',
    avenue: '#464c56',
    highway: '#6a5f48',
    park: '#213a2d',
    tree: '#294837',
    water: '#152c42',
  },
};

/** Every fifth street is an avenue, every fifth avenue a highway, and so on. */
const RANK = 5;
const SMALLEST_BLOCK_PX = 10;
const HOUSES_FROM_ZOOM = 15;

const steps = (from: number, to: number, step: number) =>
  Array.from({ length: Math.floor((to - from) / step + 1e-9) + 1 }, (_, index) => from + index * step);

/** What a tile sees of the town's plan. */
function sheetOf(zoom: number, column: number, row: number) {
  const scale = 2 ** (zoom - PLAN_ZOOM);
  const stride =
    RANK ** Math.max(0, Math.ceil(Math.log(SMALLEST_BLOCK_PX / (BLOCK_PX * scale)) / Math.log(RANK)));
  const planAt = (x: number, y: number) => ({
    x: ((column + x) * TILE_PX) / scale,
    y: ((row + y) * TILE_PX) / scale,
  });
  const corners = [planAt(0, 0), planAt(1, 0), planAt(0, 1), planAt(1, 1)].map(streetsNear);
  const streets = (axis: 'u' | 'v', every: number) => {
    const near = corners.map((corner) => corner[axis]);
    return steps(
      Math.floor((Math.min(...near) - SWAY_BLOCKS) / every) * every,
      Math.max(...near) + SWAY_BLOCKS + every,
      every,
    );
  };
  const pixel = ({ x, y }: Point) =>
    `${(x * scale - column * TILE_PX).toFixed(1)} ${(y * scale - row * TILE_PX).toFixed(1)}`;
  const line = (points: Point[]) => `M${points.map(pixel).join('L')}`;
  return {
    scale,
    stride,
    line,
    eastings: steps(-0.1, 1.1, 0.01).map((x) => planAt(x, 0).x),
    cells: (every: number) => streets('u', every).flatMap((u) => streets('v', every).map((v) => ({ u, v }))),
    roads: (every: number) =>
      [
        ...streets('u', every).map((u) => line(streets('v', stride).map((v) => crossingAt(u, v)))),
        ...streets('v', every).map((v) => line(streets('u', stride).map((u) => crossingAt(u, v)))),
      ].join(''),
    /** The outline of an area that begins at a crossing, with its size in blocks. */
    plot: (u: number, v: number, wide: number, deep = wide) =>
      `${line([crossingAt(u, v), crossingAt(u + wide, v), crossingAt(u + wide, v + deep), crossingAt(u, v + deep)])}z`,
    blob: (u: number, v: number, wide: number, deep = wide) =>
      `${line(steps(0, 6.2, 0.31).map((turn) => crossingAt(u + wide * Math.cos(turn) * (1 + 0.15 * Math.sin(3 * turn + u)), v + deep * Math.sin(turn))))}z`,
  };
}
type Sheet = ReturnType<typeof sheetOf>;

const fill = (colour: string, paths: string[]) => `<path fill="${colour}" d="${paths.join('')}"/>`;
const stroke = (colour: string, widthPx: number, path: string) =>
  `<path fill="none" stroke="${colour}" stroke-width="${widthPx}" stroke-linejoin="round" d="${path}"/>`;

const housesOf = ({ cells, plot }: Sheet) =>
  cells(1).flatMap(({ u, v }) =>
    steps(0, 8, 1).flatMap((lot) => {
      const chance = chanceAt(u, v, 10 + lot);
      if (lot === 4 || chance < 0.12) return [];
      return plot(
        u + 0.13 + (lot % 3) * 0.255,
        v + 0.13 + Math.floor(lot / 3) * 0.255,
        0.16 + chance * 0.07,
        0.23 - chanceAt(v, u, lot) * 0.06,
      );
    }),
  );

function drawTile(theme: keyof typeof PALETTES, zoom: number, column: number, row: number): string {
  const colours = PALETTES[theme];
  const sheet = sheetOf(zoom, column, row);
  const { scale, stride, cells, roads, plot, blob, line, eastings } = sheet;
  const width = stride === 1 ? 2.2 * scale ** 0.85 : 0.8;
  const some = (every: number, salt: number, share: number) =>
    cells(every).filter(({ u, v }) => chanceAt(u, v, salt) < share);
  const quarter = Math.max(RANK, stride);
  const block = quarter / RANK;
  const parks = some(quarter, 2, 0.17);
  const banks = eastings.map((x) => ({ x, ...banksAt(x) }));
  const shore = (side: 'north' | 'south', inlandPx = 0) =>
    banks.map((bank) => ({ x: bank.x, y: bank[side] + inlandPx }));
  const quays = line(shore('north', -9)) + line(shore('south', 9));
  const road = (colour: string, widthPx: number, path: string) =>
    stroke(colours.kerb, widthPx + 1.4, path) + stroke(colour, widthPx, path);

  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${TILE_PX}" height="${TILE_PX}"><rect width="100%" height="100%" fill="${colours.land}"/>`,
    stride === 1 &&
      fill(
        colours.busy,
        some(1, 3, 0.16).map(({ u, v }) => plot(u, v, 1)),
      ),
    zoom >= HOUSES_FROM_ZOOM && fill(colours.house, housesOf(sheet)),
    stride === 1 &&
      fill(
        colours.park,
        some(1, 1, 0.04).map(({ u, v }) => plot(u, v, 1)),
      ),
    stroke(colours.street, width, roads(stride)),
    fill(
      colours.park,
      parks.flatMap(({ u, v }) =>
        steps(0, 8, 1).map((lot) =>
          plot(u + (lot % 3) * block, v + Math.floor(lot / 3) * block, block * 1.02),
        ),
      ),
    ),
    stride === 1 &&
      fill(
        colours.tree,
        parks.flatMap(({ u, v }) =>
          steps(0, 17, 1).map((tree) =>
            blob(u + 0.3 + 2.4 * chanceAt(u, v, 30 + tree), v + 0.3 + 2.4 * chanceAt(u, v, 60 + tree), 0.15),
          ),
        ),
      ),
    fill(
      colours.water,
      some(quarter, 2, 0.07).map(({ u, v }) =>
        blob(u + 1.5 * block, v + 1.5 * block, 0.8 * block, 0.5 * block),
      ),
    ),
    road(colours.avenue, width * 1.8, roads(stride * RANK)),
    fill(colours.water, [line([...shore('north'), ...shore('south').reverse()])]),
    road(colours.highway, width * 2.3, roads(stride * RANK ** 2) + (stride === 1 ? quays : '')),
    '</svg>',
  ]
    .filter(Boolean)
    .join('');
}

export const mapTileTemplatesAt = (websiteUrl: string) => ({
  light: `${websiteUrl}/tiles/light/{z}/{x}/{y}.png`,
  dark: `${websiteUrl}/tiles/dark/{z}/{x}/{y}.png`,
});

/** A PNG, for the website. */
export async function mapTileAt(path: string): Promise<Buffer | undefined> {
  const [, theme, zoom, column, row] =
    /^\/tiles\/(light|dark)\/(1?\d)\/(\d{1,6})\/(\d{1,6})\.png$/.exec(path) ?? [];
  if (theme !== 'light' && theme !== 'dark') return undefined;
  const { default: sharp } = await import('sharp');
  const drawing = Buffer.from(drawTile(theme, Number(zoom), Number(column), Number(row)));
  return sharp(drawing).removeAlpha().png({ compressionLevel: 1 }).toBuffer();
}
