import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { RosterRow } from '../../../contracts/coordinator/pageEvents.ts';
import type { AgentRow } from './agentRow.ts';

export interface RosterList {
  /** The Bot that was opened last. */
  selectedId: string | null;
  rows: readonly AgentRow[];
}

const text = (value: unknown) => (typeof value === 'string' ? value : '');
const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

/** Screens read these without asking whether they are there. */
export const parseAgentRow = (row: RosterRow): AgentRow => ({
  ...row,
  name: text(row.name),
  description: text(row.description),
  title: text(row.title),
  avatarDataUrl: textOrNull(row.avatarDataUrl),
  createdAt: Number(row.createdAt) || 0,
  updatedAt: Number(row.updatedAt) || 0,
  path: `/agents/${row.id}`,
  isActive: row.isActive === true,
  isRunning: row.isRunning === true,
  isRunningTurn: row.isRunningTurn === true,
  isComposingMessage: row.isComposingMessage === true,
  awaitingUserResponse: row.awaitingUserResponse ?? null,
  lastEntry: isUnknownRecord(row.lastEntry) ? (row.lastEntry as unknown as AgentRow['lastEntry']) : null,
  lastMessageId: textOrNull(row.lastMessageId),
  hasUnread: row.hasUnread === true,
  isGroup: row.isGroup === true,
  memberIds: Array.isArray(row.memberIds) ? (row.memberIds as string[]) : [],
});

/** Whoever said something last stands first. */
const inRosterOrder = (rows: readonly AgentRow[]) =>
  rows.toSorted((a, b) => lastMoveOf(b) - lastMoveOf(a) || b.createdAt - a.createdAt);
const lastMoveOf = ({ lastActivityAt = 0 }: AgentRow) => lastActivityAt;

export function rosterListOf(rows: readonly RosterRow[], activeAgentId?: string): RosterList {
  const parsed = inRosterOrder(rows.map(parseAgentRow));
  return { selectedId: activeAgentId || (parsed.find((row) => row.isActive)?.id ?? null), rows: parsed };
}

export interface RosterUpsert {
  agent: RosterRow;
  activeAgentId?: string;
}

export function upsertAgent(
  { selectedId, rows }: RosterList,
  { agent, activeAgentId }: RosterUpsert,
): RosterList {
  const known = rows.find((row) => row.id === agent.id);
  const next = parseAgentRow({ ...known, ...agent });
  const others = rows.filter((row) => row !== known);
  const marked = [...others, next].map((row) =>
    !activeAgentId || row.isActive === (row.id === activeAgentId)
      ? row
      : { ...row, isActive: row.id === activeAgentId },
  );
  return { selectedId: activeAgentId || selectedId, rows: inRosterOrder(marked) };
}
