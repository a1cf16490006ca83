import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import type { TasksViewStore } from '../activity/tasksView.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import type { ManageStage } from '../directory/manageStage.ts';
import type { LauncherStore } from '../launcher/launcherStore.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RosterReader } from '../roster/rosterStore.ts';
import type { SelectionMembers } from '../selection/selectionModule.ts';
import type { DraftsStore } from '../send/drafts/draftsStore.ts';
import { type ComposingPresence, createComposingPresence } from './composing.ts';
import { createViewingPresence } from './viewing.ts';

export interface PresenceMembers {
  composingPresence: Pick<ComposingPresence, 'pause' | 'resume'>;
  /** Whether something over the chat fills the window, such as the settings. The window sets this. */
  isChatCovered: Cell<boolean>;
  /** Whether the main chat is shown beside its open thread. That chat sets this. */
  isMainChatBeside: Cell<boolean>;
}

export function createPresenceModule(
  deps: ModuleDeps &
    SelectionMembers & {
      launcher: Pick<LauncherStore, 'snapshots'>;
      manageStage: Pick<ManageStage, 'snapshots'>;
    } & {
      tasksView: Pick<TasksViewStore, 'snapshots'>;
      roster: RosterReader;
      drafts: Pick<DraftsStore, 'snapshotsFor'>;
    },
): ClientModule<PresenceMembers> {
  const { desktop, clock, session, selection, launcher, tasksView, manageStage, roster, drafts } = deps;
  const isDisposed = () => session.isDisposed;
  const isChatCovered = createCell(false, { name: 'chat-covered' });
  const isMainChatBeside = createCell(false, { name: 'main-chat-beside' });
  const viewing = createViewingPresence({
    desktop,
    isDisposed,
    readSurface() {
      // A new chat, or the task board, stands in the place of the selected one.
      const isCovered =
        isChatCovered.get() ||
        launcher.snapshots.get().phase !== 'closed' ||
        tasksView.snapshots.get() === 'board' ||
        manageStage.snapshots.get() !== null;
      const agentId = isCovered ? null : selection.readCurrentAgentId();
      const row = agentId === null ? undefined : roster.agentNow(agentId);
      return {
        agentId,
        taskId: taskOfSession(selection.readCurrentSessionId()),
        viewedAtMs: row?.lastViewedAt ?? null,
        isMainChatBeside: isMainChatBeside.get(),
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
    members: { composingPresence: composing, isChatCovered, isMainChatBeside },
    ports: {},
    lifecycle: combineLifecycles(composing.watch(selection.snapshots.subscribe), {
      connect() {
        stopViewing ??= viewing.watch((onChange) => {
          const stops = [
            isChatCovered,
            isMainChatBeside,
            ...[selection, launcher, tasksView, manageStage].map(({ snapshots }) => snapshots),
          ].map((shown) => shown.subscribe(onChange));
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
