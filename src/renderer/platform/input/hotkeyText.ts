import type { Texts } from '../../../foundation/messages/texts.ts';
import type { KeyChord } from '../../../foundation/shortcutKey.ts';
import { keyText } from './messages.ts';

// A hotkey is written as chords between commas, each as key names between plus signs: "mod+k, alt+up".
// "mod" is Command on macOS and Control elsewhere; the two separators go by "comma" and "plus".

const MODIFIERS = ['ctrl', 'alt', 'shift', 'meta'];
const tableOf = (entries: Record<string, string>) => new Map(Object.entries(entries));

const keysByName = tableOf({
  comma: ',',
  plus: '+',
  space: ' ',
  esc: 'escape',
  up: 'arrowup',
  down: 'arrowdown',
  left: 'arrowleft',
  right: 'arrowright',
});
const commonTexts = tableOf({
  alt: 'Alt',
  meta: 'Super',
  comma: ',',
  plus: '+',
  esc: 'Esc',
  enter: 'Enter',
  tab: 'Tab',
  up: '↑',
  down: '↓',
  left: '←',
  right: '→',
});
const translatedTexts = tableOf(keyText);
const macTexts = tableOf({ ctrl: '⌃', alt: '⌥', shift: '⇧', meta: '⌘', enter: '⏎', tab: '⇥' });

function chordsOf(hotkey: string, isMac: boolean) {
  const aliases = tableOf({ mod: isMac ? 'meta' : 'ctrl', control: 'ctrl' });
  return hotkey.split(',').map((chord) => {
    const names = chord
      .split('+')
      .map((name) => name.trim().toLowerCase())
      .filter(Boolean)
      .map((name) => aliases.get(name) ?? name);
    return {
      modifiers: MODIFIERS.filter((name) => names.includes(name)),
      keys: names.filter((name) => !MODIFIERS.includes(name)),
    };
  });
}

/** Drops the chords that haven't exactly one key. */
export const parseHotkeys = (hotkey: string, isMac: boolean): KeyChord[] =>
  chordsOf(hotkey, isMac).flatMap(({ modifiers, keys: [name, ...others] }) =>
    name === undefined || others.length > 0
      ? []
      : {
          key: keysByName.get(name) ?? name,
          meta: modifiers.includes('meta'),
          ctrl: modifiers.includes('ctrl'),
          alt: modifiers.includes('alt'),
          shift: modifiers.includes('shift'),
        },
  );

function keyCapOf(name: string, say: Texts['say']): string {
  const translated = translatedTexts.get(name);
  return translated ? say(translated) : (commonTexts.get(name) ?? name.toUpperCase());
}

/** For each chord, what its key caps say. */
export const formatHotkeys = (hotkey: string, isMac: boolean, say: Texts['say']): string[][] =>
  chordsOf(hotkey, isMac).map(({ modifiers, keys }) =>
    [...modifiers, ...keys].map((name) => (isMac && macTexts.get(name)) || keyCapOf(name, say)),
  );

/** The first chord, for a `Kbd`. */
export const hotkeyText = (hotkey: string, isMac: boolean, say: Texts['say']): string =>
  formatHotkeys(hotkey, isMac, say)[0]?.join(' ') ?? '';
