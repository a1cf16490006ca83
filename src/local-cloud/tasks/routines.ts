import { randomUUID } from 'node:crypto';
import type { Routine } from '../../contracts/coordinator/routine.ts';
import type { Clock } from '../../foundation/clock.ts';
import { savedWithOwner, originalOf, tellUsersOf } from '../sharing/botAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { mayCreateRoutines, mayManageBot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { startingItemsOf } from '../world/setup/startingIds.ts';
import { nameOf } from '../world/teams.ts';
import { STARTING_ROUTINES, type StartingRoutine } from './everydayRoutines.ts';
import { triggerDescriptionOf } from './triggerDescription.ts';

export const RUN_MS = 2000;

export type KeptRoutine = Routine & Pick<StartingRoutine, 'runsAs' | 'isTeamRoutine'>;

const personOf = (account: CloudAccount) => ({
  userId: account.identity.userId,
  displayName: nameOf(account),
});

/**
 * A Bot's routines as one of its users sees them, whoever made them: only those of teammates have `runsAs`. They run
 * only when asked to, and a run does nothing but take a moment.
 */
export function routinesOf(account: CloudAccount, agentId: string, clock: Pick<Clock, 'now'>) {
  const bot = account.bots.require(agentId);
  const made = (routine: StartingRoutine): KeptRoutine => ({
    isEnabled: true,
    triggerDescription: triggerDescriptionOf(routine.trigger),
    createdAt: Math.round(clock.now()),
    runs: [],
    ...routine,
  });
  const original = originalOf(account, bot) ?? { owner: account, bot };
  const kept = savedWithOwner(account, agentId, 'routines', (id) =>
    startingItemsOf(original.owner, id, STARTING_ROUTINES).map(made),
  );
  const makerOf = ({ runsAs }: KeptRoutine) => runsAs ?? personOf(original.owner);
  const isOwn = (routine: KeptRoutine) => makerOf(routine).userId === account.identity.userId;
  const mayManage = mayManageBot(bot);
  const visible = () => kept.filter((routine) => mayManage || routine.isTeamRoutine || isOwn(routine));
  const tell = () => tellUsersOf(original, 'automations-changed');
  function asItStands(routine: KeptRoutine): KeptRoutine {
    const { runsAs: _, runs, ...fields } = routine;
    return {
      ...fields,
      ...(!isOwn(routine) && { runsAs: makerOf(routine) }),
      // A run's end is worked out when it is read, so that no run outlasts a restart of the cloud.
      runs: runs.map((run) => (clock.now() - (run.startedAt ?? 0) < RUN_MS ? run : { ...run, status: 'ok' })),
    };
  }
  /** The user's own. */
  const list = () => kept.filter(isOwn).map(asItStands);
  function required(automationId: string): KeptRoutine {
    const routine = visible().find(({ id }) => id === automationId);
    if (!routine) throw new Refused('not-found', 'There is no such routine.');
    return routine;
  }
  function own(automationId: string): KeptRoutine {
    if (!isOwn(required(automationId))) throw new Refused('forbidden', 'That is a teammate’s routine.');
    return required(automationId);
  }
  function change(routine: KeptRoutine, changes: Partial<KeptRoutine>): KeptRoutine {
    Object.assign(routine, changes);
    tell();
    return asItStands(routine);
  }

  return {
    list,
    ofEverybody: () => visible().map(asItStands),
    own,
    mayManage,
    tell,
    add(routine: StartingRoutine): void {
      if (!mayCreateRoutines(bot))
        throw new Refused('forbidden', 'Only people who manage this Bot can set up routines.');
      kept.push(made({ ...routine, ...(bot.owner && { runsAs: personOf(account) }) }));
      tell();
    },
    /** Those who manage the Bot may pause anybody's routines. */
    setEnabled(automationId: string, isEnabled: boolean): KeptRoutine {
      return change(mayManage ? required(automationId) : own(automationId), { isEnabled });
    },
    setForTeam(automationId: string, isTeamRoutine: boolean): KeptRoutine {
      if (!mayManage) throw new Refused('forbidden', 'Only people who manage this Bot can do that.');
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
