import { randomBytes, randomUUID } from 'node:crypto';
import type { Routine, WebhookCredential } from '../../contracts/coordinator/routine.ts';
import type { Clock } from '../../foundation/clock.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { STARTING_ROUTINES, type StartingRoutine } from './everydayWork.ts';

const RUN_MS = 2000;

/** A Bot's routines. They run only when asked to, and a run does nothing but take a moment. */
export function routinesOf(account: CloudAccount, agentId: string, clock: Pick<Clock, 'now'>) {
  account.bots.require(agentId);
  const made = (routine: StartingRoutine): Routine => ({
    isEnabled: true,
    triggerDescription: '',
    createdAt: clock.now(),
    runs: [],
    ...routine,
  });
  const routines = account.keep(`routines of ${agentId}`, () => (STARTING_ROUTINES[agentId] ?? []).map(made));
  const tell = () => account.changes.tell({ kind: 'work', agentId, channel: 'automations-changed' });
  const required = (automationId: string) => {
    const routine = routines.find(({ id }) => id === automationId);
    if (!routine) throw new Refused('not-found', 'There is no such routine.');
    return routine;
  };
  // By the time of reading, so that a run doesn't outlast a restart of the cloud.
  const list = (): Routine[] =>
    routines.map((routine) => ({
      ...routine,
      runs: routine.runs.map((run) =>
        clock.now() - run.startedAt < RUN_MS ? run : { ...run, status: 'ok' },
      ),
    }));

  return {
    list,
    add(routine: StartingRoutine): void {
      routines.push(made(routine));
      tell();
    },
    setEnabled(automationId: string, isEnabled: boolean) {
      required(automationId).isEnabled = isEnabled;
      tell();
      return list();
    },
    remove(automationId: string) {
      routines.splice(routines.indexOf(required(automationId)), 1);
      tell();
      return list();
    },
    runNow(automationId: string): void {
      required(automationId).runs.unshift({
        id: randomUUID(),
        trigger: 'manual',
        status: 'running',
        startedAt: clock.now(),
      });
      tell();
    },
    /** The first read has no key yet. */
    credential(automationId: string): WebhookCredential {
      const keys = account.keep<Record<string, string>>(`webhook keys of ${agentId}`, () => ({}));
      const key = keys[required(automationId).id] ?? null;
      keys[automationId] ??= randomBytes(18).toString('base64url');
      return { url: `https://hooks.example/${agentId}/${automationId}`, key };
    },
  };
}
