import type { SocialPost, SocialProfile, ZellCard } from '../../../../../card-formats/zell/zell.ts';
import { unreachable } from '../../../../../foundation/errors/unreachable.ts';
import type { CardLayout } from '../../../cards/cardKind.ts';
import {
  hasAccountFacts,
  hasFollowCounts,
  shownTextOf,
  ZELL_LINES,
  type ZellDraft,
} from '../../../cards/zell/zellFacts.ts';
import { readTextOf } from '../../../cards/zell/zellSegments.ts';
import { countLinesByColumns } from '../../../rows/estimates/columns.ts';
import {
  cardFrameHeight,
  cardMeasures,
  cardRowHeight,
  cardSectionHeight,
  charactersPerLine,
} from './measures.ts';

const { linePx, footerPx, headerWithSubtitlePx } = cardMeasures;
const BANNER_PX = 96;
const IDENTITY_PX = { profile: 48, post: 40 };
const FOLLOWED_BY_PX = 20;
const MEDIA_PX = 200;
const LINK_PREVIEW_PX = 66;
const WHO_TO_FOLLOW_PX = 228;
/** Border, padding and name line of a quoted post; and what its sides take from the text. */
const QUOTE = { aroundPx: 38, insetPx: 26 };

function textHeight(text: string, mostLines: number, widthPx: number): number {
  if (text === '') return 0;
  const perLine = charactersPerLine(widthPx);
  const lines = text
    .split('\n', mostLines)
    .reduce((sum, line) => sum + countLinesByColumns(line.slice(0, perLine * mostLines * 2), perLine), 0);
  return Math.min(mostLines, lines) * linePx;
}

const quoteHeight = (post: SocialPost | undefined, widthPx: number) =>
  post ? QUOTE.aroundPx + textHeight(shownTextOf(post), ZELL_LINES.quoted, widthPx - QUOTE.insetPx) : 0;

const profileHeight = (user: SocialProfile, widthPx: number) =>
  cardFrameHeight(
    user.bannerUrl ? BANNER_PX : 0,
    cardSectionHeight(
      IDENTITY_PX.profile,
      textHeight(user.bio?.trim() ?? '', ZELL_LINES.bio, widthPx),
      hasAccountFacts(user) ? linePx : 0,
      hasFollowCounts(user) ? linePx : 0,
      user.followedBy ? FOLLOWED_BY_PX : 0,
    ),
  );

const postHeight = (post: SocialPost, widthPx: number) =>
  cardFrameHeight(
    cardSectionHeight(
      IDENTITY_PX.post,
      textHeight(readTextOf(shownTextOf(post), post.links), ZELL_LINES.post, widthPx),
      post.media?.length ? MEDIA_PX : 0,
      post.linkPreview ? LINK_PREVIEW_PX : 0,
      quoteHeight(post.quoted, widthPx),
    ),
    footerPx,
  );

const draftHeight = (draft: ZellDraft, { widthPx, isSuperseded }: CardLayout) =>
  cardFrameHeight(
    draft.author ? headerWithSubtitlePx : cardMeasures.headerPx,
    cardSectionHeight(
      quoteHeight(draft.type === 'reply' ? draft.replyTo : undefined, widthPx),
      Math.max(linePx, textHeight(draft.text.trim(), ZELL_LINES.draft, widthPx)),
      draft.media?.length ? MEDIA_PX : 0,
    ),
    isSuperseded ? 0 : footerPx,
  );

export function zellCardHeight({ zell }: ZellCard, layout: CardLayout): number {
  const { widthPx } = layout;
  switch (zell.view) {
    case 'profile':
      return profileHeight(zell.user, widthPx);
    case 'post':
      return postHeight(zell.post, widthPx);
    case 'who_to_follow':
      return WHO_TO_FOLLOW_PX;
    case 'draft':
      return zell.state === 'draft' ? draftHeight(zell.draft, layout) : cardFrameHeight(cardRowHeight(0));
    default:
      return unreachable(zell);
  }
}
