import type { Clock, Handle } from '../../../foundation/clock.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';

export interface SidebarRows {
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

/** The roster's rows at a pace for reading: a Bot's growing answer shows once a second, everything else at once. */
export function createCalmRows(
  roster: CellView<Pick<RosterSnapshot, 'agents' | 'agentsById'>>,
  clock: Clock,
): { snapshots: CellView<SidebarRows>; follow(): Stop } {
  const pace = createDelayPolicy({ name: 'sidebar-previews', delayMs: 1000, clock });
  const read = (): SidebarRows => ({ rows: roster.get().agents.rows, agentsById: roster.get().agentsById });
  const snapshots = createCell(read(), { name: 'sidebar-rows' });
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
    if (rows === shown) return;
    if (rows.length === shown.length && rows.every((row, index) => hasOnlyGoneOn(shown[index], row)))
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
