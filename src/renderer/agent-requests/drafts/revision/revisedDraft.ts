import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { type PostedDraft, postedDraftOf } from '../../../client/entries/draftEntry.ts';
import { type Alignment, alignTokens, tokensOf, wordsOf } from './alignWords.ts';
import { type Segment, segmentsOf } from './segments.ts';

const MIN_KEPT_SHARE = 0.5;
const NEAR_BEST = 0.05;
const MAX_TURNS_BACK = 5;
const MAX_CANDIDATES = 12;

interface Candidate {
  posted: PostedDraft;
  /** How many of the user's messages lie between it and the new draft. */
  turn: number;
}

/** A draft against the earlier one that it revises. Null when there is none, or when it isn't clear which. */
export function draftEditAlignmentOf(
  entries: readonly TranscriptEntry[],
  entry: TranscriptEntry,
): Segment[] | null {
  const posted = postedDraftOf(entry);
  const tokens = tokensOf(posted?.draft.body ?? '');
  const words = wordsOf(tokens);
  if (!posted || words.length === 0) return null;
  const isEnough = (keptWords: number) => keptWords / words.length >= MIN_KEPT_SHARE;

  const candidates = candidatesOf(entries, entry, posted);
  let kept: (Candidate & { alignment: Alignment })[] = [];
  for (const candidate of candidates) {
    const baseline = tokensOf(candidate.posted.draft.body);
    const alignment = alignTokens(baseline, tokens);
    if (alignment) {
      if (isEnough(alignment.keptWords)) kept.push({ ...candidate, alignment });
    } else if (candidate.turn === candidates[0]?.turn) {
      // Probably the real baseline: marks against an older one would mislead.
      const known = new Set(wordsOf(baseline));
      if (isEnough(words.filter((word) => known.has(word)).length)) return null;
    }
  }
  const best = Math.max(...kept.map(({ alignment }) => alignment.keptWords));
  kept = kept.filter(({ alignment }) => (best - alignment.keptWords) / words.length < NEAR_BEST);
  kept = kept.filter(({ turn }) => turn === kept[0]?.turn);
  if (kept.length > 1) kept = kept.filter((candidate) => identityOf(candidate.posted) === identityOf(posted));
  const [only, another] = kept;
  const segments = only && !another ? segmentsOf(only.alignment) : [];
  // Nothing shows where words were only taken out.
  return segments.some(({ op }) => op === 'added') ? segments : null;
}

/** Drafts of the same type from earlier turns, the newest first. Those of its own turn are its siblings. */
function candidatesOf(
  entries: readonly TranscriptEntry[],
  { id }: TranscriptEntry,
  { type }: PostedDraft,
): Candidate[] {
  const candidates: Candidate[] = [];
  let turn = 0;
  for (let at = entries.findLastIndex((entry) => entry.id === id) - 1; at >= 0; at--) {
    const earlier = entries[at]!;
    if (earlier.kind === 'message' && earlier.role === 'user' && ++turn > MAX_TURNS_BACK) break;
    const posted = turn > 0 ? postedDraftOf(earlier) : null;
    if (posted?.type === type && candidates.push({ posted, turn }) === MAX_CANDIDATES) break;
  }
  return candidates;
}

/** Key of the people and the place that the draft is for. */
function identityOf(posted: PostedDraft): string {
  switch (posted.type) {
    case 'email-draft':
      return posted.draft.to.toSorted().join().toLowerCase();
    case 'slack-draft':
      return JSON.stringify([posted.draft.workspace, posted.draft.target, posted.draft.thread]);
    case 'meeting-chat-draft':
      return JSON.stringify([posted.draft.meetingId, posted.draft.privateTo]);
    case 'imessage-draft':
      return posted.draft.chatId ?? posted.draft.to ?? '';
  }
}
