import {
  type AutomationCapabilities,
  automationRecord,
  type TeamBotAutomation,
} from '../../../contracts/host/teamBotAutomations.ts';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import {
  type OrvoBotAgentRoutine,
  OrvoBotAutomationAction as Action,
} from '../../../proto/duzaziru/v1/tasks_and_automations_pb.js';

export function recordIn(json = ''): Record<string, unknown> {
  const parsed = attemptSync((): unknown => JSON.parse(json));
  return parsed.ok && isUnknownRecord(parsed.value) ? parsed.value : {};
}

export function capabilitiesOf(
  permissions: OrvoBotAgentRoutine['viewerPermissions'],
): AutomationCapabilities {
  const may = (action: Action) => permissions?.allowedActions.includes(action) ?? false;
  return {
    canOpen: may(Action.OPEN),
    canToggle: may(Action.TOGGLE),
    canEdit: may(Action.EDIT),
    canDelete: may(Action.DELETE),
  };
}

export function automationOf(wire: OrvoBotAgentRoutine): TeamBotAutomation {
  const { automationId, name, triggerDescription, schedule, isEnabled } = wire;
  const viewerCapabilities = capabilitiesOf(wire.viewerPermissions);
  const { version, trigger } = recordIn(wire.triggerPresentationJson);
  const record = automationRecord.check({ ...recordIn(wire.recordJson), id: automationId }, []);
  return {
    automationId,
    id: wire.routineId,
    name,
    triggerDescription,
    triggerPresentation: version === 1 && isUnknownRecord(trigger) ? { version, trigger } : null,
    schedule,
    isEnabled,
    nextRunAt: wire.nextRunAtMs === undefined ? null : Number(wire.nextRunAtMs),
    createdAt: Number(wire.createdAtMs),
    runAs: {
      userId: wire.runAsUserId > 0 ? wire.runAsUserId : null,
      displayName: wire.runAsDisplayName,
      isViewer: wire.runAsIsViewer,
    },
    isTeamAutomation: wire.isTeamRoutine,
    canSetForTeam: wire.viewerCanSetForTeam,
    viewerCapabilities,
    record: record.ok ? { ...record.value, viewerCapabilities } : null,
  };
}
