import { createContext } from 'react';
import type { MarkCommands } from '../platform/mascot/markStage.ts';

/** Draws the moving marks of a page once, for all places that show them. */
export interface MarkRegistry {
  /** Counts the Bot's mark as shown until the returned function is called. */
  claimMark(agentId: string): () => void;
  commands: Pick<MarkCommands, 'setMarkGaze'>;
}

export const MarkRegistryContext = createContext<MarkRegistry | null>(null);

/** The id of the drawing that all marks of a Bot mirror. */
export const markSourceId = (agentId: string): string => `agent-mark-${encodeURIComponent(agentId)}`;
