import { type Chord, parseChord } from './chord.ts';
import { canonicalKey, detectPlatform, isCharacter, type Platform, referenceKeyOf } from './keys.ts';

export interface KeyPress {
  key: string;
  code: string;
  ctrl: boolean;
  shift: boolean;
  alt: boolean;
  meta: boolean;
  /** Held for the sake of a character, not as a modifier. */
  altGraph: boolean;
  location: number;
  isComposing: boolean;
}

export function normalizeKeyEvent(event: KeyboardEvent, platform: Platform = detectPlatform()): KeyPress {
  const rawKey = event.key ?? '';
  const key = canonicalKey(rawKey);
  const holdsAltGraph = platform !== 'mac' && readAltGraph(event);
  // Windows reports AltGr as Control and Alt. If the press gives no character, it really is Control and Alt.
  const isControlAlt = holdsAltGraph && platform === 'windows' && !isCharacter(key);
  return {
    key,
    code: event.code ?? '',
    ctrl: isControlAlt || event.ctrlKey,
    shift: event.shiftKey,
    alt: isControlAlt || event.altKey,
    meta: event.metaKey,
    altGraph: holdsAltGraph && !isControlAlt,
    location: event.location,
    isComposing: event.isComposing || rawKey === 'Process' || rawKey === 'Unidentified',
  };
}

function readAltGraph(event: KeyboardEvent): boolean {
  try {
    return event.getModifierState('AltGraph');
  } catch {
    // Scripts make events that lack the method.
    return false;
  }
}

export type ChordMatch =
  | { matched: false; score: 0 }
  | {
      matched: true;
      /** An exact match beats a press that may only have meant the shortcut. */
      score: 1 | 2 | 3;
      source: 'code' | 'key' | 'fallback';
      identity: { key: string; code: string };
    };

const noMatch: ChordMatch = { matched: false, score: 0 };

export function matchChord(
  event: KeyboardEvent,
  hotkey: Chord | string,
  platform: Platform = detectPlatform(),
): ChordMatch {
  const chord = typeof hotkey === 'string' ? parseChord(hotkey, platform) : hotkey;
  const press = normalizeKeyEvent(event, platform);
  const match = (score: 1 | 2 | 3, source: 'code' | 'key' | 'fallback'): ChordMatch => ({
    matched: true,
    score,
    source,
    identity: { key: press.key, code: press.code },
  });

  if (press.isComposing && (chord.key === undefined || isCharacter(chord.key))) return noMatch;
  if (press.altGraph && (chord.ctrl || chord.alt || !isCharacter(press.key))) return noMatch;
  if (chord.key === undefined) {
    const isSame = !press.altGraph && press.code === chord.code && hasModifiers(press, chord);
    return isSame ? match(3, 'code') : noMatch;
  }
  if (press.key === chord.key) {
    // Whether "?" needs Shift depends on the layout.
    const ignoresShift = isCharacter(chord.key) && !/^\p{L}$/u.test(chord.key) && !chord.shift;
    if (hasModifiers(press, chord, ignoresShift)) return match(ignoresShift ? 2 : 3, 'key');
  }
  const isFallback =
    mayMeanItsPlace(press) && hasModifiers(press, chord) && referenceKeyOf(press.code) === chord.key;
  return isFallback ? match(1, 'fallback') : noMatch;
}

/** On layouts without Latin letters a key stands for what it carries on the reference layout. */
function mayMeanItsPlace({ key, code, alt, altGraph }: KeyPress): boolean {
  if (altGraph || (!isCharacter(key) && key !== 'Dead')) return false;
  return !(code.startsWith('Key') && !alt && /^\p{Script=Latin}$/u.test(key));
}

function hasModifiers(press: KeyPress, chord: Chord, ignoresShift = false): boolean {
  // Some platforms report Control and Alt together with AltGr.
  const [ctrl, alt] = press.altGraph ? [false, false] : [press.ctrl, press.alt];
  return (
    ctrl === chord.ctrl &&
    alt === chord.alt &&
    press.meta === chord.meta &&
    (ignoresShift || press.shift === chord.shift)
  );
}
