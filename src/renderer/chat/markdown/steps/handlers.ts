import type { Element } from 'hast';
import type { Html } from 'mdast';
import type { Options } from 'remark-rehype';
import { elementOf } from './treeWalk.ts';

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
  // Without the line feed that usually follows, which prose would show.
  break: () => elementOf('br'),
  math: (_, { value }: MathNode) => formula(value, true),
  inlineMath: (_, { value, data }: MathNode) => formula(value, data?.hProperties?.isDisplay === true),
};
