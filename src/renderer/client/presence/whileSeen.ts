import { listenToAttention } from '../../../foundation/page/attention.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { PresenceMembers } from './presenceModule.ts';

/** Runs now and at each change, as long as the user has the chat before them: not from another window, nor below the settings. */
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
