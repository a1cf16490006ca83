import { CHART_WIDTH, type DrawDiagram } from '../../drawing.ts';
import { boxAt } from '../../geometry.ts';
import { ink, seriesColour, tint } from '../../palette.ts';
import { type OutlineItem, outlineOf } from '../../source/outline.ts';
import { settingsOf } from '../../source/settings.ts';
import { readStatements } from '../../source/statements.ts';
import {
  type AuthorStyle,
  createStyleSheet,
  shapeAttributes,
  textColourOf,
} from '../../styles/authorStyles.ts';
import { rect } from '../../svgWriter.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { STRONG, type TextBlock } from '../../text/runs.ts';
import { writeSvgText } from '../../text/svgText.ts';
import { layoutTreemap } from './layout.ts';
import { formatValue } from './valueFormat.ts';

interface Entry {
  name: string;
  value: number;
  style: AuthorStyle;
  children: Entry[];
}

const HEIGHT = 340;
const OPTIONS = { gap: 4, header: 26, short: 4, side: 4 };
const INSET = 8;
const ENTRY =
  /^(?:"([^"]*)"|'([^']*)')\s*(?::::([\w-]+))?\s*(?:[:,]\s*(-?\d[\d,_]*(?:\.\d+)?))?\s*(?::::([\w-]+))?$/;

export const drawTreemap: DrawDiagram = (source, label) => {
  const { body, title } = readStatements(source, { hasTitle: true });
  const { showValues, valueFormat } = settingsOf(source, 'treemap');
  const styles = createStyleSheet();

  function entryOf({ statement, children }: OutlineItem): Entry {
    const match = ENTRY.exec(statement.text);
    if (!match) throw statement.error('Expecting a name in quotes');
    const [, quoted, name = quoted ?? '', classBefore, value = '0', className = classBefore] = match;
    if (className) styles.assign(name, className);
    return {
      name,
      value: Number(value.replace(/[,_]/g, '')),
      style: styles.styleOf(name),
      children: children.map(entryOf),
    };
  }
  const entries = outlineOf(body.filter(({ text }) => !styles.read(text))).map(entryOf);

  const content = layoutTreemap(entries, CHART_WIDTH, HEIGHT, OPTIONS).map(
    ({ node, series, value, children, x, y, w, h, header }) => {
      const isGroup = children.length > 0;
      const room = { w: w - 2 * INSET, h: (isGroup ? header : h) - INSET };
      const fits = (text: TextBlock) => text.width <= room.w && text.height <= room.h;
      // A name is left out rather than broken within a word.
      const name = label(node.name, {
        size: MINOR_SIZE,
        style: isGroup ? STRONG : 0,
        maxWidth: isGroup ? Infinity : Math.max(room.w, 80),
      });
      const amount = label(showValues === false ? '' : formatValue(value, valueFormat), { size: MINOR_SIZE });
      const fill = textColourOf(node.style);
      const hasRoomForAmount = isGroup
        ? name.width + amount.width + INSET <= room.w
        : amount.width <= room.w && name.height + amount.height <= room.h;
      return [
        rect(boxAt(x, y, w, h), {
          rx: isGroup ? 8 : 5,
          fill: tint(seriesColour(series), isGroup ? 12 : 32),
          ...shapeAttributes(node.style),
        }),
        fits(name) && [
          writeSvgText(name, x + INSET, y + 5, { fill }),
          hasRoomForAmount &&
            writeSvgText(
              amount,
              isGroup ? x + w - INSET - amount.width : x + INSET,
              y + 5 + (isGroup ? 0 : name.height),
              { fill: fill ?? ink.muted },
            ),
        ],
      ];
    },
  );
  return { title, content, bounds: boxAt(0, 0, CHART_WIDTH, HEIGHT) };
};
