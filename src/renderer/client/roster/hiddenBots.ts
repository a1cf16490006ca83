import { type AgentRow, isOwn } from './agentRow.ts';

/** A teammate's Bot that the user never added wasn't hidden by them. */
const wasHidden = (row: AgentRow) =>
  row.isHiddenFromSidebar && !row.isRemovedFromSidebar && (isOwn(row) || row.lastActivityAt !== undefined);

/** The Bots that the user has hidden, in the roster's order. */
export const hiddenBotIdsOf = ({ rows }: { rows: readonly AgentRow[] }): string[] =>
  rows.filter(wasHidden).map(({ id }) => id);
