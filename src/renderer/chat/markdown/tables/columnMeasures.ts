import { clamp } from '../../../../foundation/clamp.ts';
import { type FontSpec, pageTextWidth } from '../../../platform/text/textWidth.ts';
import { textFamilyOf, type TypefaceName, currentTypeface } from '../../../platform/theme/typeface.ts';
import { plainLine } from '../lineForms.ts';
import { proseMeasures } from '../proseMeasures.ts';
import type { ColumnMeasure } from './columnSizing.ts';
import type { LayoutCell, TableLayout } from './tableLayout.ts';

/** The faces in which `sizedTable.css` sets cells. */
const facesOf = (typeface: TypefaceName) => {
  const face = (weight: number, sizePx: number): FontSpec => ({
    font: `${weight} ${sizePx}px ${textFamilyOf(typeface)}`,
    letterSpacingPx: 0,
  });
  return { body: face(400, 13), semibold: face(600, 13), subline: face(400, 11) };
};
const tableFaces = { tamb: facesOf('tamb'), xvf: facesOf('xvf') };

/** Beyond these a cell wraps, and a word breaks, rather than widen its column. */
const MOST_NEED_PX = 420;
const MOST_FLOOR_PX = 200;
const MOST_MEASURED_CHARACTERS = 120;
/** Width of a character where the page can't measure. */
const CHARACTER_PX = 7;

type Faces = ReturnType<typeof facesOf>;

function linesOf({ content, weight }: LayoutCell, faces: Faces): { text: string; font: FontSpec }[] {
  const font = weight === 'semibold' ? faces.semibold : faces.body;
  switch (content.kind) {
    case 'header':
      return [
        { text: content.label, font },
        { text: content.subline ?? '', font: faces.subline },
      ];
    case 'summaryLabel':
      return [{ text: content.label, font }];
    case 'value':
      return [{ text: content.markdown + (content.pad?.text ?? ''), font }];
  }
}

export function columnMeasuresOf(layout: TableLayout): ColumnMeasure[] {
  const painted = pageTextWidth();
  const widthOf = painted ?? ((text: string) => text.length * CHARACTER_PX);
  const faces = tableFaces[painted ? currentTypeface() : 'tamb'];
  const padded = (px: number, most: number) =>
    Math.ceil(clamp(px, 0, most)) + proseMeasures.tableCellInlinePaddingPx + 1;

  return (layout[0] ?? []).map((_, column) => {
    let widestWordPx = 0;
    let widestLinePx = 0;
    for (const cell of layout.flatMap((row) => row[column] ?? []))
      for (const { text, font } of linesOf(cell, faces)) {
        const line = plainLine(text).slice(0, MOST_MEASURED_CHARACTERS);
        const longestWord = line.split(' ').reduce((one, other) => (other.length > one.length ? other : one));
        widestLinePx = Math.max(widestLinePx, widthOf(line, font));
        widestWordPx = Math.max(widestWordPx, widthOf(longestWord, font));
      }
    return { floorPx: padded(widestWordPx, MOST_FLOOR_PX), needPx: padded(widestLinePx, MOST_NEED_PX) };
  });
}
