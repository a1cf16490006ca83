import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { choice, flag, number, text } from '../../foundation/validate/namedValidators.ts';
import { payloadRead } from '../../foundation/validate/payload.ts';
import { type Checked, rpcObject } from '../../foundation/validate/rpcValidator.ts';

/** What the bridge in a page of the box says and hears. */

/** From the embedding page, a boolean each. Input counts only while the view is interactive. */
export const VNC_INTERACTIVE_CHANNEL = 'tamb:vnc-interactive';
export const VNC_INPUT_CHANNEL = 'tamb:vnc-input';
export const VNC_VISIBLE_CHANNEL = 'tamb:vnc-visible';

/** Channel to the embedding page. */
export const VNC_SESSION_CHANNEL = 'tamb:vnc-session';
export const VNC_ARROW_KEY_CHANNEL = 'tamb:vnc-arrow-key';
export const VNC_LIVENESS_CHANNEL = 'tamb:vnc-liveness';
/** The host hears this one itself. */
export const VNC_ASSET_FAIL_CHANNEL = 'tamb:vnc-asset-fail';
/** The desktop takes every key, Tab included. With Shift+Escape the user asks for the keyboard back. */
export const VNC_LEAVE_CHANNEL = 'tamb:vnc-leave';
export const PASSKEY_STALLED_CHANNEL = 'tamb:browser-passkey-stalled';
export const POPUP_CLOSED_CHANNEL = 'tamb:browser-popup-closed';
export const ORIGIN_RETURN_CHANNEL = 'tamb:browser-origin-return';

/** Calls to the host. */
export const CLIPBOARD_READ_CHANNEL = 'tamb:vnc-clipboard-read';
export const CLIPBOARD_WRITE_CHANNEL = 'tamb:vnc-clipboard-write';

/** Tells the bridge that the user's Command key stands for the box's Control. */
export const MAC_KEYS_ARG = '--tamb-mac-keys';

const sessionReport = rpcObject({ phase: choice('rfb_connect', 'reconnect', 'rfb_disconnect'), clean: flag });
export type VncSessionReport = Checked<typeof sessionReport>;

/** The report of a session, which travels as JSON text. */
export const vncSessionNote = payloadRead('session report', (value) => {
  const read = sessionReport.check(typeof value === 'string' ? parseJsonOrUndefined(value) : null, []);
  return read.ok ? read.value : null;
});

/** A file of the remote desktop's page that didn't load. */
export const vncAsset = choice('script', 'style', 'image', 'other');
export type VncAsset = Checked<typeof vncAsset>;

export const arrowKey = choice('ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight');
export type ArrowKey = Checked<typeof arrowKey>;

export const vncStall = rpcObject({
  phase: choice('post_connect'),
  stallMs: number,
  keys: number,
  clicks: number,
  moves: number,
  inBytes: number,
});
export type VncStall = Checked<typeof vncStall>;

/** A site has asked for a passkey, and nothing has answered. */
export const passkeyStall = rpcObject({ method: choice('create', 'get'), waitedMs: number, origin: text });
export type PasskeyStall = Checked<typeof passkeyStall>;

export const closedPage = rpcObject({ url: text });
export const returnedPage = rpcObject({ origin: text, currentUrl: text });
