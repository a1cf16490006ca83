import type { PageEvents } from '../../../../contracts/coordinator/pageEvents.ts';
import { type NudgeKind, VoiceCallItemSeeding } from '../../../../foundation/voice-call/itemSeeding.ts';
import type { CallNudge, VoiceCall } from './callState.ts';

const OVERHEARD_REQUEST = 'surface whatever my work turns up for the caller';
const NEWS_REQUEST = 'tell the caller what has come of your work';

const isOpenTask = ({ direction, answer }: CallNudge): boolean => direction === 'to-main' && answer === null;

/** The last thing that the Bot was asked for and that nothing has come of yet. */
export const openTaskOf = ({ nudges }: VoiceCall): string | null =>
  nudges.findLast(isOpenTask)?.request ?? null;

export function noteTaskAnswered(
  call: VoiceCall,
  taskId: string,
  answer: string,
  answeredAtMs: number,
): void {
  call.nudges = call.nudges.map((nudge) =>
    nudge.id === taskId ? { ...nudge, answer, answeredAtMs } : nudge,
  );
}

/** Lets the model say something, or know it, as soon as there is a line. */
export function queueNudge(
  call: VoiceCall,
  of: { id: string; request: string; kind: NudgeKind; text: string },
): void {
  const { id: nudgeId, ...nudge } = of;
  call.seeds.push({ nudgeId, callId: VoiceCallItemSeeding.callId(nudgeId), ...nudge });
}

export function takeNews(
  call: VoiceCall,
  { kind, update }: Pick<PageEvents['voice-call-nudge'], 'kind' | 'update'>,
  nowMs: number,
): void {
  const id = crypto.randomUUID();
  if (kind === 'overheard') {
    if (!call.plan?.hasOverheard) return;
    const text = update.slice(0, VoiceCallItemSeeding.OVERHEARD_CHAR_LIMIT);
    return queueNudge(call, { id, request: openTaskOf(call) ?? OVERHEARD_REQUEST, kind, text });
  }
  // The Bot tells of its tasks one by one, as it was given them.
  const answered = call.nudges.find(isOpenTask);
  if (answered) noteTaskAnswered(call, answered.id, update, nowMs);
  call.nudges = [
    ...call.nudges,
    { id, request: NEWS_REQUEST, atMs: nowMs, direction: 'to-voice', answer: update, answeredAtMs: nowMs },
  ];
  call.owesNews = true;
  const last = call.turns.at(-1);
  call.newsIgnoreTurnId =
    call.activity === 'agent-speaking' && last?.speaker === 'assistant' ? last.id : null;
  queueNudge(call, { id, request: NEWS_REQUEST, kind: 'outcome', text: update });
}
