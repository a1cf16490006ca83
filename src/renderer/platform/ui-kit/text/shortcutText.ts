/** Keys that are pressed together. */
export type Chord = readonly string[];

const modifiers = /^(ctrl|control|cmd|command|alt|option|shift|meta|win|windows|super|[⌃⇧⌥⌘])$/i;

/**
 * Reads a shortcut as people write it: "Ctrl+K", "⇧⌘P" and "Ctrl F" are one chord; "g i", "g then i" and
 * "Ctrl+K Ctrl+S" are two.
 */
export function parseShortcut(text: string): Chord[] {
  const chords: string[][] = [];
  let awaitsKey = false;
  for (const part of text.split(/\s+/).filter(Boolean)) {
    if (part.toLowerCase() === 'then') {
      awaitsKey = false;
      continue;
    }
    const keys = keysOf(part);
    if (awaitsKey) chords.at(-1)?.push(...keys);
    else chords.push(keys);
    awaitsKey = modifiers.test(keys.at(-1) ?? '');
  }
  return chords;
}

/** A plus sign joins its neighbours, unless it is itself the last key. */
function keysOf(part: string): string[] {
  const pieces = part.match(/[\p{L}\p{N}]+|[^\p{L}\p{N}]/gu) ?? [];
  const isJoint = (index: number) => pieces[index] === '+' && index > 0 && index < pieces.length - 1;
  return pieces.filter((_, index) => !isJoint(index));
}

const keySign = /[+⌃⇧⌥⌘←→↑↓⇥⌫⏎␣]/;
const keyWord =
  /\b(ctrl|cmd|alt|option|shift|esc|escape|enter|return|tab|delete|del|insert|ins|pgup|pagedown|pgdn|up|down|left|right|space|win|windows|f\d{1,2})\b/i;

/** Tells keys from other words, for texts that may be either. */
export function looksLikeShortcut(text: string): boolean {
  const trimmed = text.trim();
  if (trimmed === '' || /\sor\s/i.test(trimmed)) return false;
  return keySign.test(trimmed) || /^([a-z\d]|[^\w\s])$/iu.test(trimmed) || keyWord.test(trimmed);
}
