/**
 * A field can go while somebody types: its form has ended, its Bot was deleted elsewhere, a question came up by itself.
 * The next keys are still meant for that field. In the prompt, Enter would send the rest of a password to a Bot; on a
 * button, the space bar would press it. So they are dropped, until the user has paused for long enough to see what
 * happened, or has pressed something.
 *
 * A field that goes by what the user does, such as Enter or a click beside it, holds nothing up.
 */
import type { Stop } from '../../../../foundation/ports/listeners.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';
import { isOfferedPress } from '../../../platform/input/offeredChords.ts';
import { isEditableField } from './documentInput.ts';

const PAUSE_MS = 1500;

const PROMPT = '.tamb-prompt-field';
/** What is typed into a guest, such as a Bot's screen, never comes through this page. */
const GUEST = 'iframe.tamb-guest-page';
const MODIFIERS = /^(Shift|Control|Alt|AltGraph|Meta|CapsLock|NumLock|Fn)$/;
const LEAVING = /^(Enter|Escape|Tab|F\d+)$/;

/** The prompt exchanges its own field for another while somebody types. So there, what holds both counts. */
const fieldAt = (target: EventTarget | null): Element | null =>
  target instanceof Element && (isEditableField(target) || target.matches(GUEST))
    ? (target.closest(PROMPT) ?? target)
    : null;

const isGone = (field: Element) =>
  !field.isConnected ||
  field.matches(':disabled') ||
  field.closest('[inert], [aria-hidden="true"]') !== null ||
  !field.checkVisibility({ visibilityProperty: true });

/** Belongs at the window's start, ahead of all others that listen for keys. */
export function dropStrayKeys(): Stop {
  const listening = new AbortController();
  const options = { signal: listening.signal, capture: true };
  /** Where the user writes, or is about to. */
  let field: Element | null = null;
  /** Whether the user has done something since that leads away from there. */
  let hasLeft = false;
  /** When the field went, or the last stray key came. */
  let sinceMs = -Infinity;
  /** Whether the user has written there. Else the app may have opened the field just on the way to the prompt. */
  let hasBegun = false;

  const take = (next: Element | null, begins: boolean) => {
    field = next;
    hasBegun = begins;
    hasLeft = false;
  };
  // The app leads the focus into the prompt, and on to another Bot's, by itself. Only typing shows that it is meant.
  const takeUnlessPrompt = (target: EventTarget | null, begins: boolean) => {
    const next = fieldAt(target);
    take(next?.matches(PROMPT) ? null : next, begins);
  };
  const isStray = (event: KeyboardEvent) => {
    if (!field || hasLeft || /^F\d/.test(event.key) || event.timeStamp - sinceMs > PAUSE_MS || !isGone(field))
      return false;
    // A step that leads on to the next field may take the focus there.
    const next = fieldAt(document.activeElement);
    return (!next || (next.matches(PROMPT) && hasBegun)) && !isOfferedPress(event);
  };

  addEventListener(
    'keydown',
    (event) => {
      const { key, ctrlKey, altKey, metaKey, target, timeStamp } = event;
      if (!event.isTrusted || MODIFIERS.test(key)) return;
      if (!isStray(event)) {
        hasLeft = ctrlKey || altKey || metaKey || LEAVING.test(key) || !fieldAt(target);
        return;
      }
      sinceMs = timeStamp;
      event.preventDefault();
      event.stopImmediatePropagation();
      // An input method writes into whatever has the focus, and can't be refused.
      if (!isComposingKey(event) || !(target instanceof HTMLElement)) return;
      target.blur();
      getSelection()?.removeAllRanges();
    },
    options,
  );
  // Also after Shift+Enter, or Control+V.
  addEventListener('input', ({ target }) => take(fieldAt(target), true), options);
  for (const press of ['pointerdown', 'click'])
    addEventListener(press, ({ target }) => (hasLeft = !field?.contains(target as Node)), options);
  // Where the page itself puts the focus once the field has gone, nobody has chosen to write.
  addEventListener(
    'focusin',
    ({ target }) => (!field || hasLeft) && takeUnlessPrompt(target, false),
    options,
  );
  addEventListener(
    'focusout',
    ({ target, timeStamp }) => {
      if (field && fieldAt(target) === field) sinceMs = timeStamp;
    },
    options,
  );
  // The user looks elsewhere for a while, perhaps for the password, or has gone into a frame.
  addEventListener(
    'blur',
    ({ target }) => target === window && takeUnlessPrompt(document.activeElement, true),
    options,
  );
  addEventListener('focus', ({ target, timeStamp }) => target === window && (sinceMs = timeStamp), options);
  return () => listening.abort();
}
