/**
 * The name by which a key counts in a shortcut, in lower case. On a layout without Latin letters that is the letter
 * at its place, so that Ctrl+Ы is Ctrl+S; the same goes for a row of digits that holds accented letters.
 */
export function shortcutKeyOf({ key, code }: { key: string; code: string }): string {
  const [, letter, digit] = /^(?:Key([A-Z])|Digit(\d))$/.exec(code) ?? [];
  if (letter && /[^\p{ASCII}\p{Script=Latin}]/u.test(key)) return letter.toLowerCase();
  return digit && /\P{ASCII}/u.test(key) ? digit : key.toLowerCase();
}
