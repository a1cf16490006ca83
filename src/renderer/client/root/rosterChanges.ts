import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { ClientModule } from '../clientModule.ts';
import type { ServerField } from '../rootPorts.ts';
import { portsNamed, quietly } from './callPorts.ts';

/** What the backend says has changed, here or on another device. */
export type RosterChange =
  | { kind: 'agent'; agentId: string }
  | { kind: 'resync' }
  | { kind: 'fields'; fields: readonly string[]; isExplicit: boolean };

export function parseRosterChange(payload: unknown): RosterChange | null {
  if (!isUnknownRecord(payload)) return null;
  const { kind, fields, explicit } = payload;
  if (kind === 'resync') return { kind };
  if (kind === 'agent') {
    const agentId = parseAgentId(payload.agentId);
    return agentId === null ? null : { kind, agentId };
  }
  return isStringArray(fields) ? { kind: 'fields', fields, isExplicit: explicit === true } : null;
}

export function handleServerRosterChanged(
  modules: readonly ClientModule<object>[],
  change: RosterChange,
): void {
  switch (change.kind) {
    case 'agent':
      for (const note of portsNamed(modules, 'noteAgentChanged')) note(change.agentId);
      return;
    case 'resync':
      for (const note of portsNamed(modules, 'noteServerResync')) note();
      return;
    case 'fields': {
      const { isExplicit } = change;
      const handlers = portsNamed(modules, 'noteServerField');
      for (const field of changedFields(change.fields))
        for (const handler of handlers) void quietly(() => handler[field]?.({ isExplicit }));
    }
  }
}

const fieldsOf: Readonly<Record<string, readonly ServerField[]>> = {
  mainAgent: ['mainAgent'],
  jobRole: ['mainAgentRole'],
  autoReview: ['autoReview', 'toolPermissions'],
  mcpServers: ['toolPermissions'],
  zellToolAccess: ['zellToolAccess'],
  pinnedAgents: ['pinnedAgents'],
  sidebarSections: ['sidebarSections'],
  libraryPins: ['libraryPins'],
  cart: ['cart'],
};

function changedFields(fields: readonly string[]): ReadonlySet<ServerField> {
  const changed = new Set(fields.flatMap((field) => fieldsOf[field] ?? []));
  // A new main Bot is read anew, with its role.
  if (changed.has('mainAgent')) changed.delete('mainAgentRole');
  return changed;
}
