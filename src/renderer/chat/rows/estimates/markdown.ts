import { closesFence, type Fence, fenceOpenedBy } from '../../../../foundation/plain-text/codeRanges.ts';
import { estimateDiagramHeight, isDiagramFence } from '../../diagrams/diagramFence.ts';
import { proseMeasures } from '../../markdown/proseMeasures.ts';
import { countLinesByColumns, FULL_COLUMNS, type LineCounter } from './columns.ts';
import { createTableAccumulator, measureTableLine, type TableAccumulator, tableHeight } from './tables.ts';

const { linePx, blockGapPx, listItemGapPx, headingLinePx, headingLeadPx, rulePx, codeLinePx, codeFramePx } =
  proseMeasures;

/** How many of a line's columns each level of a list takes. */
export const LIST_INDENT_COLUMNS = 3;
const LEAST_COLUMNS = 20;
/** A formula on a line of its own, with a fraction or the like in it. */
const FORMULA_PX = 44;

const TABLE_LINE = /^[ \t]*\|/;
const TABLE_DELIMITER = /^[\s|:]*-[\s|:-]*$/;
const RULE = /^ {0,3}([-*_])(?:[ \t]*\1){2,}\s*$/;
const UNDERLINE = /^ {0,3}-+\s*$/;
const HEADING = /^ {0,3}(#{1,6})(?:\s+|$)/;
const LIST_ITEM = /^([ \t]*)(?:[-*+]|\d{1,9}[.)])[ \t]+/;

/** Estimated height in px, found in one pass and without layout. */
export function estimateMarkdownHeight(
  markdown: string,
  countLines: LineCounter = countLinesByColumns,
): number {
  let heightPx = 0;
  let blocks = 0;
  let fence: (Fence & { lines: number; heightOf(lines: number): number }) | null = null;
  let table: TableAccumulator | null = null;
  let previous: 'none' | 'text' | 'table' | 'list' = 'none';
  let list = { block: -1, marker: '' };
  const listIndents: number[] = [];

  for (const line of markdown.split('\n')) {
    if (table && !TABLE_LINE.test(line)) {
      heightPx += tableHeight(table);
      table = null;
    }
    if (fence) {
      if (closesFence(line, fence)) {
        heightPx += fence.heightOf(fence.lines);
        fence = null;
      } else fence.lines++;
      continue;
    }

    const opened = fenceOpenedBy(line);
    const item = LIST_ITEM.exec(line);
    const heading = HEADING.exec(line);
    if (opened) {
      blocks++;
      const isDiagram = isDiagramFence(line.slice(opened.indent + opened.run.length));
      fence = { ...opened, lines: 0, heightOf: isDiagram ? estimateDiagramHeight : codeBlockHeight };
      previous = 'none';
    } else if (line.trim() === '$$') {
      blocks++;
      fence = { run: '$$', indent: line.indexOf('$'), lines: 0, heightOf: () => FORMULA_PX };
      previous = 'none';
    } else if (!/\S/.test(line)) previous = 'none';
    else if (RULE.test(line) && !(previous === 'text' && UNDERLINE.test(line))) {
      blocks++;
      heightPx += rulePx;
      previous = 'none';
    } else if (TABLE_LINE.test(line)) {
      if (!table) blocks++;
      table ??= createTableAccumulator();
      if (!TABLE_DELIMITER.test(line)) measureTableLine(table, line);
      previous = 'table';
    } else if (heading) {
      const lines = countLines(line.slice(heading[0].length), FULL_COLUMNS, heading[1]?.length);
      heightPx += headingLinePx * lines + (blocks > 0 ? headingLeadPx : 0);
      blocks++;
      previous = 'none';
    } else if (item) {
      const indent = item[1]?.length ?? 0;
      const marker = item[0].trimEnd().slice(-1);
      // Blank lines between items don't end a list, but another marker does.
      if (list.block === blocks && (indent > 0 || marker === list.marker)) heightPx += listItemGapPx;
      else list = { block: ++blocks, marker };
      while ((listIndents.at(-1) ?? -1) >= indent) listIndents.pop();
      const columns = Math.max(LEAST_COLUMNS, FULL_COLUMNS - LIST_INDENT_COLUMNS * listIndents.push(indent));
      heightPx += linePx * countLines(line.slice(item[0].length), columns);
      previous = 'list';
    } else {
      if (previous === 'none' || previous === 'table') {
        blocks++;
        previous = 'text';
      }
      heightPx += linePx * countLines(line, FULL_COLUMNS);
    }
  }
  if (fence) heightPx += codeBlockHeight(fence.lines);
  if (table) heightPx += tableHeight(table);
  return Math.max(linePx, heightPx + blockGapPx * Math.max(0, blocks - 1));
}

const codeBlockHeight = (lines: number) => codeFramePx + codeLinePx * Math.max(1, lines);
