import { canonicalKey, detectPlatform, isKnownCode, isKnownKey, modifierOf, type Platform } from './keys.ts';

interface Modifiers {
  ctrl: boolean;
  shift: boolean;
  alt: boolean;
  meta: boolean;
}

/** One press: of a key by its name, or by its place on the keyboard. */
export type Chord = Modifiers & ({ key: string; code?: undefined } | { code: string; key?: undefined });

/** "+" stands between the parts. As the key itself it comes last: "Control++". */
function splitChord(text: string): string[] {
  const trimmed = text.trim();
  if (trimmed === '+') return ['+'];
  if (!trimmed.endsWith('++')) return trimmed.split('+').map((part) => part.trim());
  return [...trimmed.slice(0, -2).split('+'), '+'].map((part) => part.trim());
}

const physicalCode = (key: string): string | undefined => {
  const code = /^\[(\w+)\]$/.exec(key)?.[1];
  return code !== undefined && isKnownCode(code) ? code : undefined;
};

export function parseChord(text: string, platform: Platform = detectPlatform()): Chord {
  const parts = splitChord(text);
  const key = parts.pop() ?? '';
  const held = new Set(parts.map((part) => modifierOf(part, platform)));
  const modifiers = {
    ctrl: held.has('Control'),
    shift: held.has('Shift'),
    alt: held.has('Alt'),
    meta: held.has('Meta'),
  };
  const code = physicalCode(key);
  return code ? { ...modifiers, code } : { ...modifiers, key: canonicalKey(key) };
}

export interface HotkeyCheck {
  valid: boolean;
  warnings: string[];
  errors: string[];
}

const checked = (errors: string[], warnings: string[] = []): HotkeyCheck => ({
  valid: errors.length === 0,
  warnings,
  errors,
});

function validateChordText(text: string): HotkeyCheck {
  if (text.trim() === '') return checked(['Hotkey cannot be empty']);
  const parts = splitChord(text);
  if (parts.includes('')) return checked(['Invalid hotkey format: empty parts detected']);
  const key = parts.pop()!;
  // Every platform knows the same names.
  const errors = parts
    .filter((part) => !modifierOf(part, 'linux'))
    .map((part) => `Unknown modifier: '${part}'`);
  const isBracketed = key.length > 1 && (key.startsWith('[') || key.endsWith(']'));
  if (!isBracketed) {
    const warning = `Unknown key: '${key}'. This may still work but won't have type-safe autocomplete.`;
    return checked(errors, isKnownKey(canonicalKey(key)) ? [] : [warning]);
  }
  if (!physicalCode(key))
    errors.push('Invalid physical key: use a bracketed KeyboardEvent.code, such as [KeyS]');
  return checked(errors);
}

/** A list is a sequence of presses. */
export function validateHotkeyOrSequence(hotkey: string | readonly string[]): HotkeyCheck {
  if (typeof hotkey === 'string') return validateChordText(hotkey);
  if (hotkey.length === 0) return checked(['Sequence cannot be empty']);
  if (hotkey.length === 1) return validateChordText(hotkey[0]!);
  const steps = hotkey.map(validateChordText);
  const all = (kind: 'errors' | 'warnings') =>
    steps.flatMap((step, index) => step[kind].map((message) => `Step ${index + 1}: ${message}`));
  return checked(all('errors'), all('warnings'));
}
