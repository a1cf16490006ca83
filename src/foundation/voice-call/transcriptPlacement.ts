import { segmentVoiceWords, UNSPACED_VOICE_SCRIPT } from './voiceWords.ts';

export interface CallTurn {
  id: string;
  speaker: 'user' | 'assistant';
  text: string;
  atMs: number;
}

/** The turn to which each of the service's items of the caller's speech belongs. */
export type CallerItems = ReadonlyMap<string, { kind: 'current'; turnId: string } | { kind: 'superseded' }>;

export type Placement =
  | { kind: 'append'; turnId: string; text: string }
  | { kind: 'update'; turnId: string; text: string }
  /** The turn takes the text, and counts as said now. */
  | { kind: 'merge'; turnId: string; text: string }
  | { kind: 'drop' };

interface SpeechUpdate {
  itemId: string | null;
  text: string;
  /** The id for a turn that this text may begin. */
  newTurnId: string;
  /** Up to then, what the caller said has been handed on as a task, and stays as it is. */
  relayedUntilMs: number;
}

const unspacedCharacter = new RegExp(`${UNSPACED_VOICE_SCRIPT.source}\\p{M}*`, 'gu');

/** Without remarks of the service, such as "[laughs]". */
const spokenText = (text: string): string => text.replaceAll(/ *\[[^\]]*\] */g, ' ').trim();

function wordsOf(text: string): string[] {
  const plain = spokenText(text)
    .normalize('NFC')
    .toLowerCase()
    .replaceAll(/['’]/g, '')
    .replaceAll(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .replaceAll(unspacedCharacter, ' $& ');
  return segmentVoiceWords(plain).flatMap((segment) => (segment.text.trim() ? [segment.text] : []));
}

function opensWithWordsOf(earlier: string, later: string): boolean {
  const [first, second] = [wordsOf(earlier), wordsOf(later)];
  return first.length > 0 && first.every((word, at) => word === second[at]);
}

function place(
  turns: readonly CallTurn[],
  items: CallerItems,
  { itemId, text, newTurnId, relayedUntilMs }: SpeechUpdate,
): { placement: Placement; items: CallerItems } {
  const append = { kind: 'append', turnId: newTurnId, text } as const;
  if (itemId === null) return { placement: append, items };
  const known = items.get(itemId);
  if (known?.kind === 'current') return { placement: { kind: 'update', turnId: known.turnId, text }, items };
  if (known) return { placement: { kind: 'drop' }, items };

  const last = turns.at(-1);
  const goesOn = last?.speaker === 'user' && last.atMs > relayedUntilMs && opensWithWordsOf(last.text, text);
  if (!goesOn)
    return { placement: append, items: new Map(items).set(itemId, { kind: 'current', turnId: newTurnId }) };
  const merged = Array.from(items, ([id, held]) => {
    const isInTurn = held.kind === 'current' && held.turnId === last.id;
    return [id, isInTurn ? { kind: 'superseded' as const } : held] as const;
  });
  return {
    placement: { kind: 'merge', turnId: last.id, text },
    items: new Map([...merged, [itemId, { kind: 'current', turnId: last.id }]]),
  };
}

const NO_ITEMS: CallerItems = new Map();

/** The service may begin anew with a sentence that it has already heard in part. */
export const VoiceCallTranscriptPlacement = {
  NO_ITEMS,
  spokenText,
  words: wordsOf,
  opensWithWordsOf,
  place,
};
