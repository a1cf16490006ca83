import type { Root } from 'hast';
import type { Root as SyntaxRoot } from 'mdast';
import { cjkFriendlyExtension } from 'micromark-extension-cjk-friendly';
import remarkGfm from 'remark-gfm';
import remarkMath from 'remark-math';
import remarkParse from 'remark-parse';
import remarkRehype from 'remark-rehype';
import { type PluggableList, type Processor, unified } from 'unified';
import { bindChipPunctuation } from './steps/chipPunctuation.ts';
import { treeHandlers } from './steps/handlers.ts';
import { pairInlineHtmlTags } from './steps/inlineHtmlTags.ts';
import { keepInlineElements } from './steps/inlineOnly.ts';
import { promoteLinkCards } from './steps/linkCards.ts';
import { markMentionTexts } from './steps/mentionTexts.ts';
import { annotateNodes } from './steps/nodeContext.ts';
import { refineSyntax } from './steps/refineSyntax.ts';
import { addressEnds } from './syntax/addressEnds.ts';
import { backslashMath } from './syntax/backslashMath.ts';

/** Prose; prose in which a lone link is a card; a line with a few inline elements. */
export type ParseMode = 'prose' | 'cards' | 'inline';

function ownSyntax(this: Processor) {
  // A block of HTML is text like any other, so the markdown in it is read.
  const extensions = (this.data().micromarkExtensions ??= []);
  extensions.push(addressEnds, backslashMath, cjkFriendlyExtension(), { disable: { null: ['htmlFlow'] } });
}

const steps = (...changes: ((tree: Root) => void)[]): PluggableList => changes.map((change) => () => change);

const TRANSCRIPT_MARKDOWN_REMARK_PLUGINS: PluggableList = [
  // Single dollars and tildes are prices and estimates far more often than syntax.
  [remarkGfm, { singleTilde: false }],
  [remarkMath, { singleDollarTextMath: false }],
  ownSyntax,
  () => refineSyntax,
];

const proseSteps = steps(pairInlineHtmlTags, annotateNodes, markMentionTexts, bindChipPunctuation);

const TRANSCRIPT_MARKDOWN_REHYPE_PLUGINS: PluggableList = [...proseSteps, ...steps(promoteLinkCards)];

const processorWith = (rehypePlugins: PluggableList) =>
  unified()
    .use(remarkParse)
    .use(TRANSCRIPT_MARKDOWN_REMARK_PLUGINS)
    .use(remarkRehype, { handlers: treeHandlers })
    .use(rehypePlugins);

const processors = {
  prose: processorWith(proseSteps),
  cards: processorWith(TRANSCRIPT_MARKDOWN_REHYPE_PLUGINS),
  inline: processorWith(steps(pairInlineHtmlTags, keepInlineElements, annotateNodes)),
};

export const parseSyntax = (source: string): SyntaxRoot => processors.prose.parse(source);

/** Throws for a text that is nested too deeply to be drawn. */
export const parseMarkdown = (source: string, mode: ParseMode): Root =>
  processors[mode].runSync(processors[mode].parse(source), source);
