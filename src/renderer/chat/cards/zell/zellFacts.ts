import type { SocialPost, SocialProfile, SocialView } from '../../../../card-formats/zell/zell.ts';

export type ZellDraftView = Extract<SocialView, { view: 'draft' }>;
export type ZellDraft = ZellDraftView['draft'];

/** Longer texts are cut; `zell/zell.css` repeats these. */
export const ZELL_LINES = { bio: 4, post: 12, quoted: 3, draft: 12 } as const;

export const hasAccountFacts = ({ location, joinedAtMs }: SocialProfile): boolean =>
  Boolean(location) || joinedAtMs !== undefined;

export const hasFollowCounts = ({ followingCount, followersCount }: SocialProfile): boolean =>
  followingCount !== undefined || followersCount !== undefined;

export const shownTextOf = ({ text, textHidden }: Pick<SocialPost, 'text' | 'textHidden'>): string =>
  textHidden ? '' : text.trim();
