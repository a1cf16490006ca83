import type { CellView } from '../../../../foundation/resources/cell.ts';
import type { SpokenSegment } from './segments.ts';

export interface ReadAloudRequest {
  agentId: string;
  /** The conversation in which it is heard. */
  sessionId: string;
  entryId: string;
  /** As `readAloudTextOf` gives it. */
  text: string;
  voiceId: string | null;
  /** The Bot's own. The listener's rate comes on top. */
  voiceSpeed: number;
}

/** What is read aloud, as far as it has got. */
export interface Playback {
  memoKey: string;
  status: 'idle' | 'preparing' | 'playing' | 'paused' | 'failed';
  positionMs: number;
  durationMs: number;
  segments: readonly SpokenSegment[];
}

export type StopReason = 'stopped' | 'preempted' | 'navigated' | 'disposed';

export const memoKeyOf = (agentId: string, entryId: string): string => JSON.stringify([agentId, entryId]);

/** The state of the message beginnings that are spoken ahead, by memo key. */
export type WarmupStates = ReadonlyMap<string, 'ready' | 'failed'>;

/** Reads messages aloud, one at a time. */
export interface VoiceMemoPlayer {
  snapshots: CellView<Playback | null>;
  warmup: CellView<WarmupStates>;
  /** Plays, pauses or goes on. */
  toggle(request: ReadAloudRequest): void;
  /** Only what plays or pauses can be moved. */
  seek(positionMs: number): void;
  stop(reason: StopReason): void;
  /** Prepares the sound of the beginning, so that it can be heard at once. */
  warm(request: ReadAloudRequest): void;
  noteTranscript(memoKey: string, action: 'expanded' | 'collapsed'): void;
  /** Called when the page leaves its account. */
  reset(): void;
  dispose(): void;
}
