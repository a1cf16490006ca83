import type { Element, Root } from 'hast';
import { markdownUrlTransform } from '../../links/linkTargets.ts';
import { childElements, isBlankText, textOf, type TreeParent } from './treeWalk.ts';

/** What a component needs to know of the surroundings of its element. */
export interface MarkdownNodeContext {
  parentTag: string | null;
  isBlankTableHeaderCell?: boolean;
  isFinalBodyRow?: boolean;
  /** The place of a cell in its table; the header is row 0. */
  cell?: { row: number; column: number };
  /** Code whose closing fence is still to come. */
  isGrowing?: boolean;
}

declare module 'hast' {
  interface ElementData {
    context?: MarkdownNodeContext;
  }
}

/** These take their direction from their own words, and so do the blocks within them. */
const directedTags = /^(?:p|h[1-6]|table|blockquote)$/;
const blockParents = /^(?:ul|ol|li|blockquote|table|thead|tbody|tr)$/;

/** Notes each element's surroundings, and makes its addresses safe. */
export const annotateNodes = (tree: Root): void => annotateChildren(tree, null);

function annotateChildren(parent: TreeParent, parentTag: string | null): void {
  for (const node of childElements(parent)) {
    const { tagName, properties } = node;
    node.data = { ...node.data, context: { parentTag } };
    if (tagName === 'a') properties.href = markdownUrlTransform(String(properties.href ?? ''), 'href');
    if (tagName === 'img') properties.src = markdownUrlTransform(String(properties.src ?? ''), 'src');
    if (parentTag === null && directedTags.test(tagName)) properties.dir = 'auto';
    if (blockParents.test(tagName)) node.children = node.children.filter((child) => !isBlankText(child));
    annotateChildren(node, tagName);
    if (tagName === 'table') annotateCells(node);
  }
}

function annotateCells(table: Element): void {
  const rows = childElements(table).flatMap((section) => childElements(section));
  rows.forEach((cells, row) =>
    childElements(cells).forEach((node, column) => {
      const context: MarkdownNodeContext = {
        parentTag: 'tr',
        cell: { row, column },
        isBlankTableHeaderCell: row === 0 && textOf(node).trim() === '',
        isFinalBodyRow: row > 0 && row === rows.length - 1,
      };
      node.data = { context };
    }),
  );
}
