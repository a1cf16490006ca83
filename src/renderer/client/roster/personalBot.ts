import { type AgentRow, isServerHosted } from './agentRow.ts';

export interface PersonalBotChoice {
  agents: readonly AgentRow[];
  mainAgentId?: string | null | undefined;
  selectedAgentId?: string | null | undefined;
  /** Whether any other Bot will do. */
  fallback: 'most-recent-bot' | 'none';
}

/** A teammate's Bot is never meant: what the user tells their own is nobody else's business. */
const isPersonal = (row: AgentRow) =>
  !row.isGroup &&
  row.viewerIsOwner !== false &&
  row.purpose === undefined &&
  !row.isHiddenFromSidebar &&
  isServerHosted(row);

/**
 * Picks the Bot for something that concerns no Bot in particular. A Bot that a team shares is picked only if the user
 * has made it their main Bot.
 */
export function pickPersonalBotTarget({
  agents,
  mainAgentId,
  selectedAgentId,
  fallback,
}: PersonalBotChoice): AgentRow | null {
  const personal = agents.filter(isPersonal);
  const own = personal.filter(({ visibility }) => visibility !== 'team');
  const named = personal.find(({ id }) => id === mainAgentId) ?? own.find(({ id }) => id === selectedAgentId);
  if (named || fallback === 'none') return named ?? null;
  const activeAt = ({ lastActivityAt, updatedAt }: AgentRow) => lastActivityAt ?? updatedAt;
  return own.toSorted((one, other) => activeAt(other) - activeAt(one))[0] ?? null;
}
