import type { KeyInput, PageInput } from '../../contract/pages.ts';

/** The function by which each frame tells of the user's doings, in their order. */
export const INPUT_BINDING = 'tambInput';
export const KEY_CHANNEL = 'tamb-judge-key';

export type SeenInput =
  | { kind: 'input'; input: PageInput }
  /** Of a frame that can't ask the host first. */
  | { kind: 'unjudged-key'; key: KeyInput }
  /** A link that wants a window of its own. */
  | { kind: 'link'; url: string };

/** Only these can be kept from a page: it waits for the answer, which nobody wants while typing. */
export const isChord = ({ phase, key, control, meta, alt }: KeyInput): boolean =>
  phase === 'down' && !modifiers.includes(key) && (control || meta || alt || /^F\d+$/.test(key));

const modifiers = ['Control', 'Meta', 'Alt', 'Shift'];

/**
 * Keys by which the browser would open tabs, windows and pages of its own, and reload and zoom past the host. Its own
 * zoom would even stay, for all windows.
 */
export function isBrowserKey({ key, control, alt, shift }: KeyInput): boolean {
  const name = key.toLowerCase();
  if (alt && !control) return ['arrowleft', 'arrowright', 'home'].includes(name);
  if (control && !alt)
    return /^[dhjnoprstu=+_-]$/.test(name) || (shift && ['c', 'i', 'delete'].includes(name));
  return ['f1', 'f5', 'f7', 'f11', 'f12'].includes(name);
}

/** The browser's own zoom can't be kept from everybody, so it shall be reset along with the host's. */
export const isZoomReset = ({ key, control }: KeyInput): boolean => control && key === '0';
