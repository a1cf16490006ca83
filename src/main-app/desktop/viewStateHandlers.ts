import type { Page } from '../../desktop-runtime/contract/pages.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { ClientPresence } from './presence/clientPresence.ts';
import type { ComputerViews } from './presence/computerViews.ts';
import type { ViewedAgents } from './presence/viewedAgents.ts';

export interface ViewStateHandlerDeps {
  presence: ClientPresence;
  viewedAgents: ViewedAgents;
  computerViews: ComputerViews;
}

/** What the user looks at and does. */
export function viewStateHandlers({ presence, viewedAgents, computerViews }: ViewStateHandlerDeps) {
  // A busy page may report the last letter only after its window has been left, and what comes in after that is unread.
  const viewOf = (agentId: string, page: Page) => {
    const shown = viewedAgents.shownIn(page);
    // Without its thread, the main chat would count as read.
    const taskId = (shown?.agentId === agentId && shown.taskId) || undefined;
    return { agentId, viewing: viewedAgents.isViewed(agentId), taskId };
  };
  return {
    setViewingAgent: (viewed, { sender }) => viewedAgents.view(sender, viewed),
    async setComposingAgent({ agentId, composing }, { sender }: { sender: Page }) {
      // The backend lets the typing state expire by itself.
      if (composing) await presence.report({ ...viewOf(agentId, sender), isTyping: true, intent: 'typing' });
    },
    async signalBoxIntent({ agentId, intent }, { sender }) {
      await presence.report({ ...viewOf(agentId, sender), intent });
    },
    async setComputerViewOpen({ isOpen }, { sender }) {
      const shown = viewedAgents.shownIn(sender);
      if (isOpen && shown)
        presence
          .report({ ...viewOf(shown.agentId, sender), intent: 'computer_open' })
          .catch((error: unknown) => reportDesktopEdgeFailure('client-presence', 'computer-open', error));
      await computerViews.note(sender, isOpen);
    },
    // Does nothing, since no menu has this item yet.
    setUnreadFilterMenuChecked: async () => {},
  } satisfies Partial<MainEdgeHandlers>;
}
