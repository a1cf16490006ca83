import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import type { LauncherStore } from '../launcher/launcherStore.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RosterReader } from '../roster/rosterStore.ts';
import type { SelectionMembers } from '../selection/selectionModule.ts';
import type { DraftsStore } from '../send/drafts/draftsStore.ts';
import { type ComposingPresence, createComposingPresence } from './composing.ts';
import { createViewingPresence } from './viewing.ts';

export function createPresenceModule(
  deps: ModuleDeps &
    SelectionMembers & { launcher: Pick<LauncherStore, 'snapshots'> } & {
      roster: RosterReader;
      drafts: Pick<DraftsStore, 'snapshotsFor'>;
    },
): ClientModule<{ composingPresence: Pick<ComposingPresence, 'pause' | 'resume'> }> {
  const { desktop, clock, session, selection, launcher, roster, drafts } = deps;
  const isDisposed = () => session.isDisposed;
  const viewing = createViewingPresence({
    desktop,
    isDisposed,
    readSurface() {
      // A new chat stands in the place of the selected one.
      const agentId = launcher.snapshots.get().phase === 'closed' ? selection.readCurrentAgentId() : null;
      const row = agentId === null ? undefined : roster.agentNow(agentId);
      return {
        agentId,
        taskId: taskOfSession(selection.readCurrentSessionId()),
        viewedAtMs: row?.lastViewedAt ?? null,
      };
    },
  });
  const composing = createComposingPresence({
    desktop,
    clock,
    isDisposed,
    draftTextOf: (agentId) => viewOf(drafts.snapshotsFor(agentId), ({ draft }) => draft?.prompt ?? ''),
    readSelectedAgentId: selection.readCurrentAgentId,
  });

  // The host answers only once an account has connected.
  let stopViewing: (() => void) | undefined;
  return {
    members: { composingPresence: composing },
    ports: {},
    lifecycle: combineLifecycles(composing.watch(selection.snapshots.subscribe), {
      connect() {
        stopViewing ??= viewing.watch((onChange) => {
          const stops = [selection, launcher].map(({ snapshots }) => snapshots.subscribe(onChange));
          return () => {
            for (const stop of stops) stop();
          };
        });
      },
      dispose() {
        if (!stopViewing) return;
        stopViewing();
        viewing.clear();
      },
    }),
  };
}
