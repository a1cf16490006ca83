/**
 * The name by which a key counts in a shortcut, in lower case. On a layout without Latin letters that is the letter
 * at its place, so that Ctrl+Ы is Ctrl+S; the same goes for a row of digits that holds accented letters.
 */
export function shortcutKeyOf({ key, code }: { key: string; code: string }): string {
  const [, letter, digit] = /^(?:Key([A-Z])|Digit(\d))$/.exec(code) ?? [];
  if (letter && /[^\p{ASCII}\p{Script=Latin}]/u.test(key)) return letter.toLowerCase();
  return digit && /\P{ASCII}/u.test(key) ? digit : key.toLowerCase();
}

export interface KeyChord {
  /** As `KeyboardEvent.key`, in lower case. */
  key: string;
  meta: boolean;
  ctrl: boolean;
  alt: boolean;
  shift: boolean;
}

/** Where the US layout has the signs that shortcuts use. */
const signsByPlace = new Map(
  Object.entries({
    Comma: ',',
    Slash: '/',
    Backslash: '\\',
    BracketLeft: '[',
    BracketRight: ']',
  }),
);

export interface KeyPress {
  key: string;
  code: string;
  metaKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}

/**
 * The chords that a key press may stand for, the likeliest first. Other layouts need Shift for some signs ("/" is
 * Shift+7 in German) and lack others. Those count where the US layout has them, unless a Latin letter or a zoom key is
 * there.
 */
export function chordsOfPress(press: KeyPress): KeyChord[] {
  const key = shortcutKeyOf(press);
  const chord = { key, meta: press.metaKey, ctrl: press.ctrlKey, alt: press.altKey, shift: press.shiftKey };
  const isSign = /^[^\p{L}]$/u.test(key);
  const byPlace = /^Digit([1-9])$/.exec(press.code)?.[1] ?? signsByPlace.get(press.code);
  return [
    chord,
    ...(isSign && chord.shift ? [{ ...chord, shift: false }] : []),
    ...(byPlace && !/^[a-z\d+=_-]$/.test(key) ? [{ ...chord, key: byPlace }] : []),
  ];
}

export const isSameChord = (a: KeyChord, b: KeyChord): boolean =>
  a.key === b.key && a.meta === b.meta && a.ctrl === b.ctrl && a.alt === b.alt && a.shift === b.shift;
