/** Shortcuts differ by platform: "Mod" is Command on a Mac, and AltGr is reported in several ways. */
export type Platform = 'mac' | 'windows' | 'linux';

export function detectPlatform(): Platform {
  const name = typeof navigator === 'undefined' ? '' : navigator.userAgent;
  if (/Mac|iPhone|iPad/.test(name)) return 'mac';
  return name.includes('Windows') ? 'windows' : 'linux';
}

export type Modifier = 'Control' | 'Shift' | 'Alt' | 'Meta';

const modifierAliases: Readonly<Record<string, Modifier>> = {
  control: 'Control',
  ctrl: 'Control',
  shift: 'Shift',
  alt: 'Alt',
  option: 'Alt',
  meta: 'Meta',
  command: 'Meta',
  cmd: 'Meta',
  super: 'Meta',
  win: 'Meta',
};

export function modifierOf(name: string, platform: Platform): Modifier | undefined {
  const alias = name.toLowerCase();
  if (alias === 'mod') return platform === 'mac' ? 'Meta' : 'Control';
  return Object.hasOwn(modifierAliases, alias) ? modifierAliases[alias] : undefined;
}

export const isModifierKey = (key: string): boolean =>
  ['Control', 'Shift', 'Alt', 'Meta', 'AltGraph', 'CapsLock'].includes(key);

const namedKeys =
  'Enter Escape Tab Space Backspace Delete Insert Home End PageUp PageDown ArrowUp ArrowDown ArrowLeft ArrowRight ContextMenu PrintScreen ScrollLock Pause'.split(
    ' ',
  );
const functionKeys = Array.from({ length: 24 }, (_, index) => `F${index + 1}`);

const keyAliases: Readonly<Record<string, string>> = {
  ' ': 'Space',
  spacebar: 'Space',
  esc: 'Escape',
  return: 'Enter',
  del: 'Delete',
  ins: 'Insert',
  up: 'ArrowUp',
  down: 'ArrowDown',
  left: 'ArrowLeft',
  right: 'ArrowRight',
  ...Object.fromEntries([...namedKeys, ...functionKeys].map((key) => [key.toLowerCase(), key])),
};

export const isCharacter = (key: string): boolean => /^[^\p{C}\p{Z}]$/u.test(key);

/** One name for each key: letters are capitals, whether Shift was held or not. */
export function canonicalKey(key: string): string {
  const name = key.normalize('NFC');
  if (isCharacter(name)) {
    const capital = name.toUpperCase();
    return isCharacter(capital) ? capital : name;
  }
  const alias = name.toLowerCase();
  return Object.hasOwn(keyAliases, alias) ? keyAliases[alias]! : name;
}

export const isKnownKey = (key: string): boolean =>
  isCharacter(key) || namedKeys.includes(key) || functionKeys.includes(key);

/** The characters of the main keys on the reference layout, which is the American one. */
const referenceKeys: Readonly<Record<string, string>> = {
  ...Object.fromEntries(Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ').map((letter) => [`Key${letter}`, letter])),
  ...Object.fromEntries(Array.from('0123456789').map((digit) => [`Digit${digit}`, digit])),
  Minus: '-',
  Equal: '=',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Backquote: '`',
  Comma: ',',
  Period: '.',
  Slash: '/',
};

export const referenceKeyOf = (code: string): string | undefined =>
  Object.hasOwn(referenceKeys, code) ? referenceKeys[code] : undefined;

const keypadCodes =
  'NumpadAdd NumpadSubtract NumpadMultiply NumpadDivide NumpadDecimal NumpadEnter NumpadEqual'.split(' ');

export const isKnownCode = (code: string): boolean =>
  Object.hasOwn(referenceKeys, code) ||
  namedKeys.includes(code) ||
  functionKeys.includes(code) ||
  keypadCodes.includes(code) ||
  /^Numpad\d$|^IntlBackslash$|^(Control|Shift|Alt|Meta)(Left|Right)$/.test(code);
