import { randomUUID } from 'node:crypto';
import type { Routine } from '../../contracts/coordinator/routine.ts';
import type { Clock } from '../../foundation/clock.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { STARTING_ROUTINES, type StartingRoutine } from './everydayRoutines.ts';
import { triggerDescriptionOf } from './triggerDescription.ts';

export const RUN_MS = 2000;

export type KeptRoutine = Routine & Pick<StartingRoutine, 'runsAs' | 'isTeamRoutine'>;

/** A Bot's routines, whoever made them. They run only when asked to, and a run does nothing but take a moment. */
export function routinesOf(account: CloudAccount, agentId: string, clock: Pick<Clock, 'now'>) {
  const bot = account.bots.require(agentId);
  const made = (routine: StartingRoutine): KeptRoutine => ({
    isEnabled: true,
    triggerDescription: triggerDescriptionOf(routine.trigger),
    createdAt: Math.round(clock.now()),
    runs: [],
    ...routine,
  });
  const kept = account.keep(`routines of ${agentId}`, () => (STARTING_ROUTINES[agentId] ?? []).map(made));
  const tell = () => account.changes.tell({ kind: 'work', agentId, channel: 'automations-changed' });
  // By the time of reading, so that a run doesn't outlast a restart of the cloud.
  const asItStands = (routine: KeptRoutine): KeptRoutine => ({
    ...routine,
    runs: routine.runs.map((run) => (clock.now() - run.startedAt < RUN_MS ? run : { ...run, status: 'ok' })),
  });
  /** The user's own. */
  const list = () => kept.filter(({ runsAs }) => !runsAs).map(asItStands);
  function required(automationId: string): KeptRoutine {
    const routine = kept.find(({ id }) => id === automationId);
    if (!routine) throw new Refused('not-found', 'There is no such routine.');
    return routine;
  }
  function own(automationId: string): KeptRoutine {
    if (required(automationId).runsAs) throw new Refused('forbidden', 'That is a teammate’s routine.');
    return required(automationId);
  }
  const mayManage = !bot.owner || bot.owner.canManage;
  /** Who manages the Bot may pause anybody's. */
  const maySwitch = ({ runsAs }: KeptRoutine) => !runsAs || mayManage;
  function change(routine: KeptRoutine, changes: Partial<KeptRoutine>): KeptRoutine {
    Object.assign(routine, changes);
    tell();
    return asItStands(routine);
  }

  return {
    list,
    ofEverybody: () => kept.map(asItStands),
    own,
    mayManage,
    maySwitch,
    tell,
    add(routine: StartingRoutine): void {
      kept.push(made(routine));
      tell();
    },
    setEnabled(automationId: string, isEnabled: boolean): KeptRoutine {
      const routine = required(automationId);
      if (!maySwitch(routine)) throw new Refused('forbidden', 'That is a teammate’s routine.');
      return change(routine, { isEnabled });
    },
    setForTeam(automationId: string, isTeamRoutine: boolean): KeptRoutine {
      if (!mayManage) throw new Refused('forbidden', 'Only who manages the Bot can do that.');
      return change(own(automationId), { isTeamRoutine });
    },
    remove(automationId: string): void {
      kept.splice(kept.indexOf(own(automationId)), 1);
      tell();
    },
    run(automationId: string, trigger: 'manual' | 'webhook'): void {
      own(automationId).runs.unshift({
        id: randomUUID(),
        trigger,
        status: 'running',
        startedAt: clock.now(),
      });
      tell();
    },
  };
}
