import type { Texts } from '../../messages/texts.ts';
import { isOneOf } from '../../validate/records.ts';
import { listStylesOf } from '../bots/listStyles.ts';
import { attachmentPhrases, text } from './messages.ts';

export const ATTACHMENT_KINDS = [
  'image',
  'video',
  'audio',
  'pdf',
  'markdown',
  'table',
  'json',
  'text',
  'document',
  'archive',
  'file',
] as const;
export type AttachmentKind = (typeof ATTACHMENT_KINDS)[number];

const TAMB_FALLBACK_ATTACHMENT_KIND: AttachmentKind = 'file';

export interface KindCount {
  kind: string;
  count: number;
}

const knownKind = (kind: string): AttachmentKind =>
  isOneOf(ATTACHMENT_KINDS, kind) ? kind : TAMB_FALLBACK_ATTACHMENT_KIND;

/** One entry for each kind, in the order in which the kinds first appear. */
function mergeAttachmentKindCounts(counts: readonly KindCount[]): KindCount[] {
  const sums = new Map<AttachmentKind, number>();
  for (const { kind, count } of counts)
    if (count > 0) sums.set(knownKind(kind), (sums.get(knownKind(kind)) ?? 0) + count);
  return [...sums].map(([kind, count]) => ({ kind, count }));
}

const attachmentKindPhrase = (kind: string, count: number, texts: Texts): string =>
  texts.say(attachmentPhrases[knownKind(kind)], { count });

export function attachmentsSummary(total: number, counts: readonly KindCount[], texts: Texts): string {
  const count = Math.max(1, Math.floor(total));
  const kinds = mergeAttachmentKindCounts(counts);
  if (kinds.length <= 1) {
    const kind = kinds[0]?.kind ?? TAMB_FALLBACK_ATTACHMENT_KIND;
    return texts.say(text.sent, { phrase: attachmentKindPhrase(kind, count, texts) });
  }
  const phrases = kinds.map((own) => attachmentKindPhrase(own.kind, own.count, texts));
  return texts.say(text.sentBreakdown, {
    totalPhrase: attachmentKindPhrase(TAMB_FALLBACK_ATTACHMENT_KIND, count, texts),
    breakdown: listStylesOf(texts.locale).primary.join(phrases),
  });
}
