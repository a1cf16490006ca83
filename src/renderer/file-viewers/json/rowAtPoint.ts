import { ROOT_ID } from './flatten.ts';
import { ROW_ATTRIBUTE } from './rowMeasurer.ts';

export type PointPlace = { rowId: string } | 'before-tree' | 'after-tree';

/** Which row a point of the selection lies in. One between rows belongs to the row before it. */
export function jsonRowAtPoint(tree: Element, node: Node, offset: number): PointPlace {
  const element = node instanceof Element ? node : node.parentElement;
  const own = element?.closest(`[${ROW_ATTRIBUTE}]`);
  if (own && tree.contains(own)) return { rowId: own.getAttribute(ROW_ATTRIBUTE) ?? ROOT_ID };
  const range = tree.ownerDocument.createRange();
  range.selectNodeContents(tree);
  const side = range.comparePoint(node, offset);
  if (side !== 0) return side < 0 ? 'before-tree' : 'after-tree';
  let rowId = ROOT_ID;
  for (const row of tree.querySelectorAll(`[${ROW_ATTRIBUTE}]`)) {
    range.selectNode(row);
    if (range.comparePoint(node, offset) < 0) break;
    rowId = row.getAttribute(ROW_ATTRIBUTE) ?? ROOT_ID;
  }
  return { rowId };
}
