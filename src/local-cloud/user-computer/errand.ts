import { randomUUID } from 'node:crypto';
import type { LocalToolAction } from '../../foundation/local-tools/actions.ts';
import type { CommandPlace } from '../../foundation/local-tools/approvals.ts';
import { CONSENT_MISSING, PERMISSION_REFUSAL } from '../../foundation/local-tools/decideUse.ts';
import { onAbort } from '../../foundation/timing/abort.ts';
import { pushedSettingsOf } from '../box/hostCommands.ts';
import type { CloudParts } from '../parts.ts';
import type { Turn } from '../scripted-bot/turn.ts';
import type { ComputerLine, RequestFrame } from './computer.ts';
import { createOutcomeReader, type Outcome } from './outcome.ts';

export interface Consent {
  approvalId?: string;
  authorizedByStanding?: boolean;
  authorizedByApproval?: boolean;
}

/** Something that a Bot wants done on the user's computer. */
export interface Errand extends CommandPlace {
  action: LocalToolAction;
  target: string;
  frame(consent: Consent): RequestFrame;
}

/** Sends a request, and cancels it when the turn is interrupted. */
export function request(line: ComputerLine, frame: RequestFrame, signal: AbortSignal): Promise<Outcome> {
  const requestId = randomUUID();
  const { outcome, take } = createOutcomeReader();
  return new Promise((resolve, reject) => {
    signal.throwIfAborted();
    const interruption = onAbort(signal, () => {
      line.waiting.delete(requestId);
      line.send(requestId, { case: 'cancel', value: {} });
      reject(signal.reason);
    });
    line.waiting.set(requestId, (answer) => {
      if (!take(answer)) return;
      line.waiting.delete(requestId);
      interruption.dispose();
      resolve(outcome);
    });
    line.send(requestId, frame);
  });
}

const LOOK_EVERY_MS = 50;

/** Asks the user for consent where it is missing. Undefined when the user says no, or something else. */
export async function runErrand(
  { frame, ...wanted }: Errand,
  {
    turn,
    findLine,
    clock,
    habits,
  }: { turn: Turn; findLine(machineId?: string): Promise<ComputerLine> } & Pick<
    CloudParts,
    'clock' | 'habits'
  >,
): Promise<Outcome | undefined> {
  const first = await findLine();
  const { machineId, hello } = first;
  const serverAuthoritative = hello?.serverAuthoritative;
  // Computers greet only the backend. The box learns from the app what is allowed on them.
  const standing =
    hello?.standing ?? pushedSettingsOf(turn.account).localToolPermissionByMachineId[machineId];
  // A computer set to "never" would still ask; refusing without a card is the cloud's part.
  if (standing === 'never') return { output: '', byteCount: 0, failure: PERMISSION_REFUSAL };
  const authorizedByStanding = serverAuthoritative === true && standing === 'always';
  const unasked = await request(first, frame({ authorizedByStanding }), turn.signal);
  if (unasked.failure !== CONSENT_MISSING) return unasked;

  const approvalId = randomUUID();
  const message = (status: string) => ({
    type: 'local-tool-permission',
    ask: {
      requestId: approvalId,
      status,
      ...wanted,
      machineId,
      machineLabel: hello?.label,
    },
  });
  const answer = await turn.ask({
    message: message('pending'),
    reason: 'Asks to use your computer',
    skipped: { message: message('expired') },
  });
  if (answer === undefined) return undefined;
  if (answer !== 'approved' && answer !== 'always') {
    await turn.say('All right, I left it alone.', { pieces: 1 });
    return undefined;
  }

  const line = await findLine(machineId);
  const retire = () => line.send(randomUUID(), { case: 'retireApproval', value: { approvalId } });
  // Otherwise the Bot's row would go on asking until the turn ends.
  turn.doing({ kind: 'tool', tool: wanted.action === 'run-command' ? 'shell' : wanted.action });
  const answered = request(
    line,
    frame({ approvalId, authorizedByApproval: serverAuthoritative === true }),
    turn.signal,
  );
  const retireWhenTold = () => {
    const { retiresApprovals } = habits.computer ?? {};
    if (retiresApprovals === 'later') clock.schedule(LOOK_EVERY_MS, retireWhenTold);
    if (retiresApprovals === 'now') retire();
  };
  retireWhenTold();
  return answered.finally(retire);
}
