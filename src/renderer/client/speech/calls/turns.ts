import { VoiceCallTranscriptPlacement } from '../../../../foundation/voice-call/transcriptPlacement.ts';
import { type CallEvent, VoiceCallPhases } from './callPhases.ts';
import type { VoiceCall } from './callState.ts';

const turnIdOf = (itemId: string | null): string => `turn-${itemId ?? crypto.randomUUID()}`;

/** What the caller said until then has been handed on as a task. */
const relayedUntil = (call: VoiceCall): number =>
  Math.max(0, ...call.nudges.filter(({ direction }) => direction === 'to-main').map(({ atMs }) => atMs));

function placeCallerSpeech(call: VoiceCall, text: string, itemId: string | null, nowMs: number): void {
  const { placement, items } = VoiceCallTranscriptPlacement.place(call.turns, call.callerItems, {
    itemId,
    text,
    newTurnId: turnIdOf(itemId),
    relayedUntilMs: relayedUntil(call),
  });
  call.callerItems = items;
  if (placement.kind === 'drop') return;
  const { kind, turnId: id } = placement;
  if (kind === 'append') call.turns = [...call.turns, { id, speaker: 'user', text, atMs: nowMs }];
  else
    call.turns = call.turns.map((turn) =>
      turn.id === id ? { ...turn, text, atMs: kind === 'merge' ? nowMs : turn.atMs } : turn,
    );
}

function placeBotSpeech(call: VoiceCall, text: string, itemId: string | null, nowMs: number): void {
  const id = turnIdOf(itemId);
  const isKnown = call.turns.some((turn) => turn.id === id);
  // An answer of which nothing was heard hasn't been given.
  if (text === '') {
    call.turns = call.turns.filter((turn) => turn.id !== id);
    return;
  }
  call.turns = isKnown
    ? call.turns.map((turn) => (turn.id === id ? { ...turn, text } : turn))
    : [...call.turns, { id, speaker: 'assistant', text, atMs: nowMs }];
  call.owesReceipt = false;
  call.spokeThisResponse = true;
  if (id === call.newsIgnoreTurnId) return;
  call.owesNews = false;
  call.newsIgnoreTurnId = null;
}

/** `text` is all of what the speaker has said in this turn so far. */
export function placeTranscriptTurn(
  call: VoiceCall,
  of: { speaker: 'user' | 'assistant'; text: string; itemId: string | null; nowMs: number },
): void {
  const place = of.speaker === 'user' ? placeCallerSpeech : placeBotSpeech;
  place(call, of.text, of.itemId, of.nowMs);
}

export function noteCallEvent(call: VoiceCall, event: CallEvent): void {
  if (event === 'response-create' || event === 'agent-speech-started') call.spokeThisResponse = false;
  if (event === 'caller-speech-started') call.timesCallerSpoke++;
  call.activity = VoiceCallPhases.activityAfter(call.activity, event);
}
