import { globSync, mkdirSync } from 'node:fs';
import { basename, join, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import sharp from 'sharp';
import type { Sheet, SheetCell } from '../src/renderer/platform/mascot/sheet.ts';
import { buildFolder, root } from './build/root.ts';
import { Problem, runScript } from './system/problem.ts';

const gap = 12;
const labelHeight = 16;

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
    await sharp(Buffer.from(sheetSvg(sheet)), { density: 144 })
      .png()
      .toFile(image);
    console.log(image);
  }
});

function sheetSvg({ columns, cellSize = 100, isLight = false, cells }: Sheet): string {
  const all = cells();
  const [stepX, stepY] = [cellSize + gap, cellSize + labelHeight + gap];
  const width = columns * stepX + gap;
  const height = Math.ceil(all.length / columns) * stepY + gap;
  const [paper, text] = isLight ? ['#fbfaf8', '#555'] : ['#141414', '#aaa'];
  const drawn = all.map((cell, index) => {
    const [x, y] = [gap + (index % columns) * stepX, gap + Math.floor(index / columns) * stepY];
    const label = `<text x="${x}" y="${y + cellSize + 12}" font-size="10" font-family="sans-serif" fill="${text}">${cell.label}</text>`;
    return placed(cell, x, y, cellSize) + label;
  });
  const paperRect = `<rect width="100%" height="100%" fill="${paper}"/>`;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${paperRect}${drawn.join('')}</svg>`;
}

function placed({ svg }: SheetCell, x: number, y: number, size: number): string {
  // The drawer knows no custom properties; what a page may replace shows as it stands.
  const plain = svg.replaceAll(/var\(--[\w-]+, ([^()]+)\)/g, '$1');
  if (plain.startsWith('<svg')) return plain.replace('<svg', `<svg x="${x}" y="${y}"`);
  return `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 100 100" overflow="visible">${plain}</svg>`;
}
