import type { PageEvents } from '../../../../contracts/coordinator/pageEvents.ts';
import { type NudgeKind, VoiceCallItemSeeding } from '../../../../foundation/voice-call/itemSeeding.ts';
import { courseOf, type VoiceCall } from './callState.ts';
import type { CallNudge, CallTalk } from './callTalk.ts';

const OVERHEARD_REQUEST = 'surface whatever my work turns up for the caller';
const NEWS_REQUEST = 'tell the caller what has come of your work';

const isOpenTask = ({ direction, answer }: CallNudge): boolean => direction === 'to-main' && answer === null;

/** The last task that the Bot was given and hasn't answered yet. */
export const openTaskOf = ({ nudges }: Pick<CallTalk, 'nudges'>): string | null =>
  nudges.findLast(isOpenTask)?.request ?? null;

/** The caller hears that the Bot is on it, unless it has just spoken. */
export function noteTask(talk: CallTalk, task: { id: string; request: string; atMs: number }): void {
  talk.nudges = [...talk.nudges, { ...task, direction: 'to-main', answer: null, answeredAtMs: null }];
  talk.owesReceipt = !talk.spokeThisResponse;
}

export function noteTaskAnswered(talk: CallTalk, taskId: string, answer: string, answeredAtMs: number): void {
  talk.nudges = talk.nudges.map((nudge) =>
    nudge.id === taskId ? { ...nudge, answer, answeredAtMs } : nudge,
  );
}

function noteOutcome(talk: CallTalk, { id, update }: { id: string; update: string }, nowMs: number): void {
  // The Bot reports on its tasks one by one, in the order in which it got them.
  const answered = talk.nudges.find(isOpenTask);
  if (answered) noteTaskAnswered(talk, answered.id, update, nowMs);
  talk.nudges = [
    ...talk.nudges,
    { id, request: NEWS_REQUEST, atMs: nowMs, direction: 'to-voice', answer: update, answeredAtMs: nowMs },
  ];
  talk.owesNews = true;
  const last = talk.turns.at(-1);
  talk.newsIgnoreTurnId =
    talk.activity === 'agent-speaking' && last?.speaker === 'assistant' ? last.id : null;
}

/** Lets the model say something, or know it, as soon as there is a line. */
export function queueNudge(
  { seeds }: Pick<VoiceCall, 'seeds'>,
  of: { id: string; request: string; kind: NudgeKind; text: string },
): void {
  const { id: nudgeId, ...nudge } = of;
  seeds.push({ nudgeId, callId: VoiceCallItemSeeding.callId(nudgeId), ...nudge });
}

export function takeNews(
  call: VoiceCall,
  { kind, update }: Pick<PageEvents['voice-call-nudge'], 'kind' | 'update'>,
  nowMs: number,
): void {
  const id = crypto.randomUUID();
  if (kind === 'overheard') {
    if (!courseOf(call.state)?.plan.hasOverheard) return;
    const text = update.slice(0, VoiceCallItemSeeding.OVERHEARD_CHAR_LIMIT);
    call.overheard.push({ id, text, atMs: nowMs });
    return queueNudge(call, { id, request: openTaskOf(call) ?? OVERHEARD_REQUEST, kind, text });
  }
  noteOutcome(call, { id, update }, nowMs);
  queueNudge(call, { id, request: NEWS_REQUEST, kind: 'outcome', text: update });
}
