/** A carry-over is kept in its event alone, so no turn waits for it and it outlives a restart. */
import { isDeepStrictEqual } from 'node:util';
import {
  answeredSlotOf,
  currentStepOf,
  parseSetupAnswer,
  parseSetupChipId,
  readTeamSharedSetup,
  type SetupChipKind,
  type SetupLineSuffix,
  setupLineId,
  slotOf,
  teamSharedSetupOf,
} from '../../card-formats/teamSharedSetup.ts';
import type { Card, CardOutcome } from '../agent-requests/settleCard.ts';
import { botFilesOf } from '../bot-contents/fileMethods.ts';
import { routinesOf } from '../tasks/routines.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { PROPOSED_FILES, PROPOSED_ROUTINES, proposedSlotsOf } from './proposals.ts';

type Chat = Pick<Card, 'agentId' | 'sessionId'>;

const QUESTIONS: Record<SetupChipKind, string> = {
  memories: 'First, what may everybody know?',
  plugins: 'Next, the plugins that I use most.',
  skills: 'Which of your skills should I bring?',
  files: 'These files come up a lot.',
  secrets: 'Some of my work needs a key. I never get to see it.',
  automations: 'Last, what I do by myself.',
};

const FAREWELL = 'That is all. I am ready for the team.';

function sayLine(
  account: CloudAccount,
  chat: Chat,
  eventId: string,
  suffix: SetupLineSuffix,
  text: string,
): void {
  const { id } = account.transcript(chat.agentId, chat.sessionId).append({
    id: setupLineId(eventId, suffix),
    kind: 'send-message',
    message: { type: 'text', content: text },
  });
  if (chat.sessionId === '') account.bots.noteMessage(chat.agentId, { entryId: id, text });
}

/** Replaces one that is still open. */
export function beginCarryOver(account: CloudAccount, chat: Chat): void {
  const transcript = account.transcript(chat.agentId, chat.sessionId);
  for (const { entry } of transcript.record.rows) {
    const earlier = readTeamSharedSetup(entry.event);
    if (earlier && currentStepOf(earlier))
      transcript.update(entry.id, { event: { ...earlier, superseded: true } });
  }
  const event = teamSharedSetupOf(proposedSlotsOf(account), { sequential: true });
  const { id } = transcript.append({ kind: 'event', event });
  sayLine(account, chat, id, 'opener', `Let’s choose what I take along to the team. ${QUESTIONS.memories}`);
}

/** The other slots are carried over by the app, before it answers. */
function carryOver(
  account: CloudAccount,
  agentId: string,
  kind: SetupChipKind,
  positions: readonly number[],
  nowMs: number,
) {
  const picked = <Item>(items: readonly Item[]) =>
    items.filter((_, position) => positions.includes(position));
  if (kind === 'files') {
    const shared = botFilesOf(account, agentId, nowMs);
    for (const { name, sizeBytes } of picked(PROPOSED_FILES))
      if (!shared.some((file) => file.name === name))
        shared.push({
          name,
          sizeBytes,
          path: `/files/${name}`,
          updatedAtMs: nowMs,
          contentType: '',
          etag: '',
        });
  }
  if (kind === 'automations') {
    const routines = routinesOf(account, agentId, { now: () => nowMs });
    for (const { id, name, prompt, trigger } of picked(PROPOSED_ROUTINES))
      if (!routines.list().some((routine) => routine.id === id))
        routines.add({ id, name, prompt, trigger, isTeamRoutine: true });
  }
}

/** Null for a card that is no step of a carry-over. */
export function answerCarryOver(card: Card, value: string, account: CloudAccount): CardOutcome | null {
  const chip = parseSetupChipId(card.entryId);
  const transcript = account.transcript(card.agentId, card.sessionId);
  const entry = chip && transcript.find(chip.entryId);
  const setup = entry && readTeamSharedSetup(entry.event);
  if (!chip || !setup) return null;
  const [slot, answer] = [slotOf(setup, chip.kind), parseSetupAnswer(value)];
  if (!slot || !answer) return 'closed';
  const answered = answeredSlotOf(slot, answer);
  if (currentStepOf(setup) !== slot) return isDeepStrictEqual(slot, answered) ? 'known' : 'closed';

  carryOver(account, card.agentId, chip.kind, answer.positions, entry.timestampMs);
  const event = teamSharedSetupOf(
    setup.slots.map((one) => (one === slot ? answered : one)),
    setup,
  );
  const next = currentStepOf(event);
  // The line comes first: a chip whose event has moved on would otherwise stand without it for a moment.
  sayLine(account, card, entry.id, chip.kind, next ? QUESTIONS[next.kind] : FAREWELL);
  transcript.update(entry.id, { event });
  return 'settled';
}
