import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { RichTextNode } from '../../../client/rich-text/richTextDoc.ts';
import { text } from './messages.ts';

interface SeedItem {
  id: string;
  label: string;
}

const reviewItemLabel = ({ say }: Pick<Texts, 'say'>, { id, label }: SeedItem) =>
  say(text.seedItem, { id, label });

const paragraph = (node: RichTextNode): RichTextNode => ({ type: 'paragraph', content: [node] });

/** A prompt that asks the Bot about these proposals, each as a chip. */
export function buildReviewItemSeed(
  texts: Pick<Texts, 'say'>,
  lead: string,
  items: readonly SeedItem[],
  nudge: string,
) {
  const lines = items.map((item) => `- ${reviewItemLabel(texts, item)}`);
  const chips = items.map(({ id, label }) => ({
    type: 'listItem',
    content: [paragraph({ type: 'reviewItemReference', attrs: { id, label } })],
  }));
  const content = [
    paragraph({ type: 'text', text: lead }),
    { type: 'bulletList', content: chips },
    paragraph({ type: 'text', text: nudge }),
  ];
  return {
    prompt: [lead, lines.join('\n'), nudge].join('\n\n'),
    richText: JSON.stringify({ type: 'doc', content }),
  };
}
