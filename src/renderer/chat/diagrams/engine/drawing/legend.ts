import { sumOf } from '../../../../../foundation/sumOf.ts';
import type { Drawing } from '../drawing.ts';
import { boxAt } from '../geometry.ts';
import { seriesColour } from '../palette.ts';
import { circle } from '../svgWriter.ts';
import type { TextBlock } from '../text/runs.ts';
import { writeSvgText } from '../text/svgText.ts';

const ROW_GAP = 6;
const TEXT_INDENT = 18;

/** The names of the series, in a column that is centred on the x axis. */
export function drawLegend(names: readonly TextBlock[], left: number, colourOf = seriesColour): Drawing {
  const height = sumOf(names.map((name) => name.height + ROW_GAP)) - ROW_GAP;
  let next = -height / 2;
  return {
    content: names.map((name, index) => {
      const top = next;
      next += name.height + ROW_GAP;
      return [
        circle({ x: left + 5, y: top + name.lineHeight / 2 }, 5, { fill: colourOf(index) }),
        writeSvgText(name, left + TEXT_INDENT, top),
      ];
    }),
    bounds: boxAt(left, -height / 2, TEXT_INDENT + Math.max(0, ...names.map(({ width }) => width)), height),
  };
}
