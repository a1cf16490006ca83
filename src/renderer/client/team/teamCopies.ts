import type { ServerAgentState } from '../../../contracts/coordinator/pageEvents.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { RosterReader } from '../roster/rosterStore.ts';
import type { SelectionStore } from '../selection/selection.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

export interface TeamCopyWatch {
  fromAgentId: string;
  copyId: string;
}

/** Takes the user to the team's copy of a Bot once the roster lists it, unless they have moved on. */
export interface TeamCopyWatchers {
  open(watch: TeamCopyWatch): void;
  ingestAgentActivity(event: ServerAgentState): void;
  reset(): void;
  dispose(): void;
}

const GIVE_UP_MS = 60_000;
/** An entry that announces a copy has this as its id, followed by the copy's id. */
const ANNOUNCEMENT_PREFIX = 'team-copy:';

export function createTeamCopyWatchers({
  desktop,
  roster,
  selection,
  launcher,
  clock,
}: {
  desktop: Pick<DesktopClient, 'popoutAgentId'>;
  roster: RosterReader;
  selection: Pick<SelectionStore, 'select' | 'readCurrentAgentId'>;
  launcher: { noteTeamBotCreated(agentId: string): void };
  clock: Clock;
}): TeamCopyWatchers {
  const giveUp = createDelayPolicy({ name: 'team-copy-watch', delayMs: GIVE_UP_MS, clock });
  const newestEntryIds = new Map<string, string>();
  const watchers = new Map<string, Stop>();

  const open = ({ fromAgentId, copyId }: TeamCopyWatch) => {
    // A chat's own window never changes to another chat.
    if (watchers.has(copyId) || desktop.popoutAgentId !== null) return;
    const look = () => {
      if (!roster.agentNow(copyId)) return;
      stop();
      if (selection.readCurrentAgentId() !== fromAgentId) return;
      launcher.noteTeamBotCreated(copyId);
      selection.select(copyId);
    };
    const unsubscribe = roster.snapshots.subscribe(look);
    const timer = giveUp.arm(unsubscribe);
    const stop = () => {
      unsubscribe();
      timer.dispose();
    };
    watchers.set(copyId, stop);
    look();
  };
  const reset = () => {
    for (const stop of watchers.values()) stop();
    watchers.clear();
    newestEntryIds.clear();
  };

  return {
    open,
    ingestAgentActivity({ agentId, client }) {
      const entryId = client?.newestEntryId;
      if (!entryId) return;
      const isNews = (newestEntryIds.get(agentId) ?? entryId) !== entryId;
      newestEntryIds.set(agentId, entryId);
      if (isNews && entryId.startsWith(ANNOUNCEMENT_PREFIX))
        open({ fromAgentId: agentId, copyId: entryId.slice(ANNOUNCEMENT_PREFIX.length) });
    },
    reset,
    dispose: reset,
  };
}
