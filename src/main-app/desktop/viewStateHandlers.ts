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
      if (composing) await presence.report({ agentId, viewing: true, isTyping: true, intent: 'typing' });
    },
    async signalBoxIntent({ agentId, intent }) {
      await presence.report({ agentId, viewing: viewedAgents.isViewed(agentId), intent });
    },
    setComputerViewOpen: ({ isOpen }, { sender }) => computerViews.note(sender, isOpen),
    // Does nothing, since no menu has this item yet.
    setUnreadFilterMenuChecked: async () => {},
  }) satisfies Partial<MainEdgeHandlers>;
