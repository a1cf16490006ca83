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
export const viewStateHandlers = ({ presence, viewedAgents, computerViews }: ViewStateHandlerDeps) =>
  ({
    setViewingAgent: (viewed, { sender }) => viewedAgents.view(sender, viewed),
    async setComposingAgent({ agentId, composing }) {
      // The backend lets the user's typing pass by itself.
      if (!composing) return;
      // A busy page tells of the last letter when its window has been left, and what comes after that is unread.
      const viewing = viewedAgents.isViewed(agentId);
      await presence.report({ agentId, viewing, isTyping: true, intent: 'typing' });
    },
    async signalBoxIntent({ agentId, intent }) {
      await presence.report({ agentId, viewing: viewedAgents.isViewed(agentId), intent });
    },
    setComputerViewOpen: ({ isOpen }, { sender }) => computerViews.note(sender, isOpen),
    // Does nothing, since no menu has this item yet.
    setUnreadFilterMenuChecked: async () => {},
  }) satisfies Partial<MainEdgeHandlers>;
