import { clamp } from '../../../../../../foundation/clamp.ts';
import { CHART_WIDTH, type DrawDiagram } from '../../drawing.ts';
import { boxAt, type Frame, frameOf } from '../../geometry.ts';
import { ink, seriesColour, tintedSurface } from '../../palette.ts';
import { type Content, coordinates, element, rect } from '../../svgWriter.ts';
import { settingsOf } from '../../source/settings.ts';
import { type Labeller, MINOR_SIZE, widestWordIn } from '../../text/labels.ts';
import { writeLabel } from '../../text/svgText.ts';
import { type PacketField, parsePacket } from './parse.ts';

const USUAL_BITS_PER_ROW = 32;
const LEAST_ROW_HEIGHT = 30;
const ROW_GAP = 6;
const NUMBERS_HEIGHT = 14;

/** A field that doesn't fit its row continues in the next one, where its name is repeated. */
export const drawPacket: DrawDiagram = (source, label) => {
  const { title, fields } = parsePacket(source);
  const settings = settingsOf(source, 'packet');
  const bitsPerRow = clamp(Math.round(Number(settings.bitsPerRow)) || USUAL_BITS_PER_ROW, 1, 128);
  const showsBits = settings.showBits !== false;
  const bitWidth = Math.min(CHART_WIDTH / Math.min(bitsPerRow, (fields.at(-1)?.end ?? 0) + 1), 72);

  const cells = fields.flatMap((field, index) =>
    cellsOf(field, bitsPerRow).map((cell) => ({ ...cell, index, ...nameIn(label, cell, bitWidth) })),
  );
  let bottom = 0;
  const rows = [...Map.groupBy(cells, ({ row }) => row).values()].map((row) => {
    const top = bottom + (showsBits ? NUMBERS_HEIGHT : 0);
    const height = Math.max(LEAST_ROW_HEIGHT, ...row.map((cell) => cell.height));
    bottom = top + height + ROW_GAP;
    return row.map(({ start, end, name, isUpright, index }) => {
      const box = boxAt((start % bitsPerRow) * bitWidth, top, (end - start + 1) * bitWidth, height);
      const frame = frameOf(box);
      const numberAt = (bit: number, x: number) =>
        writeLabel(label(String(bit), { size: 10 }), { x, y: top - 7 }, { fill: ink.muted });
      return [
        rect(box, { rx: 4, ...tintedSurface(seriesColour(index)) }),
        isUpright ? upright(frame, writeLabel(name, frame)) : writeLabel(name, frame),
        showsBits &&
          (end - start < 2
            ? numberAt(start, frame.x)
            : [numberAt(start, box.left + bitWidth / 2), numberAt(end, box.right - bitWidth / 2)]),
      ];
    });
  });
  const width = Math.max(
    ...cells.map(({ start, end }) => ((start % bitsPerRow) + end - start + 1) * bitWidth),
  );
  return { title, content: rows, bounds: boxAt(0, 0, width, bottom - ROW_GAP) };
};

function cellsOf({ name, start, end }: PacketField, bitsPerRow: number): (PacketField & { row: number })[] {
  const [first, last] = [Math.floor(start / bitsPerRow), Math.floor(end / bitsPerRow)];
  return Array.from({ length: last - first + 1 }, (_, index) => {
    const row = first + index;
    return {
      name,
      row,
      start: Math.max(start, row * bitsPerRow),
      end: Math.min(end, (row + 1) * bitsPerRow - 1),
    };
  });
}

/** Turned where the cell is too narrow for its longest word. */
function nameIn(label: Labeller, { name, start, end }: PacketField, bitWidth: number) {
  const room = (end - start + 1) * bitWidth - 6;
  const isUpright = widestWordIn(label, name, { size: MINOR_SIZE }) > room;
  const text = label(name, { size: MINOR_SIZE, maxWidth: isUpright ? Infinity : room });
  return { name: text, isUpright, height: (isUpright ? text.width : text.height) + 12 };
}

const upright = (centre: Frame, content: Content) =>
  element('g', { transform: coordinates`rotate(-90 ${centre})` }, content);
