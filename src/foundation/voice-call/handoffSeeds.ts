import { VOICE_CALL_NUDGE_MAIN_TOOL } from './callTools.ts';
import { VoiceCallItemSeeding } from './itemSeeding.ts';
import { SeededNudgeQueue } from './nudgeQueue.ts';
import type { ItemFrame } from './realtimeWire.ts';

const HANDOFF_NUDGE_ID = 'handoff-brief';
const ASK_ID = 'handoff-ask';

/** Tells the model that a task was handed on. It is to say so once, and to go on with the talk. */
export const UNDER_WAY_RECEIPT =
  'Under way. Nothing has come of it yet; what does will reach you here by itself.';

/** Makes the model take the ask for something that it has already said and handed on. */
function handoffAskFrames(ask: string): ItemFrame[] {
  const callId = VoiceCallItemSeeding.callId(ASK_ID);
  const create = (item: ItemFrame['item']): ItemFrame => ({ type: 'conversation.item.create', item });
  return [
    create({ type: 'message', role: 'assistant', content: [{ type: 'text', text: ask }] }),
    create({
      type: 'function_call',
      name: VOICE_CALL_NUDGE_MAIN_TOOL,
      call_id: callId,
      arguments: JSON.stringify({ request: ask, already_announced: true }),
    }),
    create({
      type: 'function_call_output',
      call_id: callId,
      output: JSON.stringify({ receipt: UNDER_WAY_RECEIPT }),
    }),
  ];
}

/** For a call that was put through from another Bot: what that one knew, and what it was asked last. */
export function handoffSeedFrames(of: { brief: string; openAsk: string; atMs: number }): ItemFrame[] {
  const [brief, ask] = [of.brief.trim(), of.openAsk.trim()];
  if (brief === '') return [];
  const queue = new SeededNudgeQueue();
  queue.push({
    nudgeId: HANDOFF_NUDGE_ID,
    callId: VoiceCallItemSeeding.callId(HANDOFF_NUDGE_ID),
    request: '',
    kind: 'overheard',
    text: brief,
  });
  const seeds = queue.drainBatches(of.atMs).map(({ seed }) => seed);
  return [
    ...(ask === '' ? [] : handoffAskFrames(ask)),
    ...seeds.flatMap((seed) => VoiceCallItemSeeding.frames(seed, 'seeded-tool-pair')),
  ];
}
