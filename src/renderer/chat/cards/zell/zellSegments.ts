import type { SocialPost } from '../../../../card-formats/zell/zell.ts';
import { looksLikeWebAddress, shortWebAddress } from '../../../../foundation/model/links/webAddress.ts';

export type TextSegment =
  | { kind: 'text'; text: string }
  | { kind: 'mention'; username: string }
  | { kind: 'link'; url: string; label: string };

const ADDRESS_OR_MENTION = /(https?:\/\/\S*[^\s.,;:!?)]|(?<![\w@/.])@\w{1,30}(?!\w))/;

/** Only an address that the post lists becomes a link. */
export function textSegmentsOf(text: string, links: SocialPost['links'] = []): TextSegment[] {
  return text.split(ADDRESS_OR_MENTION).flatMap((piece, index): TextSegment[] => {
    if (index % 2 === 0) return piece === '' ? [] : [{ kind: 'text', text: piece }];
    if (piece.startsWith('@')) return [{ kind: 'mention', username: piece.slice(1) }];
    const link = links.find(({ url }) => url === piece);
    if (!link) return [{ kind: 'text', text: piece }];
    // A label that is an address could name another site than the link leads to.
    return [
      {
        kind: 'link',
        url: link.url,
        label: looksLikeWebAddress(link.label) ? shortWebAddress(link.url) : link.label,
      },
    ];
  });
}

/** The words as they are read: a link's label is mostly shorter than its address. */
export const readTextOf = (text: string, links: SocialPost['links']): string =>
  textSegmentsOf(text, links)
    .map((segment) => {
      if (segment.kind === 'text') return segment.text;
      return segment.kind === 'link' ? segment.label : `@${segment.username}`;
    })
    .join('');
