import { useMemo, useState } from 'react';
import { reportOutcome } from '../../platform/errorReports.ts';

export interface SidePanelState {
  outlineAgentId: string | null;
  asyncTasksAgentId: string | null;
  /** The one in front. */
  raisedSidePanel: 'outline' | 'asyncTasks';
  /** Each rise brings the panel above the other overlays. */
  outlineStackGeneration: number;
  asyncTasksStackGeneration: number;
}

export interface ShellPanels extends SidePanelState {
  showFullConversation(agentId: string): void;
  closeFullConversation(): void;
  showAsyncTasks(agentId: string): void;
  closeAsyncTasks(): void;
  copyConversationId(agentId: string): void;
}

const closed: SidePanelState = {
  outlineAgentId: null,
  asyncTasksAgentId: null,
  raisedSidePanel: 'asyncTasks',
  outlineStackGeneration: 0,
  asyncTasksStackGeneration: 0,
};

export function useShellPanels(): ShellPanels {
  const [state, change] = useState(closed);
  const [commands] = useState<Omit<ShellPanels, keyof SidePanelState>>(() => ({
    showFullConversation: (outlineAgentId) =>
      change((before) => ({
        ...before,
        outlineAgentId,
        raisedSidePanel: 'outline',
        outlineStackGeneration: before.outlineStackGeneration + 1,
      })),
    closeFullConversation: () => change((before) => ({ ...before, outlineAgentId: null })),
    showAsyncTasks: (asyncTasksAgentId) =>
      change((before) => ({
        ...before,
        asyncTasksAgentId,
        raisedSidePanel: 'asyncTasks',
        asyncTasksStackGeneration: before.asyncTasksStackGeneration + 1,
      })),
    closeAsyncTasks: () => change((before) => ({ ...before, asyncTasksAgentId: null })),
    copyConversationId: (agentId) => reportOutcome('clipboard', navigator.clipboard.writeText(agentId)),
  }));
  return useMemo(() => ({ ...state, ...commands }), [state, commands]);
}
