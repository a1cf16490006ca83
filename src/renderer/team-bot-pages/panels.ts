import type { ComponentType } from 'react';
import type { TeamBotPanel } from '../client/shellActions.ts';

export interface TeamBotPanelProps {
  agentId: string;
  onClose(): void;
}

/** What opens over the chat from anywhere, each loaded on use. A panel that isn't here opens nothing. */
export const teamBotPanels: Partial<Record<TeamBotPanel, ComponentType<TeamBotPanelProps>>> = {};
