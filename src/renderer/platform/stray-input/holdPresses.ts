import { type Handle, realClock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { focusedTextField } from '../input/isWriting.ts';
import { isOfferedPress } from '../input/offeredChords.ts';

/** Nobody sees what has come, and keeps back a press that is on its way, in much less. */
const STILL_MS = 600;
/** Whoever goes on pressing then sees what they press, also while more of it is still being drawn. */
const SEEN_MS = 900;
/** As long as a view may take to come, and to draw all that it has. */
const COMING_MS = 3000;
const CONTROL = 'a, button, input, [tabindex]';
const GESTURE = ['mousedown', 'pointerup', 'mouseup', 'click', 'auxclick', 'contextmenu'];

const places = {
  /** With whatever opens inside of it. */
  dialog: '[data-base-ui-portal]:has(.ui-dialog)',
  'info-pane': '.tamb-info-pane',
};

/** What ends each hold. Gives whether a press that began too early may still be under way. */
const ends = new Map<string, () => boolean>();

/**
 * To be called as something comes up that the user hasn't asked for: by a Bot's doing, by a link from outside, or by
 * itself. Whoever presses then may mean what was there before. So it takes no press, Enter or space until there was
 * none for a moment, and nothing more has appeared in it; by pointer, it takes all after a second and a half. All around
 * it answers as ever.
 */
export function holdPresses(place: keyof typeof places): void {
  let isStrayPress = ends.get(place)?.() ?? false;
  const isThere = (target: EventTarget | null) =>
    target instanceof Element && target.closest(places[place]) !== null;
  /** Null while it takes presses. */
  let stillness: Handle | null = null;
  let isComing = true;
  let hasControls = false;
  let cameAtMs = realClock.monotonicNow();
  let refusing: Element | null = null;

  const isSeen = () => realClock.monotonicNow() - cameAtMs > SEEN_MS;
  const wait = () => {
    stillness?.dispose();
    stillness = createDelayPolicy({ name: 'press-stillness', delayMs: STILL_MS }).arm(() => {
      settle();
      if (!isComing) end();
    });
  };
  const settle = () => {
    stillness?.dispose();
    stillness = null;
    refusing?.removeAttribute('data-settling');
    refusing = null;
  };
  // Other listeners of the window only look on.
  const refuse = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
    // Who types on doesn't look.
    if (event instanceof KeyboardEvent || !isSeen()) wait();
    // Journeys wait until the mark has gone (`e2e/harness/requestCards.ts`).
    refusing?.removeAttribute('data-settling');
    refusing = stillness && event.target instanceof Element ? event.target.closest('button') : null;
    refusing?.setAttribute('data-settling', '');
  };
  const onPointerDown = (event: Event) => {
    isStrayPress = stillness !== null && isThere(event.target);
    if (isStrayPress) refuse(event);
    else if (isThere(event.target)) end();
  };
  // What was being dragged before hears of its end. Screen readers click without a pointer, as do keys and our own code.
  const onGesture = (event: Event) => {
    const hasPointer = event.type !== 'click' || (event as MouseEvent).detail > 0;
    if (hasPointer ? isStrayPress : event.isTrusted && stillness && isThere(event.target)) refuse(event);
  };
  const onKey = (event: KeyboardEvent) => {
    const { key, type, target, isComposing } = event;
    if (isComposing || !isThere(target)) return;
    const isTyped = key.length === 1;
    if (stillness && (key === 'Enter' || (key === ' ' && !focusedTextField()))) refuse(event);
    // What a shortcut opens over it was asked for, and answers at once.
    else if (type === 'keydown' && isOfferedPress(event)) end();
    else if (stillness && isTyped) wait();
    else if (type === 'keydown' && (!stillness || key === 'Escape')) end();
  };

  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  window.addEventListener('pointerdown', onPointerDown, options);
  for (const name of GESTURE) window.addEventListener(name, onGesture, options);
  for (const name of ['keydown', 'keyup'] as const) window.addEventListener(name, onKey, options);
  const changes = new MutationObserver((records) => {
    if (!records.some((record) => bringsControl(record, places[place]))) return;
    if (!hasControls) cameAtMs = realClock.monotonicNow();
    hasControls = true;
    if (!isSeen()) wait();
  });
  changes.observe(document.body, { subtree: true, childList: true });
  const coming = createDelayPolicy({ name: 'press-coming', delayMs: COMING_MS }).arm(() => {
    isComing = false;
    changes.disconnect();
    if (!stillness) end();
  });

  function end() {
    ended.abort();
    changes.disconnect();
    coming.dispose();
    settle();
    ends.delete(place);
    return isStrayPress;
  }
  ends.set(place, end);
  wait();
}

const bringsControl = ({ target, addedNodes }: MutationRecord, place: string) =>
  [...addedNodes].some(
    (node) =>
      node instanceof Element &&
      (node.matches(CONTROL) || node.querySelector(CONTROL)) &&
      ((target instanceof Element && target.closest(place)) ||
        node.matches(place) ||
        node.querySelector(place)),
  );
