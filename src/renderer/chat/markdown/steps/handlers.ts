import type { Element } from 'hast';
import type { FootnoteReference, Html } from 'mdast';
import type { Options } from 'remark-rehype';
import { elementOf, textOf } from './treeWalk.ts';

interface MathNode {
  value: string;
  data?: { hProperties?: { isDisplay?: boolean } };
}

const formula = (source: string, isDisplay: boolean): Element =>
  elementOf('tamb-formula', { source, isDisplay });

/** The markdown nodes whose HTML differs from the usual. */
export const treeHandlers: Options['handlers'] = {
  // Written HTML is never markup: it stays text, unless the pairing step knows the tag.
  html: (_, { value }: Html) => ({ type: 'text', value, data: { isHtml: true } }),
  // Leaves out the line feed that usually follows, since prose would show it.
  break: () => elementOf('br'),
  // The note itself stands at the end of the text. Its definition here holds only its number.
  footnoteReference(state, { identifier, position }: FootnoteReference, parent) {
    const definition = state.footnoteById.get(identifier.toUpperCase());
    const number = textOf({ type: 'root', children: definition ? state.all(definition) : [] }).trim();
    const follows = parent?.children.some(
      (node) => node.type === 'footnoteReference' && node.position?.end.offset === position?.start.offset,
    );
    // The plain text that is searched leaves the number out.
    const properties = { dataFindSkip: 'card', ...(follows && { dataFollowsNote: '' }) };
    return elementOf('sup', properties, [{ type: 'text', value: number }]);
  },
  math: (_, { value }: MathNode) => formula(value, true),
  inlineMath: (_, { value, data }: MathNode) => formula(value, data?.hProperties?.isDisplay === true),
};
