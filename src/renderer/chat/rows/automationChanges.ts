import type { EntryOfKind } from '../../../card-formats/transcriptEntry.ts';

export interface AutomationOutcome {
  action: string;
  routines: readonly { automationId: string; automationName: string }[];
}

/** What became of each routine over a run of events. One that was made and then edited is simply new. */
export function collectAutomationChanges(entries: readonly EntryOfKind<'event'>[]): AutomationOutcome[] {
  const changes = new Map<string, { automationName: string; action: string; wasCreated: boolean }>();
  for (const { event } of entries) {
    const { type, automationId, automationName, action } = event;
    if (type !== 'automation-changed' || typeof automationId !== 'string') continue;
    changes.set(automationId, {
      automationName: typeof automationName === 'string' ? automationName : '',
      action: typeof action === 'string' ? action : '',
      wasCreated: action === 'created' || changes.get(automationId)?.wasCreated === true,
    });
  }
  const byAction = Map.groupBy(changes, ([, { action, wasCreated }]) =>
    wasCreated && action !== 'deleted' ? 'created' : action,
  );
  return Array.from(byAction, ([action, members]) => ({
    action,
    routines: members.map(([automationId, { automationName }]) => ({ automationId, automationName })),
  }));
}
