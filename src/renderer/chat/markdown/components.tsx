import type { Components } from 'hast-util-to-jsx-runtime';
import { type ReactNode, useContext } from 'react';
import { MentionedText } from '../chips/MentionedText.tsx';
import { PunctuationChip } from '../chips/PunctuationChip.tsx';
import { MarkdownCode, MarkdownPre } from './elements/code.tsx';
import type { NodeProps } from './elements/nodeProps.ts';
import { MarkdownCheckbox, NestedList } from './elements/lists.tsx';
import { MarkdownImage } from './elements/MarkdownImage.tsx';
import { MarkdownLink } from './elements/MarkdownLink.tsx';
import { ProseLinkCard } from './elements/ProseLinkCard.tsx';
import { MarkdownCell, MarkdownEmphasis, MarkdownTable } from './tables/MarkdownTable.tsx';
import { MentionMatcherContext } from './markdownContext.tsx';
import { Formula } from './math/Formula.tsx';
import { textOf } from './steps/treeWalk.ts';

const Mentions = ({ node }: NodeProps) => (
  <MentionedText text={textOf(node)} matcher={useContext(MentionMatcherContext)} />
);

const BoundChip = ({ punctuation, children }: { punctuation: string; children: ReactNode }) => (
  <PunctuationChip chip={children} punctuation={punctuation} />
);

/** The elements that the parser's own steps create. */
const ownElements = {
  'tamb-formula': Formula,
  'tamb-mentions': Mentions,
  'tamb-bound-chip': BoundChip,
  'tamb-link-card': ProseLinkCard,
};

/** Every other element is drawn as itself, and styled by `prose.css`. */
export const TRANSCRIPT_MARKDOWN_COMPONENTS: Partial<Components> = {
  a: MarkdownLink,
  img: MarkdownImage,
  code: MarkdownCode,
  pre: MarkdownPre,
  ul: NestedList,
  ol: NestedList,
  input: MarkdownCheckbox,
  table: MarkdownTable,
  th: MarkdownCell,
  td: MarkdownCell,
  em: MarkdownEmphasis,
  ...ownElements,
};
