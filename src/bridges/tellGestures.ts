import type { BridgeChannels } from '../desktop-runtime/contract/channels.ts';
import { USER_GESTURE_CHANNEL } from './contract/pageChannels.ts';

/** Scripts can't make such an event, and hear of it only after the host has been told. */
export function tellGestures(bridge: Pick<BridgeChannels, 'note'>): void {
  const tell = (event: Event) => {
    if (event.isTrusted) bridge.note(USER_GESTURE_CHANNEL, null);
  };
  addEventListener('pointerup', tell, true);
  addEventListener(
    'keydown',
    (event) => {
      if (!event.repeat && event.key !== 'Escape') tell(event);
    },
    true,
  );
}
