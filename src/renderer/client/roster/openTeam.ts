import type { Clock } from '../../../foundation/clock.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import type { AgentRow } from './agentRow.ts';
import { indexRows } from './rosterRows.ts';
import { createSavedRoster, type SavedRoster } from './savedRoster.ts';

/** The team that the window shows; `teamId` null for none. */
export type OpenTeam = { kind: 'awaiting' } | { kind: 'known'; teamId: number | null };

/** Holds the saved roster of the open team. Until account and team are both known, nothing is restored or saved. */
export interface OpenTeamKeeper {
  savedRows(): ReadonlyMap<string, AgentRow>;
  /** Both resolve when the saved rows are there. */
  restore(accountSlot: string): Promise<void>;
  noteOpenTeam(team: OpenTeam): Promise<void>;
  keep(rows: readonly AgentRow[]): void;
  dispose(): void;
}

export interface OpenTeamDeps {
  registry: SliceRegistry;
  clock: Clock;
  /** `first`: whatever was read so far may be of any team. `switch`: it is of another one. */
  onKeyed(how: 'first' | 'switch'): void;
  onRestored(rows: readonly AgentRow[]): void;
}

interface KeyedTeam {
  teamId: number | null;
  saved: SavedRoster;
  /** Null while they are read. */
  rows: ReadonlyMap<string, AgentRow> | null;
}

const noRows: ReadonlyMap<string, AgentRow> = new Map();

export function createOpenTeamKeeper({ registry, clock, onKeyed, onRestored }: OpenTeamDeps): OpenTeamKeeper {
  let openTeam: OpenTeam = { kind: 'awaiting' };
  let restoredSlot: string | null = null;
  let keyedTeam: KeyedTeam | null = null;

  const follow = async () => {
    if (openTeam.kind === 'awaiting' || restoredSlot === null || keyedTeam?.teamId === openTeam.teamId)
      return;
    const { teamId } = openTeam;
    const before = keyedTeam;
    const saved = createSavedRoster({ registry, clock, accountSlot: restoredSlot, teamId });
    const own: KeyedTeam = { teamId, saved, rows: null };
    before?.saved.dispose();
    keyedTeam = own;
    onKeyed(before ? 'switch' : 'first');
    const rows = await saved.restore();
    if (keyedTeam !== own) return;
    own.rows = indexRows(rows);
    onRestored(rows);
  };

  return {
    savedRows: () => keyedTeam?.rows ?? noRows,
    restore(accountSlot) {
      restoredSlot = accountSlot;
      return follow();
    },
    noteOpenTeam(team) {
      openTeam = team;
      return follow();
    },
    keep(rows) {
      if (keyedTeam?.rows) keyedTeam.saved.keep(rows);
    },
    dispose() {
      keyedTeam?.saved.dispose();
      keyedTeam = null;
      restoredSlot = null;
    },
  };
}
