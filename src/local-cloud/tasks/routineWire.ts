import { OrvoBotAutomationAction as Action } from '../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { textOf } from '../serving/loopback.ts';
import type { Person } from '../world/bot.ts';
import { seededId } from '../world/setup/startingIds.ts';
import type { KeptRoutine } from './routines.ts';

const recordJsonOf = (routine: KeptRoutine) =>
  JSON.stringify({ ...routine, schedule: textOf(routine.trigger.schedule), filePath: '' });

export const ownRoutinesOnWire = (routines: KeptRoutine[]) => ({
  automations: routines.map((routine) => ({
    automationId: routine.id,
    recordJson: recordJsonOf(routine),
    viewerPermissions: { allowedActions: [Action.OPEN, Action.TOGGLE, Action.EDIT, Action.DELETE] },
  })),
});

/** A routine as the team's list has it. For a teammate's routine, that leaves out the instructions and runs. */
export function teamRoutineOnWire(routine: KeptRoutine, viewer: Person & { mayManage: boolean }) {
  const { id, name, trigger, triggerDescription, isEnabled, isTeamRoutine, runsAs } = routine;
  const asMaker = runsAs ? [] : [Action.OPEN, Action.EDIT, Action.DELETE];
  return {
    automationId: id,
    routineId: seededId(`routine ${id}`),
    name,
    triggerDescription,
    triggerPresentationJson: JSON.stringify({ version: 1, trigger }),
    // Text for people to read, like the description.
    schedule: triggerDescription,
    isEnabled,
    isTeamRoutine,
    createdAtMs: BigInt(Math.round(routine.createdAt)),
    runAsUserId: (runsAs ?? viewer).userId,
    runAsDisplayName: (runsAs ?? viewer).displayName,
    runAsIsViewer: !runsAs,
    ...(!runsAs && { recordJson: recordJsonOf(routine) }),
    viewerCanSetForTeam: viewer.mayManage && !runsAs,
    viewerPermissions: {
      allowedActions: viewer.mayManage || !runsAs ? [...asMaker, Action.TOGGLE] : asMaker,
    },
  };
}
