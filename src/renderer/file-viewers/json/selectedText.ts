import type { JsonRow } from './flatten.ts';
import { jsonRowAtPoint } from './rowAtPoint.ts';
import { ROW_ATTRIBUTE } from './rowMeasurer.ts';

/**
 * What is selected over several rows, also those in between that aren't drawn. Null for a selection within one row,
 * which the browser has whole.
 */
export function selectedJsonText(
  tree: Element,
  rows: readonly JsonRow[],
  textOf: (row: JsonRow) => string,
): string | null {
  const selection = getSelection();
  if (!selection || selection.rangeCount === 0 || selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  const indexAt = (node: Node, offset: number) => {
    const place = jsonRowAtPoint(tree, node, offset);
    if (typeof place === 'string') return place === 'before-tree' ? 0 : rows.length - 1;
    return rows.findIndex(({ id }) => id === place.rowId);
  };
  const first = indexAt(range.startContainer, range.startOffset);
  const last = indexAt(range.endContainer, range.endOffset);
  if (first === -1 || last <= first) return null;

  const selectedPartOf = (row: JsonRow) => {
    const element = tree.querySelector(`[${ROW_ATTRIBUTE}="${row.id}"]`);
    if (!element) return textOf(row);
    const part = document.createRange();
    part.selectNodeContents(element);
    if (part.compareBoundaryPoints(Range.START_TO_START, range) < 0)
      part.setStart(range.startContainer, range.startOffset);
    if (part.compareBoundaryPoints(Range.END_TO_END, range) > 0)
      part.setEnd(range.endContainer, range.endOffset);
    return part.toString();
  };
  const between = rows.slice(first + 1, last).map(textOf);
  return [selectedPartOf(rows[first]!), ...between, selectedPartOf(rows[last]!)].join('\n');
}
