import { listenToAttention } from '../../../foundation/page/attention.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { PresenceMembers } from './presenceModule.ts';

/**
 * Calls `run` now and at each change, but only while the window has the focus and nothing, such as the settings, covers
 * the chat.
 */
export function whileSeen({ isChatCovered }: Pick<PresenceMembers, 'isChatCovered'>, run: () => void): Stop {
  const look = () => {
    if (document.hasFocus() && !isChatCovered.get()) run();
  };
  look();
  const stops = [listenToAttention(look), isChatCovered.subscribe(look)];
  return () => {
    for (const stop of stops) stop();
  };
}
