import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RosterReader } from '../roster/rosterStore.ts';
import type { SelectionMembers } from '../selection/selectionModule.ts';
import type { DraftsStore } from '../send/drafts/draftsStore.ts';
import { type ComposingPresence, createComposingPresence } from './composing.ts';
import { createViewingPresence } from './viewing.ts';

export function createPresenceModule(
  deps: ModuleDeps & SelectionMembers & { roster: RosterReader; drafts: Pick<DraftsStore, 'snapshotsFor'> },
): ClientModule<{ composingPresence: Pick<ComposingPresence, 'pause' | 'resume'> }> {
  const { desktop, clock, session, selection, roster, drafts } = deps;
  const isDisposed = () => session.isDisposed;
  const viewing = createViewingPresence({
    desktop,
    isDisposed,
    readSurface() {
      const agentId = selection.readCurrentAgentId();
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
        stopViewing ??= viewing.watch(selection.snapshots.subscribe);
      },
      dispose() {
        if (!stopViewing) return;
        stopViewing();
        viewing.clear();
      },
    }),
  };
}
