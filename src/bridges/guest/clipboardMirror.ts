import {
  CLIPBOARD_READ_CHANNEL,
  CLIPBOARD_WRITE_CHANNEL,
  VNC_VISIBLE_CHANNEL,
} from '../../contracts/bridges/guestChannels.ts';
import { VNC_ELEMENT_IDS } from '../../contracts/bridges/vncClient.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import type { Gate } from './gates.ts';
import type { GuestContext } from './guestContext.ts';

/** A click also gives the page the focus, and each of the two events would read the clipboard. */
const LEAST_READ_GAP_MS = 200;

const findField = () => document.querySelector<HTMLTextAreaElement>(`textarea#${VNC_ELEMENT_IDS.clipboard}`);

/** While the user is in control, what is copied on one side can be pasted on the other. */
export function mirrorClipboard(context: GuestContext, input: Gate): void {
  const { channel, clock, inPage, onFlag, warn } = context;
  if (!channel) return;
  const polling = createPollingPolicy({ name: 'vnc-clipboard-mirror', intervalMs: 500, clock });
  let isVisible = true;
  let lastReadAt = Number.NEGATIVE_INFINITY;
  /** The text that both sides have, and the one that the client's field held last. */
  let shared = '';
  let seenInBox = '';

  const takeFromBox = async () => {
    const text = findField()?.value ?? '';
    if (!isVisible || text === seenInBox) return;
    seenInBox = text;
    if (text === '' || text === shared) return;
    shared = text;
    await channel
      .call(CLIPBOARD_WRITE_CHANNEL, text)
      .catch((error: unknown) => warn('vnc clipboard write failed', error));
  };

  const giveToBox = async () => {
    const now = clock.monotonicNow();
    if (!input.isOn() || now - lastReadAt < LEAST_READ_GAP_MS) return;
    lastReadAt = now;
    const sharedBefore = shared;
    const text = await channel
      .call(CLIPBOARD_READ_CHANNEL, null)
      .catch((error: unknown) => warn('vnc clipboard read failed', error));
    // Meanwhile the user may have handed the control back, or have copied something newer in the box.
    if (!input.isOn() || shared !== sharedBefore) return;
    if (typeof text !== 'string' || text === '' || text === shared) return;
    if ((await inPage('vnc clipboard paste failed', 'paste', text)) !== true) return;
    shared = text;
    const field = findField();
    if (field) field.value = text;
    seenInBox = field?.value ?? '';
  };
  const give = () => void giveToBox();
  /**
   * Ignores events that the page makes itself: with them, it could read along while the user works in another program.
   */
  const giveAfter = ({ isTrusted }: Event) => isTrusted && give();

  onFlag(VNC_VISIBLE_CHANNEL, (isNowVisible) => {
    const hasAppeared = isNowVisible && !isVisible;
    isVisible = isNowVisible;
    if (hasAppeared) give();
  });
  input.whileOn((signal) => {
    // What the Bot has copied while the user only watched must not replace the user's own.
    const present = findField()?.value ?? '';
    if (present !== seenInBox) shared = '';
    seenInBox = present;
    polling.start(takeFromBox, signal);
    addEventListener('focus', giveAfter, { signal });
    addEventListener('mousedown', giveAfter, { capture: true, signal });
    document.addEventListener('visibilitychange', (event) => document.hidden || giveAfter(event), { signal });
    give();
  });
}
