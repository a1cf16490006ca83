import { VNC_VISIBLE_CHANNEL } from '../../contracts/bridges/guestChannels.ts';
import type { Gate } from './gates.ts';
import type { GuestContext } from './guestContext.ts';
import type { FrameMode } from './in-page/framePace.ts';

const WARNING = 'vnc frame hold failed';

/** Frames cost the box and the link, so none come while nobody sees them, and few for a preview. */
export function holdFrames({ inPage, onFlag }: GuestContext, interactivity: Gate): void {
  let isVisible = true;
  const hold = () => void inPage(WARNING, 'holdFrames', document.hidden || !isVisible);
  onFlag(VNC_VISIBLE_CHANNEL, (isNowVisible) => {
    isVisible = isNowVisible;
    hold();
  });
  document.addEventListener('visibilitychange', hold);
  hold();

  const setMode = (mode: FrameMode) => void inPage(WARNING, 'setFrameMode', mode);
  setMode('idle');
  interactivity.whileOn(() => {
    setMode('interactive');
    return () => setMode('idle');
  });
}
