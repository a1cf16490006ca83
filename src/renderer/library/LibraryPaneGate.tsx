import { useExposedGate } from '../client/experiments/featureGates.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import { LibraryPane } from './LibraryPane.tsx';

/** The whole library, or only what the conversation itself has brought. */
export const LibraryPaneGate = ({ agent }: { agent: AgentRow }) => (
  <LibraryPane agent={agent} isWhole={useExposedGate('orvo_bot_library_v2')} />
);
