import type { Chord } from './chord.ts';
import { claimsKey } from './claimedKeys.ts';
import { canonicalKey, isCharacter, type Platform } from './keys.ts';
import type { HotkeyEventType, HotkeyTarget } from './targetListeners.ts';

export type ConflictBehavior = 'allow' | 'warn' | 'error' | 'replace';

export interface HotkeyOptions {
  enabled?: boolean;
  scope?: string;
  eventType?: HotkeyEventType;
  platform?: Platform;
  /** "always" also keeps the browser from using the key while the shortcut is suspended. */
  preventDefault?: boolean | 'always';
  stopPropagation?: boolean;
  /** Fires once for each press, however long the key is held. */
  requireReset?: boolean;
  /** Between the steps of a sequence, in milliseconds. */
  timeout?: number;
  /** Leaves a key to the focused element that has a use for it. */
  yieldsToFocused?: boolean;
  capture?: boolean;
  conflictBehavior?: ConflictBehavior;
}

interface Common {
  id: string;
  target: HotkeyTarget;
  options: HotkeyOptions & Required<Pick<HotkeyOptions, 'scope' | 'eventType' | 'platform'>>;
  callback(event: KeyboardEvent): void;
  /** By an exclusive scope. */
  isSuspended: boolean;
}

export interface ChordRegistration extends Common {
  kind: 'chord';
  parsedChord: Chord;
  hasFired: boolean;
  activeMatch: { key: string; code: string } | null;
}

export interface SequenceRegistration extends Common {
  kind: 'sequence';
  parsedSequence: readonly Chord[];
  /** The place of the next press in the sequence; 0 while none has come. */
  currentIndex: number;
  lastKeyTime: number;
}

export type Registration = ChordRegistration | SequenceRegistration;

export const isEnabled = ({ options, isSuspended }: Registration): boolean =>
  options.enabled !== false && !isSuspended;

const textFields =
  'textarea, select, [contenteditable]:not([contenteditable="false"]), input:not([type="button"], [type="submit"], [type="reset"], [type="checkbox"], [type="radio"], [type="range"], [type="color"], [type="file"])';

/** Where the event began, even inside a shadow root. */
const originOf = (event: KeyboardEvent): Element | null => {
  const origin = event.composedPath()[0] ?? event.target;
  return origin instanceof Element ? origin : null;
};

/** Keys that write into a field are no shortcuts, unless somebody listens on that field itself. */
export function isRelevant(event: KeyboardEvent, target: HotkeyTarget): boolean {
  const origin = originOf(event);
  if (!origin || origin === target || event.ctrlKey || event.metaKey) return true;
  const key = canonicalKey(event.key ?? '');
  return !origin.matches(textFields) || !(isCharacter(key) || ['Space', 'Enter', 'Backspace'].includes(key));
}

export function yieldsFor(event: KeyboardEvent, { options, target }: Registration): boolean {
  const origin = originOf(event);
  if (options.yieldsToFocused === false || !origin || origin === target) return false;
  if (event.ctrlKey || event.metaKey || event.altKey) return false;
  return claimsKey(origin, canonicalKey(event.key ?? ''));
}

export function resolveRegistrationConflict(
  existingId: string,
  hotkeyText: string,
  conflictBehavior: ConflictBehavior,
  unregister: (id: string) => void,
): void {
  if (conflictBehavior === 'allow') return;
  if (conflictBehavior === 'warn') {
    console.warn(
      `'${hotkeyText}' is already registered. Multiple handlers may be triggered. Use conflictBehavior: 'replace' to replace the existing handler, or conflictBehavior: 'allow' to suppress this warning.`,
    );
  } else if (conflictBehavior === 'error') {
    throw new Error(
      `'${hotkeyText}' is already registered. Use conflictBehavior: 'replace' to replace the existing handler, or conflictBehavior: 'allow' to allow multiple registrations.`,
    );
  } else unregister(existingId);
}
