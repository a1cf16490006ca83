import type { CellView } from '../../../../foundation/resources/cell.ts';
import type { DeviceProblem } from '../../../platform/audio/deviceProblem.ts';

/** One go at the microphone, from its start until its text is in a draft. */
export interface DictationTake {
  takeId: string;
  status: 'recording' | 'settling' | 'delivered' | 'cancelled';
  /** The draft is to be sent once the text is in it. */
  pendingSend: boolean;
  sourceSlotKey: string | null;
  intent: DictationIntent;
}

/** A voice memo is a message that was spoken, and shows as one. */
export type DictationIntent = 'dictation' | 'voice-memo';

/** What is wrong with the microphone. `failed` stands for the service too. */
export type VoiceInputFault = DeviceProblem;

export interface DictationSnapshot {
  phase: 'idle' | 'activating' | 'recording' | 'processing';
  take: DictationTake | null;
  startedAtMs: number | null;
  stream: MediaStream | null;
  fault: VoiceInputFault | null;
}

/** How a voice memo sounded: its loudness, as a row of peaks from 0 to 1. */
export interface VoiceMemoWaveform {
  durationMs: number;
  peaks: readonly number[];
  /** Of the words that it belongs to, where that is known. */
  textDigest?: string;
}

/** Where a take's words go. All of them come each time, since the service may still change its mind. */
export interface DictationTarget {
  begin(slotKey: string): void;
  show(slotKey: string, text: string): void;
  /** Also for a slot whose composer has left the screen. */
  deliver(slotKey: string, text: string): void;
  /** How often the draft contains the words. */
  countIn(slotKey: string, text: string): number;
  /** Removes words that were only shown. */
  end(slotKey: string): void;
}

export interface Dictation {
  snapshots: CellView<DictationSnapshot>;
  start(slotKey: string, intent?: DictationIntent): void;
  /** `thenSend`: the draft goes out once the text is in it. */
  stop(how?: { thenSend: boolean }): void;
  /** Ends dictation at once, and puts what the service has heard so far into the draft. */
  keepWords(): void;
  /** Stores what has been heard so far, for a page that is about to go. */
  commitAtOnce(): void;
  /** The draft of one slot goes to another, where the user sees it now. What is being said goes there too. */
  moveTake(fromSlotKey: string, toSlotKey: string): void;
  /** Controls that can be seen. Without any, dictation stops: nobody would know that the microphone is open. */
  noteControls(): () => void;
  markDelivered(takeId: string): void;
  clearPendingSend(takeId: string): void;
  /** Makes the window's composers the target. */
  writeTo(target: DictationTarget): () => void;
  /** The waveform of the last memo, if this prompt is its text, word for word. */
  takeMemo(slotKey: string, prompt: string): VoiceMemoWaveform | null;
}
