import { globSync, mkdirSync } from 'node:fs';
import { basename, join, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import sharp from 'sharp';
import type { Sheet, SheetCell } from '../src/renderer/platform/mascot/sheet.ts';
import { buildFolder, root } from './build/root.ts';
import { Problem, runScript } from './system/problem.ts';

const gap = 12;
const labelHeight = 16;
/** Pictures are drawn larger than life, to be looked at closely. */
const scale = 2;

/** `node scripts/drawSheets.ts NAME` draws each `*.sheet.ts` of that name, or in a folder of that name, as one image. */
await runScript(async () => {
  const name = process.argv[2] ?? '';
  const files = globSync('src/renderer/**/*.sheet.ts', { cwd: root }).filter(
    (file) => basename(file) === `${name}.sheet.ts` || file.split(sep).slice(0, -1).includes(name),
  );
  if (files.length === 0) throw new Problem(`There is no sheet called "${name}".`);
  mkdirSync(join(buildFolder, 'sheets'), { recursive: true });
  for (const file of files) {
    const { sheet } = (await import(pathToFileURL(join(root, file)).href)) as { sheet: Sheet };
    const image = join(buildFolder, 'sheets', `${basename(file, '.sheet.ts')}.png`);
    await drawSheet(sheet, image);
    console.log(image);
  }
});

async function drawSheet({ columns, cellSize = 100, cells }: Sheet, image: string): Promise<void> {
  const all = cells();
  const placeOf = (index: number) => ({
    x: gap + (index % columns) * (cellSize + gap),
    y: gap + Math.floor(index / columns) * (cellSize + labelHeight + gap),
  });
  const [width, height] = [
    placeOf(columns - 1).x + cellSize + gap,
    placeOf(all.length - 1).y + cellSize + labelHeight + gap,
  ];
  const labels = all.map(({ label }, index) => {
    const { x, y } = placeOf(index);
    return `<text x="${x}" y="${y + cellSize + 12}" font-size="10" font-family="sans-serif" fill="#aaa">${label}</text>`;
  });
  const page = svgImage(width, height, `<rect width="100%" height="100%" fill="#141414"/>${labels.join('')}`);
  const pictures = await Promise.all(
    all.map(async (cell, index) => {
      const { x, y } = placeOf(index);
      const input = await sharp(svgImage(cellSize, cellSize, plain(cell, cellSize)), { density: 72 * scale })
        .png()
        .toBuffer();
      return { input, left: x * scale, top: y * scale };
    }),
  );
  await sharp(page, { density: 72 * scale })
    .composite(pictures)
    .png()
    .toFile(image);
}

function svgImage(width: number, height: number, content: string): Buffer {
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`,
  );
}

/** The drawer knows no custom properties: what a page may replace shows as it stands. */
function plain({ svg }: SheetCell, size: number): string {
  const fixed = svg.replaceAll(/var\(--[\w-]+, ([^()]+)\)/g, '$1');
  return fixed.startsWith('<svg')
    ? fixed
    : `<svg width="${size}" height="${size}" viewBox="0 0 100 100">${fixed}</svg>`;
}
