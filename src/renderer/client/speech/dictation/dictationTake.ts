import type { CellView } from '../../../../foundation/resources/cell.ts';

/** One go at the microphone, from its start until its text is in a draft. */
export interface DictationTake {
  takeId: string;
  status: 'recording' | 'settling' | 'delivered' | 'cancelled';
  /** The draft is to be sent once the text is in it. */
  pendingSend: boolean;
  sourceSlotKey: string | null;
  intent: 'dictation' | 'voice-memo';
}

export interface DictationSnapshot {
  phase: 'idle' | 'activating' | 'recording' | 'processing';
  take: DictationTake | null;
  /** Duration as it is shown, such as "0:07". */
  duration: string;
  stream: MediaStream | null;
  error: Error | null;
}

/** What the composer needs of the voice feature, which hands a take's text to `deliverDictatedText`. */
export interface Dictation {
  snapshots: CellView<DictationSnapshot>;
  start(slotKey: string): void;
  stop(): void;
  markDelivered(takeId: string): void;
  clearPendingSend(takeId: string): void;
}
