import { VoiceCallTranscriptPlacement } from '../../../../foundation/voice-call/transcriptPlacement.ts';
import { type CallEvent, VoiceCallPhases } from './callPhases.ts';
import type { CallTalk } from './callTalk.ts';

const turnIdOf = (itemId: string | null): string => `turn-${itemId ?? crypto.randomUUID()}`;

/** Up to this time, what the caller said has been handed on as a task. */
const relayedUntil = (talk: CallTalk): number =>
  Math.max(0, ...talk.nudges.filter(({ direction }) => direction === 'to-main').map(({ atMs }) => atMs));

function placeCallerSpeech(talk: CallTalk, text: string, itemId: string | null, nowMs: number): void {
  const { placement, items } = VoiceCallTranscriptPlacement.place(talk.turns, talk.callerItems, {
    itemId,
    text,
    newTurnId: turnIdOf(itemId),
    relayedUntilMs: relayedUntil(talk),
  });
  talk.callerItems = items;
  if (placement.kind === 'drop') return;
  const { kind, turnId: id } = placement;
  if (kind === 'append') talk.turns = [...talk.turns, { id, speaker: 'user', text, atMs: nowMs }];
  else
    talk.turns = talk.turns.map((turn) =>
      turn.id === id ? { ...turn, text, atMs: kind === 'merge' ? nowMs : turn.atMs } : turn,
    );
}

function placeBotSpeech(talk: CallTalk, text: string, itemId: string | null, nowMs: number): void {
  const id = turnIdOf(itemId);
  const isKnown = talk.turns.some((turn) => turn.id === id);
  // If nothing was heard of an answer, it leaves no turn.
  if (text === '') {
    talk.turns = talk.turns.filter((turn) => turn.id !== id);
    return;
  }
  talk.turns = isKnown
    ? talk.turns.map((turn) => (turn.id === id ? { ...turn, text } : turn))
    : [...talk.turns, { id, speaker: 'assistant', text, atMs: nowMs }];
  talk.owesReceipt = false;
  talk.spokeThisResponse = true;
  if (id === talk.newsIgnoreTurnId) return;
  talk.owesNews = false;
  talk.newsIgnoreTurnId = null;
}

/** `text` is all of what the speaker has said in this turn so far. */
export function placeTranscriptTurn(
  talk: CallTalk,
  of: { speaker: 'user' | 'assistant'; text: string; itemId: string | null; nowMs: number },
): void {
  const place = of.speaker === 'user' ? placeCallerSpeech : placeBotSpeech;
  place(talk, of.text, of.itemId, of.nowMs);
}

export const timesCallerSpoke = ({ events }: Pick<CallTalk, 'events'>): number =>
  events.filter(({ kind }) => kind === 'caller-speech-started').length;

export function noteCallEvent(talk: CallTalk, event: CallEvent, atMs: number): void {
  if (event === 'response-create' || event === 'agent-speech-started') talk.spokeThisResponse = false;
  talk.events.push({ kind: event, atMs });
  talk.activity = VoiceCallPhases.activityAfter(talk.activity, event);
}
