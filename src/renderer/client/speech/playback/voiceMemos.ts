import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { deriveCell } from '../../../../foundation/resources/deriveCell.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { WAVEFORM_PEAKS } from '../../../platform/audio/waveformPeaks.ts';
import { createSharedValue } from '../../persistence/sharedValue.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';
import type { VoiceMemoWaveform } from '../recording/dictationTypes.ts';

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

const MOST_KEPT = 100;

type Opened = Pick<VoiceMemosSnapshot, 'strip' | 'transcripts'>;
const NOTHING: Opened = { strip: null, transcripts: new Set() };

export function createVoiceMemos(registry: SliceRegistry): VoiceMemos {
  const opened = createCell(NOTHING, { name: 'voice-memos.opened' });
  const waveforms = createSharedValue<VoiceMemosSnapshot['waveforms']>({
    registry,
    slice: 'voice-memos',
    initial: new Map(),
    parse: parseWaveforms,
    toStored: (kept) => ({ memos: [...kept].map(([nonce, waveform]) => ({ nonce, ...waveform })) }),
  });
  const all = deriveCell([opened, waveforms.snapshots], () => ({
    ...opened.get(),
    waveforms: waveforms.snapshots.get(),
  }));
  const change = (next: Partial<Opened>) => opened.set({ ...opened.get(), ...next });
  return {
    snapshots: all.snapshots,
    showStrip: (strip) => change({ strip }),
    revealTranscript: (memoKey) => change({ transcripts: new Set([...opened.get().transcripts, memoKey]) }),
    closeTranscript(memoKey) {
      const transcripts = new Set(opened.get().transcripts);
      if (transcripts.delete(memoKey)) change({ transcripts });
    },
    forgetTranscripts: () => opened.set(NOTHING),
    noteMemo: (nonce, waveform) =>
      waveforms.change((kept) => new Map([...new Map(kept).set(nonce, waveform)].slice(-MOST_KEPT))),
    restore: waveforms.restore,
    reset() {
      waveforms.reset();
      opened.set(NOTHING);
    },
    dispose() {
      waveforms.dispose();
      all.dispose();
    },
  };
}

interface StoredMemo extends VoiceMemoWaveform {
  nonce: string;
}

function parseWaveforms(value: unknown): VoiceMemosSnapshot['waveforms'] | undefined {
  const { memos } = isUnknownRecord(value) ? value : {};
  if (!Array.isArray(memos) || !memos.every(isStoredMemo)) return undefined;
  return new Map(memos.map(({ nonce, ...waveform }) => [nonce, waveform]));
}

const isStoredMemo = (value: unknown): value is StoredMemo =>
  isUnknownRecord(value) && typeof value.nonce === 'string' && voiceWaveformOf(value) !== null;

/** Null for anything that can't be drawn. */
export function voiceWaveformOf(value: unknown): VoiceMemoWaveform | null {
  const { durationMs, peaks, textDigest } = isUnknownRecord(value) ? value : {};
  const isPeak = (peak: unknown) => typeof peak === 'number' && peak >= 0 && peak <= 1;
  if (typeof durationMs !== 'number' || !Number.isFinite(durationMs) || durationMs < 0) return null;
  if (textDigest !== undefined && typeof textDigest !== 'string') return null;
  return Array.isArray(peaks) && peaks.length === WAVEFORM_PEAKS && peaks.every(isPeak)
    ? { durationMs, peaks, ...withoutAbsent({ textDigest }) }
    : null;
}
