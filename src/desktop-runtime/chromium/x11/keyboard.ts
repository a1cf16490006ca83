import type { XConnection } from './connection.ts';
import { readWords, request } from './packets.ts';

/** Which key of the keyboard bears which sign. */
export interface Keyboard {
  /** For each key the signs on it, those without Shift first. */
  keys: readonly { code: number; signs: readonly number[] }[];
  /** Bit of the Num Lock modifier. While it is on, the server adds it to every chord. */
  numLock: number;
}

/** A key with the modifiers that are held down with it. */
export interface Chord {
  code: number;
  modifiers: number;
}

const GET_KEYBOARD_MAPPING = 101;
const GET_MODIFIER_MAPPING = 119;
const NUM_LOCK_SIGN = 0xff7f;

/** Where the server's usual table has Alt and the Windows key. */
const MODIFIER_BITS: Readonly<Record<string, number>> = {
  shift: 1,
  control: 4,
  ctrl: 4,
  commandorcontrol: 4,
  cmdorctrl: 4,
  alt: 8,
  meta: 64,
};
const NAMED_SIGNS: Readonly<Record<string, number>> = {
  space: 0x20,
  plus: 0x2b,
  comma: 0x2c,
  backspace: 0xff08,
  tab: 0xff09,
  enter: 0xff0d,
  esc: 0xff1b,
  home: 0xff50,
  left: 0xff51,
  up: 0xff52,
  right: 0xff53,
  down: 0xff54,
  pageup: 0xff55,
  pagedown: 0xff56,
  end: 0xff57,
  insert: 0xff63,
  delete: 0xffff,
};
const FIRST_FUNCTION_KEY = 0xffbe;
/** Beyond Latin-1, signs are numbered as in Unicode, from here on. */
const UNICODE_SIGNS = 0x100_0000;

export async function readKeyboard({ ask, keyCodes }: XConnection): Promise<Keyboard> {
  const { first, last } = keyCodes;
  const count = last - first + 1;
  const [mapping, modifiers] = await Promise.all([
    ask(request(GET_KEYBOARD_MAPPING, 0, first | (count << 8))),
    ask(request(GET_MODIFIER_MAPPING, 0)),
  ]);
  const signs = readWords(mapping.subarray(32));
  const [signsPerKey, keysPerModifier] = [mapping[1]!, modifiers[1]!];
  const keys = Array.from({ length: count }, (_, index) => ({
    code: first + index,
    signs: signs.slice(index * signsPerKey, (index + 1) * signsPerKey),
  }));
  const numLockKey = keys.find((key) => key.signs.includes(NUM_LOCK_SIGN))?.code;
  const place = numLockKey === undefined ? -1 : modifiers.subarray(32).indexOf(numLockKey);
  return { keys, numLock: place < 0 ? 0 : 1 << Math.floor(place / keysPerModifier) };
}

/** Null for keys that this keyboard lacks, and for a text that names none. */
export function chordOf({ keys }: Pick<Keyboard, 'keys'>, text: string): Chord | null {
  const names = text.toLowerCase().split('+');
  const sign = signOf(names.pop() ?? '');
  const bits = names.map((name) => MODIFIER_BITS[name]);
  if (sign === null || bits.includes(undefined)) return null;
  const key = keys.find(({ signs }) => signs[0] === sign) ?? keys.find(({ signs }) => signs.includes(sign));
  return key ? { code: key.code, modifiers: bits.reduce<number>((all, bit) => all | bit!, 0) } : null;
}

function signOf(name: string): number | null {
  if (Object.hasOwn(NAMED_SIGNS, name)) return NAMED_SIGNS[name]!;
  const [, number] = /^f(\d{1,2})$/.exec(name) ?? [];
  if (number) return FIRST_FUNCTION_KEY + Number(number) - 1;
  const code = name.codePointAt(0);
  if (code === undefined || String.fromCodePoint(code) !== name) return null;
  return code < 0x100 ? code : UNICODE_SIGNS + code;
}
