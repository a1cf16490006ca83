import type { BoxPresence } from '../box/presence/boxPresence.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { ClientPresence } from './presence/clientPresence.ts';
import type { ViewedAgents } from './presence/viewedAgents.ts';

export interface ViewStateHandlerDeps {
  presence: ClientPresence;
  viewedAgents: ViewedAgents;
  boxPresence: Pick<BoxPresence, 'noteComputerOpen'>;
}

/** What the user looks at and does. */
export const viewStateHandlers = ({ presence, viewedAgents, boxPresence }: ViewStateHandlerDeps) =>
  ({
    setViewingAgent: (viewed, { sender }) => viewedAgents.view(sender, viewed),
    async setComposingAgent({ agentId, composing }) {
      // The backend lets the user's typing pass by itself.
      if (composing) await presence.report({ agentId, viewing: true, isTyping: true, intent: 'typing' });
    },
    async signalBoxIntent({ agentId, intent }) {
      await presence.report({ agentId, viewing: viewedAgents.isViewed(agentId), intent });
    },
    setComputerViewOpen: ({ isOpen }) => boxPresence.noteComputerOpen(isOpen),
    // Does nothing, since no menu has this item yet.
    setUnreadFilterMenuChecked: async () => {},
  }) satisfies Partial<MainEdgeHandlers>;
