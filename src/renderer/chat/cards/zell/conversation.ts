// What a Zell card learns from the other cards of its conversation.
import { cardListOf } from '../../../../card-formats/entryCards.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { SocialProfile, SocialView } from '../../../../card-formats/zell/zell.ts';
import { DISCARD_PROMPT, zellSendPrompt } from './draftTexts.ts';
import type { ZellDraft } from './zellFacts.ts';

type Entries = readonly TranscriptEntry[];

/** Null while the draft is open. */
export type ZellDraftOutcome = 'sent' | 'discarded' | 'superseded' | null;

const viewsOf = (entry: TranscriptEntry): (SocialView | undefined)[] =>
  cardListOf(entry)?.items.map(({ card }) => (card.kind === 'zell' ? card.zell : undefined)) ?? [];

function addresseeOf(draft: ZellDraft): string {
  if (draft.type === 'reply') return draft.replyTo.id;
  return draft.type === 'chat' ? (draft.to.username ?? draft.to.name) : '';
}

/** Photos don't count: the user may have taken some out. */
const isSameDraft = (a: ZellDraft, b: ZellDraft) =>
  a.type === b.type && a.text.trim() === b.text.trim() && addresseeOf(a) === addresseeOf(b);

const resolvesDraft = (own: SocialView, next: SocialView): boolean =>
  own.view === 'draft' &&
  next.view === 'draft' &&
  next.state !== 'draft' &&
  isSameDraft(own.draft, next.draft);

/** `next` is the first view of this network that the Bot has shown after the draft. */
export const isDraftReplaced = (own: SocialView, next: SocialView): boolean =>
  own.view === 'draft' && own.state === 'draft' && !resolvesDraft(own, next);

export function zellDraftOutcome(
  entries: Entries,
  { entryId, cardIndex }: { entryId: string; cardIndex: number },
): ZellDraftOutcome {
  const at = entries.findLastIndex(({ id }) => id === entryId);
  const views = entries[at] ? viewsOf(entries[at]) : [];
  const own = views[cardIndex];
  if (!own) return null;
  const next =
    views.slice(cardIndex + 1).find(Boolean) ??
    entries
      .values()
      .drop(at + 1)
      .flatMap(viewsOf)
      .find(Boolean);
  if (!next) return null;
  return next.view === 'draft' && next.state !== 'draft' && resolvesDraft(own, next)
    ? next.state
    : 'superseded';
}

/** Whether the Bot was already told what to do with the draft, perhaps by another window or before a restart. */
export function isZellDraftAnswered(
  entries: Entries,
  { entryId, cardIndex }: { entryId: string; cardIndex: number },
): boolean {
  const at = entries.findLastIndex(({ id }) => id === entryId);
  const own = entries[at] && viewsOf(entries[at])[cardIndex];
  if (own?.view !== 'draft') return false;
  // Photos that were taken out are named at the end.
  const answers = [DISCARD_PROMPT, zellSendPrompt(own.draft, [])];
  return entries
    .slice(at + 1)
    .some(
      (entry) =>
        entry.kind === 'message' &&
        entry.role === 'user' &&
        answers.some((answer) => entry.content.startsWith(answer)),
    );
}

function profilesOf(view: SocialView | undefined): (SocialProfile | undefined)[] {
  switch (view?.view) {
    case 'profile':
      return [view.user];
    case 'who_to_follow':
      return view.users;
    case 'post':
      return [view.post.author, view.post.quoted?.author];
    case 'draft':
      return [view.draft.author, view.draft.type === 'reply' ? view.draft.replyTo.author : undefined];
    default:
      return [];
  }
}

/** The newest profile of this user that any card holds. */
export function knownProfileOf(entries: Entries, username: string): SocialProfile | undefined {
  const wanted = username.toLowerCase();
  return entries
    .flatMap(viewsOf)
    .flatMap(profilesOf)
    .findLast((user) => user?.username.toLowerCase() === wanted);
}
