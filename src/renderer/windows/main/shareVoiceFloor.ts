import { choice } from '../../../foundation/validate/namedValidators.ts';
import type { VoiceFloor } from '../../client/speech/voiceFloor.ts';
import { openWindowChannel } from '../../client/transport/windowChannel.ts';
import { reportOutcome } from '../../platform/errorReports.ts';

const CALL_LOCK = 'voice-call';

/**
 * One voice at a time, in all windows together. The window that calls holds a lock, which the browser takes from it
 * however the window ends; the others wait for that.
 */
export function shareVoiceFloor(floor: VoiceFloor): void {
  const { locks } = navigator;
  const followCall = async () => {
    const isOver = await locks.request(CALL_LOCK, { mode: 'shared', ifAvailable: true }, Boolean);
    if (isOver) return;
    floor.noteCallElsewhere(true);
    await locks.request(CALL_LOCK, { mode: 'shared' }, () => floor.noteCallElsewhere(false));
  };
  const followSoon = () => reportOutcome('voice-floor', followCall());

  const uses = choice('call', 'dictation', 'reading-aloud', 'lock-taken');
  const windows = openWindowChannel('voice-floor', uses, (use) => {
    if (use === 'lock-taken') followSoon();
    else floor.giveWay(use);
  });
  const holdCall = (isOver: Promise<void>) =>
    locks.request(CALL_LOCK, () => {
      windows.tell('lock-taken');
      return isOver;
    });

  let endCall = () => {};
  floor.own.subscribe(() => {
    endCall();
    const use = floor.own.get();
    if (use !== null) windows.tell(use);
    if (use !== 'call') return;
    const { promise, resolve } = Promise.withResolvers<void>();
    endCall = resolve;
    reportOutcome('voice-floor', holdCall(promise));
  });
  followSoon();
}
