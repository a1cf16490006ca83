import { shortcutKeyOf } from '../../../foundation/shortcutKey.ts';
import type { KeyInput, PageInput } from '../../contract/pages.ts';
import type { Point } from '../../contract/values.ts';

/** The function by which each frame tells of the user's doings, in their order. */
export const INPUT_BINDING = 'tambInput';
export const KEY_CHANNEL = 'tamb-judge-key';

export type SeenInput =
  | { kind: 'input'; input: PageInput }
  /** A key in a frame that can't ask the host first. */
  | { kind: 'unjudged-key'; key: KeyInput }
  /** The menu was asked for on words that are selected in a frame. */
  | { kind: 'frame-menu'; at: Point; words: string }
  /** A link that wants a window of its own. */
  | { kind: 'link'; url: string };

/** Only these can be kept from a page: it waits for the answer, which nobody wants while typing. */
export const isChord = ({ phase, key, control, meta, alt }: KeyInput): boolean =>
  phase === 'down' && !modifiers.includes(key) && (control || meta || alt || /^F\d+$/.test(key));

const modifiers = ['Control', 'Meta', 'Alt', 'Shift'];

/** With Control, alone or with Shift: moving and selecting by words, pasting plain text, and redoing. */
const EDITING = /^(?:arrow\w+|home|end|backspace|enter|[vz])$/;
/** Keys that work with Control alone. "w" closes the window, as everywhere on the desktop. */
const PLAIN_EDITING = /^(?:delete|insert|[acxyw0])$/;

/**
 * Keys on which the browser must not act, though the page hears them. It has dozens that open windows and bars of its
 * own, or reload and zoom past the host, and gains more with each version: so the few that it may have are listed.
 */
export function isBrowserKey(input: KeyInput): boolean {
  const { control, alt, shift } = input;
  const name = shortcutKeyOf(input);
  if (modifiers.includes(input.key)) return false;
  // That one asks for the context menu.
  if (name === 'f10' && shift) return false;
  if (/^(?:f\d+|browser\w+|zoom\w+|new|open|close|save|print|find|help)$/.test(name)) return true;
  // Together they stand for AltGr on some keyboards, and write letters.
  if (control && alt) return false;
  if (control) return !EDITING.test(name) && (shift || !PLAIN_EDITING.test(name));
  if (alt) return !/^(?:arrowup|arrowdown|backspace|enter)$/.test(name);
  return shift && name === 'escape';
}

/** The browser's own zoom can't be kept from everybody, so it shall be reset along with the host's. */
export const isZoomReset = (input: KeyInput): boolean => input.control && shortcutKeyOf(input) === '0';
