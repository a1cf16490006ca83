import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ClientModule } from '../clientModule.ts';

export type VoiceUse = 'call' | 'dictation' | 'reading-aloud';

/** One voice at a time: whatever begins to speak or listen stops what did before. */
export interface VoiceFloor {
  /** Who has it now. A call in another window counts as well. */
  snapshots: CellView<VoiceUse | null>;
  /**
   * `stop` is called when something else takes the floor. The result gives it back; null during a call, which only
   * another call ends.
   */
  take(use: VoiceUse, stop: () => void): (() => void) | null;
  /** Who has it in this window. */
  own: CellView<VoiceUse | null>;
  /** Another window speaks or listens now. */
  giveWay(use: VoiceUse): void;
  noteCallElsewhere(isOn: boolean): void;
}

export function createVoiceFloor(): VoiceFloor {
  const snapshots = createCell<VoiceUse | null>(null, { name: 'voice-floor' });
  const own = createCell<VoiceUse | null>(null, { name: 'own-voice' });
  let holder: { use: VoiceUse; stop(): void } | null = null;
  let isCallElsewhere = false;

  const pass = (next: typeof holder) => {
    holder = next;
    own.set(next?.use ?? null);
    snapshots.set(next?.use ?? (isCallElsewhere ? 'call' : null));
  };
  return {
    snapshots,
    own,
    take(use, stop) {
      if (snapshots.get() === 'call' && use !== 'call') return null;
      const [before, taken] = [holder, { use, stop }];
      pass(taken);
      before?.stop();
      return () => {
        if (holder === taken) pass(null);
      };
    },
    giveWay(use) {
      if (!holder || (holder.use === 'call' && use !== 'call')) return;
      const { stop } = holder;
      pass(null);
      stop();
    },
    noteCallElsewhere(isOn) {
      isCallElsewhere = isOn;
      pass(holder);
    },
  };
}

export function createVoiceFloorModule(): ClientModule<{ voiceFloor: VoiceFloor }> {
  return { members: { voiceFloor: createVoiceFloor() }, ports: {}, lifecycle: { reset() {}, dispose() {} } };
}
