import {
  arrowKey,
  MAC_KEYS_ARG,
  VNC_ARROW_KEY_CHANNEL,
  VNC_LEAVE_CHANNEL,
} from '../../contracts/bridges/guestChannels.ts';
import type { Gate } from './gates.ts';
import type { GuestContext } from './guestContext.ts';

function takeKey(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** The keys that the app hears of. The desktop gets the arrows too. */
export function forwardHostKeys({ send }: GuestContext, input: Gate): void {
  const WARNING = 'vnc host key forward failed';
  const forward = (event: KeyboardEvent) => {
    if (arrowKey.check(event.key, []).ok) return send(WARNING, VNC_ARROW_KEY_CHANNEL, event.key);
    if (event.key !== 'Escape' || !event.shiftKey) return;
    takeKey(event);
    send(WARNING, VNC_LEAVE_CHANNEL, null);
  };
  input.whileOn((signal) => addEventListener('keydown', forward, { capture: true, signal }));
}

/** Command stands for the box's Control. macOS tells of no release while it is held, so each chord is sent whole. */
export function mapMacKeys({ channel, inPage }: GuestContext, input: Gate): void {
  if (!channel?.args.includes(MAC_KEYS_ARG)) return;
  const map = (event: KeyboardEvent) => {
    if (event.key === 'Meta') return takeKey(event);
    if (!event.metaKey || event.key.length !== 1) return;
    takeKey(event);
    if (event.type === 'keydown')
      void inPage('vnc mac key mapping failed', 'pressChord', ['Control', event.key]);
  };
  input.whileOn((signal) => {
    for (const kind of ['keydown', 'keyup'] as const) addEventListener(kind, map, { capture: true, signal });
  });
}
