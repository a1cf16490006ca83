import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ClientModule } from '../clientModule.ts';

export type VoiceUse = 'call' | 'dictation' | 'reading-aloud';

/** One voice at a time: whoever begins to speak or to listen stops who did. */
export interface VoiceFloor {
  /** Who has it now. */
  snapshots: CellView<VoiceUse | null>;
  /** `stop` is called when another takes it. Gives it back; or is null while a call goes on, which nothing interrupts. */
  take(use: VoiceUse, stop: () => void): (() => void) | null;
  /** Another window speaks or listens now. A call goes on. */
  giveWay(): void;
}

export function createVoiceFloor(): VoiceFloor {
  const snapshots = createCell<VoiceUse | null>(null, { name: 'voice-floor' });
  let holder: { use: VoiceUse; stop(): void } | null = null;
  return {
    snapshots,
    take(use, stop) {
      if (holder?.use === 'call' && use !== 'call') return null;
      const [before, own] = [holder, { use, stop }];
      holder = own;
      snapshots.set(use);
      before?.stop();
      return () => {
        if (holder !== own) return;
        holder = null;
        snapshots.set(null);
      };
    },
    giveWay() {
      if (!holder || holder.use === 'call') return;
      const { stop } = holder;
      holder = null;
      snapshots.set(null);
      stop();
    },
  };
}

export function createVoiceFloorModule(): ClientModule<{ voiceFloor: VoiceFloor }> {
  return { members: { voiceFloor: createVoiceFloor() }, ports: {}, lifecycle: { reset() {}, dispose() {} } };
}
