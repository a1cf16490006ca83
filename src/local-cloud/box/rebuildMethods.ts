import { BoxMethods } from '../../proto/duzaziru/v1/box_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { Rebuilds } from './rebuilds.ts';
import { createUpgradeSchedules } from './upgradeSchedules.ts';

const answerOf = (rebuild: { operationId: string } | null) =>
  rebuild ? { started: true, operationId: rebuild.operationId } : { started: false, reason: 'in-progress' };

export function rebuildMethods({ clock }: CloudParts, rebuilds: Rebuilds) {
  const schedules = createUpgradeSchedules({ clock, rebuilds });
  return backendMethods('OrvoBotService', BoxMethods, {
    recreateTambBox({ preserveData, acknowledgeTerminalUpgradeSchedule }, context) {
      const account = callerOf(context);
      if (acknowledgeTerminalUpgradeSchedule) schedules.dismissOutcome(account);
      return answerOf(rebuilds.start(account, preserveData ? 'update' : 'forced'));
    },
    forceRecreateTambBox: (_, context) => answerOf(rebuilds.start(callerOf(context), 'forced')),
    watchTambBoxMigration: (request, context) => rebuilds.watch(callerOf(context), request, context.signal),
    getTambBoxUpgradeSchedule: (_, context) => schedules.read(callerOf(context)),
    scheduleTambBoxUpgrade: (plan, context) => schedules.set(callerOf(context), plan),
    rescheduleTambBoxUpgrade: (plan, context) => schedules.set(callerOf(context), plan),
    cancelTambBoxUpgrade: ({ dismissTerminalOutcome }, context) =>
      (dismissTerminalOutcome ? schedules.dismissOutcome : schedules.cancel)(callerOf(context)),
  });
}
