import type { Clock } from '../../../foundation/clock.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import type { AgentRow } from './agentRow.ts';

/**
 * Puts onto a row the changes that its sources don't show yet, and forgets those that they do. It sees every row at
 * every publication, so for a Bot without changes it returns the same object at once.
 */
export type RowLayer = (row: AgentRow) => AgentRow;

/** What the writes of one account's roster work with. */
export interface RosterContext {
  source: CoordinatorSource;
  desktop: DesktopClient;
  clock: Clock;
  /**
   * Aborts with the account. A write of several steps checks it before each call, which would otherwise go to the next
   * account.
   */
  scope: AbortSignal;
  /** The rows that are shown now, for a later comparison. */
  shownRows(): ReadonlyMap<string, AgentRow>;
  /** The row as it is shown, with pending changes. */
  rowOf(id: string): AgentRow | undefined;
  /** The row as its sources have it. */
  listedRow(id: string): AgentRow | undefined;
  /** When the source that has the say in this field last changed the Bot. */
  changedAt(id: string, field: keyof AgentRow): number;
  publish(): void;
  refreshServerRoster(): void;
  refreshTeamAgents(): void;
}
