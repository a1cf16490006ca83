import { Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey, type Selection } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';

const isFigure = (node: Node) =>
  node.type.name === 'paragraph' && node.childCount === 1 && node.firstChild?.type.name === 'image';
const hasMark = (node: Node | null, name: string) =>
  node?.marks.some(({ type }) => type.name === name) === true;
const isCaption = (node: Node) =>
  node.type.name === 'paragraph' &&
  node.childCount > 0 &&
  node.children.every((child) => child.isText && hasMark(child, 'italic'));
const asksForSpace = (node: Node | undefined) =>
  node !== undefined && node.type.name !== 'heading' && (node.type.name !== 'paragraph' || isFigure(node));

/** Bold words that lead a quotation keep a wider space after them. */
function leadGap(quote: Node, position: number): Decoration[] {
  const lead = quote.firstChild;
  const [bold, rest] = lead?.type.name === 'paragraph' ? lead.children : [];
  if (!bold?.isText || !hasMark(bold, 'bold') || !rest?.text?.startsWith(' ') || rest.marks.length > 0)
    return [];
  const space = position + 2 + bold.nodeSize;
  return [Decoration.inline(space, space + 1, { 'data-rte-lead-gap': '' })];
}

/** Their signs stand on the side where their text begins. */
const HAS_SIDE = new Set(['bulletList', 'orderedList', 'taskList', 'blockquote']);

function rhythmOf({ doc, selection: { $from } }: { doc: Node; selection: Selection }): DecorationSet {
  const found: Decoration[] = [];
  doc.descendants((node, position) => {
    const { start } = node.attrs;
    if (node.type.name === 'orderedList' && typeof start === 'number' && start !== 1)
      found.push(
        Decoration.node(position, position + node.nodeSize, {
          style: `--rte-list-counter-start: ${start - 1}`,
        }),
      );
    return !node.isTextblock;
  });
  const blocks = doc.children;
  let position = 0;
  for (const [index, block] of blocks.entries()) {
    if (HAS_SIDE.has(block.type.name))
      found.push(Decoration.node(position, position + block.nodeSize, { dir: 'auto' }));
    if (block.type.name === 'blockquote') found.push(...leadGap(block, position));
    else if (block.type.name === 'paragraph') {
      const before = blocks[index - 1];
      const isBelowHeading = before?.type.name === 'heading' && Number(before.attrs.level) >= 2;
      const caption = !isFigure(block) && isBelowHeading && isCaption(block);
      const attributes = {
        ...(isFigure(block) && { 'data-rte-figure': '' }),
        ...(caption && { 'data-rte-caption': '' }),
        ...(!caption && asksForSpace(blocks[index + 1]) && { 'data-rte-before-block': '' }),
      };
      if (Object.keys(attributes).length > 0)
        found.push(Decoration.node(position, position + block.nodeSize, attributes));
    }
    position += block.nodeSize;
  }
  // In a new block that it hasn't laid out yet, the browser would put the caret before the first letter.
  if ($from.depth > 0)
    found.push(Decoration.node($from.before(1), $from.after(1), { 'data-rte-written': '' }));
  return DecorationSet.create(doc, found);
}

/** Marks what the style sheet can't see for itself: which block stands before which, and which was written in last. */
export const documentRhythm = Extension.create({
  name: 'documentRhythm',
  addProseMirrorPlugins: () => [
    new Plugin<DecorationSet>({
      key: new PluginKey('documentRhythm'),
      state: {
        init: (_, state) => rhythmOf(state),
        // Moving the caret changes no mark, since that would cost as much as typing.
        apply: (change, known) => (change.docChanged ? rhythmOf(change) : known),
      },
      props: {
        decorations(state) {
          return this.getState(state);
        },
      },
    }),
  ],
});
