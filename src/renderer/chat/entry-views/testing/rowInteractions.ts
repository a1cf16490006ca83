import type { TranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';

/** For a row by itself, in a conversation that has nothing else. */
export const rowInteractions = (known: Partial<TranscriptInteractions> = {}): TranscriptInteractions => ({
  agentId: 'bot',
  isReadOnly: false,
  resolveEntry: () => null,
  isEntryInScope: () => true,
  scrollToEntry() {},
  revealEntry() {},
  ...known,
});
