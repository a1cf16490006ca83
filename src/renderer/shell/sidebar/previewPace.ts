import type { Clock, Handle } from '../../../foundation/clock.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';

export interface SidebarRows {
  /** There are Bots, which show in a moment, together with those that are still to come. */
  isHeld: boolean;
  rows: readonly AgentRow[];
  agentsById: ReadonlyMap<string, AgentRow>;
}

/** What changes with each word of an answer. */
const blanked = {
  lastEntry: null,
  lastMessagePreviewSource: null,
  lastActivityAt: null,
  localActivityAt: null,
  lastViewedAt: null,
  updatedAt: null,
  unreadCount: null,
} satisfies Partial<Record<keyof AgentRow, null>>;

const hasOnlyGoneOn = (before: AgentRow | undefined, row: AgentRow) =>
  before === row || (row.isRunning && structuralEquals({ ...before, ...blanked }, { ...row, ...blanked }));

const HELD: SidebarRows = { isHeld: true, rows: [], agentsById: new Map() };

type Roster = Pick<RosterSnapshot, 'agents' | 'agentsById' | 'hasSettledSources' | 'isShowingRestoredRoster'>;

/**
 * The roster's rows at a pace for reading: a Bot's growing answer shows once a second, everything else at once. The
 * first rows of an account wait a little for all sources, or they would move away under the pointer.
 */
export function createPacedRows(
  roster: CellView<Roster>,
  clock: Clock,
): { snapshots: CellView<SidebarRows>; follow(): Stop } {
  const pace = createDelayPolicy({ name: 'sidebar-previews', delayMs: 1000, clock });
  const patience = createDelayPolicy({ name: 'sidebar-first-rows', delayMs: 800, clock });
  const read = (): SidebarRows => {
    const { agents, agentsById } = roster.get();
    return { isHeld: false, rows: agents.rows, agentsById };
  };
  const isIncomplete = () => {
    const { agents, hasSettledSources, isShowingRestoredRoster } = roster.get();
    return agents.rows.length > 0 && !hasSettledSources && !isShowingRestoredRoster;
  };
  const snapshots = createCell(isIncomplete() ? HELD : read(), { name: 'sidebar-rows' });
  let pending: Handle | null = null;

  const cancel = () => {
    pending?.dispose();
    pending = null;
  };
  const show = () => {
    cancel();
    snapshots.set(read());
  };
  const onChange = () => {
    const [shown, { rows }] = [snapshots.get().rows, read()];
    if (shown.length === 0 && isIncomplete()) {
      snapshots.set(HELD);
      pending ??= patience.arm(show);
      return;
    }
    if (rows === shown) return;
    const isSameList = shown.length > 0 && rows.length === shown.length;
    if (isSameList && rows.every((row, index) => hasOnlyGoneOn(shown[index], row)))
      pending ??= pace.arm(show);
    else show();
  };

  return {
    snapshots,
    follow() {
      onChange();
      const stop = roster.subscribe(onChange);
      return () => {
        stop();
        cancel();
      };
    },
  };
}
