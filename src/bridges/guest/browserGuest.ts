import {
  ORIGIN_RETURN_CHANNEL,
  PASSKEY_STALLED_CHANNEL,
  POPUP_CLOSED_CHANNEL,
} from '../../contracts/bridges/guestChannels.ts';
import { GUEST_HISTORY_INPUT_CHANNEL } from '../../contracts/bridges/pageChannels.ts';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';
import type { GuestContext } from './guestContext.ts';

/** What every page of the box gets. */
export function installGuestBrowserBridge(context: GuestContext): void {
  const { guard, inPage } = context;
  guard('mouse history install failed', () => takeHistoryButtons(context));
  guard('local network polyfill install failed', () => {
    // A page of this computer would wait for a permission that no frame can ask for.
    if (isLoopbackHostname(location.hostname))
      void inPage('local network polyfill injection failed', 'grantLocalNetwork');
  });
  guard('webauthn polyfill install failed', () => watchPasskeys(context));
  void inPage('dialog stubs install failed', 'stubDialogs');
  guard('ipc wiring install failed', () => reportLeavingAndReturn(context));
}

const SIDE_BUTTONS: Readonly<Record<number, -1 | 1>> = { 3: -1, 4: 1 };

/** Back and forward are the app's, wherever the pointer is. */
function takeHistoryButtons({ send }: GuestContext): void {
  let isPressed = false;
  const suppress = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const press = (event: MouseEvent) => {
    const direction = SIDE_BUTTONS[event.button];
    if (!direction || event.isTrusted === false) return;
    isPressed = true;
    suppress(event);
    send('mouse history send failed', GUEST_HISTORY_INPUT_CHANNEL, { direction });
  };
  const release = (event: MouseEvent) => {
    if (!isPressed || !SIDE_BUTTONS[event.button]) return;
    suppress(event);
    if (event.type === 'auxclick') isPressed = false;
  };
  addEventListener('mousedown', press, true);
  addEventListener('mouseup', release, true);
  addEventListener('auxclick', release, true);
}

function watchPasskeys({ channel, inPage, send }: GuestContext): void {
  if (!channel) return;
  // The page can call this with what it likes.
  void inPage('webauthn polyfill install failed', 'watchWebAuthn', (method, waitedMs) =>
    send('passkey stall send failed', PASSKEY_STALLED_CHANNEL, {
      method: method === 'create' ? 'create' : 'get',
      waitedMs: Number(waitedMs),
      origin: location.origin,
    }),
  );
}

function reportLeavingAndReturn({ send }: GuestContext): void {
  const { origin } = location;
  for (const event of ['beforeunload', 'pagehide'])
    addEventListener(event, () =>
      send('popup-closed send failed', POPUP_CLOSED_CHANNEL, { url: location.href }),
    );
  addEventListener('pageshow', ({ persisted }) => {
    if (persisted && location.origin === origin)
      send('origin-return send failed', ORIGIN_RETURN_CHANNEL, { origin, currentUrl: location.href });
  });
}
