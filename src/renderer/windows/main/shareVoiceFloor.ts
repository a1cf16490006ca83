import type { VoiceFloor } from '../../client/speech/voiceFloor.ts';

/** One voice at a time, in all windows together. */
export function shareVoiceFloor(floor: VoiceFloor): void {
  const windows = new BroadcastChannel('voice-floor');
  windows.addEventListener('message', floor.giveWay);
  floor.snapshots.subscribe(() => {
    if (floor.snapshots.get() !== null) windows.postMessage(null);
  });
}
