import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { createPersistedSlice } from '../../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';
import type { VoiceMemoWaveform } from '../dictation/dictationTake.ts';

export interface VoiceMemosSnapshot {
  /** The answer that has the strip for reading aloud below it. */
  strip: string | null;
  /** Memos whose text is open. */
  transcripts: ReadonlySet<string>;
  /** How the user's own memos sounded, by the nonce of their message. */
  waveforms: ReadonlyMap<string, VoiceMemoWaveform>;
}

/** Which messages show as voice memos, and what of them is open. */
export interface VoiceMemos {
  snapshots: CellView<VoiceMemosSnapshot>;
  /** Null puts the strip away. */
  showStrip(memoKey: string | null): void;
  revealTranscript(memoKey: string): void;
  closeTranscript(memoKey: string): void;
  /** Another conversation has opened. */
  forgetTranscripts(): void;
  noteMemo(nonce: string, waveform: VoiceMemoWaveform): void;
  restore(slot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

const PEAKS = 44;
const MOST_KEPT = 100;
const NOTHING: VoiceMemosSnapshot = { strip: null, transcripts: new Set(), waveforms: new Map() };

export function createVoiceMemos(registry: SliceRegistry): VoiceMemos {
  const cell = createCell(NOTHING, { name: 'voice-memos' });
  const slice = createPersistedSlice({ registry, slice: 'voice-memos', parse: parseWaveforms });
  const change = (next: Partial<VoiceMemosSnapshot>) => cell.set({ ...cell.get(), ...next });
  return {
    snapshots: cell,
    showStrip: (strip) => change({ strip }),
    revealTranscript: (memoKey) => change({ transcripts: new Set([...cell.get().transcripts, memoKey]) }),
    closeTranscript(memoKey) {
      const transcripts = new Set(cell.get().transcripts);
      if (transcripts.delete(memoKey)) change({ transcripts });
    },
    forgetTranscripts: () => change({ strip: null, transcripts: NOTHING.transcripts }),
    noteMemo(nonce, waveform) {
      const kept = [...cell.get().waveforms, [nonce, waveform] as const].slice(-MOST_KEPT);
      change({ waveforms: new Map(kept) });
      slice.write({ memos: kept.map(([key, { durationMs, peaks }]) => ({ nonce: key, durationMs, peaks })) });
    },
    async restore(slot) {
      const stored = await slice.restore(slot);
      if (!stored) return;
      const known = stored.memos.map(({ nonce, ...waveform }) => [nonce, waveform] as const);
      change({ waveforms: new Map([...known, ...cell.get().waveforms]) });
    },
    reset() {
      slice.reset();
      cell.set(NOTHING);
    },
    dispose: slice.dispose,
  };
}

interface StoredMemo extends VoiceMemoWaveform {
  nonce: string;
}

function parseWaveforms(value: unknown): { memos: readonly StoredMemo[] } | null {
  const { memos } = isUnknownRecord(value) ? value : {};
  return Array.isArray(memos) && memos.every(isStoredMemo) ? { memos } : null;
}

const isStoredMemo = (value: unknown): value is StoredMemo =>
  isUnknownRecord(value) && typeof value.nonce === 'string' && voiceWaveformOf(value) !== null;

/** Null for anything that can't be drawn. */
export function voiceWaveformOf(value: unknown): VoiceMemoWaveform | null {
  const { durationMs, peaks } = isUnknownRecord(value) ? value : {};
  const isPeak = (peak: unknown) => typeof peak === 'number' && peak >= 0 && peak <= 1;
  if (typeof durationMs !== 'number' || !Number.isFinite(durationMs) || durationMs < 0) return null;
  return Array.isArray(peaks) && peaks.length === PEAKS && peaks.every(isPeak) ? { durationMs, peaks } : null;
}
