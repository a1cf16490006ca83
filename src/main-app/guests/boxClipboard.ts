import {
  CLIPBOARD_READ_CHANNEL,
  CLIPBOARD_WRITE_CHANNEL,
  VNC_INPUT_CHANNEL,
  VNC_INTERACTIVE_CHANNEL,
} from '../../contracts/bridges/guestChannels.ts';
import type { Guest } from '../../desktop-runtime/contract/guests.ts';
import type { System } from '../../desktop-runtime/contract/system.ts';
import type { Value } from '../../foundation/ports/value.ts';

/**
 * Shares the user's clipboard with a desktop of the box, but only while the user is in control of it. The bridge keeps
 * to that too, in a process that the box's page could take over. Returns the listener for what the app tells the guest.
 */
export function shareClipboard(
  guest: Guest,
  clipboard: System['clipboard'],
): (channel: string, value: Value) => void {
  let isInteractive = false;
  let hasInput = true;
  const assertInControl = () => {
    if (!isInteractive || !hasInput) throw new Error('the user is not in control of this desktop');
  };
  guest.serve(CLIPBOARD_READ_CHANNEL, async () => {
    assertInControl();
    return clipboard.readText();
  });
  guest.serve(CLIPBOARD_WRITE_CHANNEL, async (text) => {
    assertInControl();
    if (typeof text !== 'string') throw new TypeError('only text can be written to the clipboard');
    await clipboard.writeText(text);
    return null;
  });
  return (channel, value) => {
    if (channel === VNC_INTERACTIVE_CHANNEL) isInteractive = value === true;
    if (channel === VNC_INPUT_CHANNEL) hasInput = value === true;
  };
}
