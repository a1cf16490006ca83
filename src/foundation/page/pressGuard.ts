/**
 * Bots can move, replace and change what the user is about to press. So a button that allows, sends, publishes or
 * pays takes a press only once it has stood still, with the same content, for half a second. Or once a pointer has
 * rested on it for as long: whoever follows a card that creeps upwards knows what they press.
 *
 * `AnswerButton` does this by itself, for what its entry says. What else the user answers for, such as the chosen
 * means of payment, goes into its prop `about`. `useRowDecision` is for the rows of a list. Any other asks first:
 *
 *     const { ref, accepts } = usePressGuard({ about: proposal });
 *     <Button ref={ref} onClick={(event) => accepts(event) && publish()}>
 *
 * Keyboards and screen readers press what has the focus, wherever it stands, so for them only a change of content
 * counts. The button is never disabled meanwhile: a reader would say so after each scroll.
 */
import { autoUpdate } from '@floating-ui/dom';
import { type MouseEvent, useLayoutEffect, useState } from 'react';
import type { Handle } from '../clock.ts';
import { structuralEquals } from '../resources/structuralEquals.ts';
import { createDelayPolicy } from '../timing/delay.ts';

const STILL_MS = 500;
/** Within this time, scrolling comes to rest, and what a press closes has gone. */
const SETTLED_MS = 1000;

const stillness = createDelayPolicy({ name: 'press-stillness', delayMs: STILL_MS });

export interface Shown {
  /** All that the user answers for, as plain data. */
  about: unknown;
  /** For a row of a list through which people scroll and press: they know what their own wheel brings. */
  isListed?: boolean;
}

export interface PressGuard {
  ref(button: HTMLButtonElement | null): (() => void) | undefined;
  /** Whether the press counts. One that doesn't submits no form either. An item of the button's menu has no event. */
  accepts(press?: MouseEvent): boolean;
}

export function usePressGuard({ about, isListed = false }: Shown): PressGuard {
  const [watch] = useState(() => createWatch(about, isListed));
  useLayoutEffect(() => watch.show(about), [watch, about]);
  return watch;
}

function createWatch(first: unknown, isListed: boolean) {
  let shown = first;
  let button: HTMLButtonElement | null = null;
  let place: readonly number[] = [];
  const recent = new Map<'content' | 'place', Handle>();
  let enteredAtMs = Infinity;
  let scrolledAtMs = -Infinity;
  let pressedAtMs = -Infinity;
  /**
   * Something over the button, such as a dialog, has gone by itself, and a mouse that lies still is on the button now.
   */
  let isUncovered = false;

  // Journeys wait until the mark has gone (`e2e/harness/requestCards.ts`).
  const mark = () => button?.toggleAttribute('data-settling', recent.size > 0);
  function note(change: 'content' | 'place') {
    const settle = () => {
      recent.delete(change);
      mark();
    };
    recent.get(change)?.dispose();
    recent.set(change, stillness.arm(settle));
    mark();
  }
  function look() {
    const now = button ? placeOf(button) : place;
    if (now.every((value, index) => Math.abs(value - (place[index] ?? Infinity)) <= 1)) return;
    place = now;
    if (!isListed || performance.now() - scrolledAtMs > SETTLED_MS) note('place');
  }
  return {
    accepts(press?: MouseEvent) {
      look();
      const isByPointer = press !== undefined && press.detail > 0;
      const hasRested = performance.now() - enteredAtMs > STILL_MS;
      const isStill = !recent.has('place') && !isUncovered;
      if (!recent.has('content') && (!isByPointer || hasRested || isStill)) return true;
      press?.preventDefault();
      return false;
    },
    show(about: unknown) {
      if (structuralEquals(shown, about)) return;
      shown = about;
      note('content');
    },
    ref(element: HTMLButtonElement | null) {
      if (!element) return;
      button = element;
      const watching = new AbortController();
      const { signal } = watching;
      const stop = autoUpdate(element, null, look);
      // `autoUpdate` notices up to a second late that a button has come into the window, be it at once, when a row
      // above it goes, or slowly, as on a sheet that slides in.
      const sight = new IntersectionObserver(look);
      sight.observe(element);
      document.addEventListener('transitionend', look, { signal });
      // A press that comes too early holds a row in the chat in place, so that the next one can hit.
      const notePress = () => {
        look();
        pressedAtMs = performance.now();
        // What moves after a press may do so because a row has gone, and not because of the wheel.
        scrolledAtMs = -Infinity;
      };
      document.addEventListener('pointerdown', notePress, { signal, capture: true });
      const noteWheel = () => (scrolledAtMs = performance.now());
      document.addEventListener('wheel', noteWheel, { signal, passive: true });
      let entry = 0;
      const enter = ({ timeStamp, pointerType }: PointerEvent) => {
        enteredAtMs = performance.now();
        entry = timeStamp;
        // The buttons of a list may only show once the mouse is on their row.
        isUncovered = pointerType === 'mouse' && !isListed && enteredAtMs - pressedAtMs > SETTLED_MS;
      };
      // When the mouse itself is moved onto the button, it enters and moves with the same time stamp. When it only
      // follows a pen, it doesn't.
      const move = ({ timeStamp, pointerType }: PointerEvent) => {
        if (timeStamp === entry || pointerType === 'pen') isUncovered = false;
      };
      element.addEventListener('pointerenter', enter, { signal });
      for (const type of ['pointermove', 'pointerdown'] as const)
        element.addEventListener(type, move, { signal });
      element.addEventListener('pointerleave', () => (enteredAtMs = Infinity), { signal });
      return () => {
        stop();
        sight.disconnect();
        watching.abort();
        for (const timer of recent.values()) timer.dispose();
        recent.clear();
        button = null;
        place = [];
      };
    },
  };
}

/** The centre and the size in the layout, which stay while the button is pressed and shrinks a little. */
function placeOf(button: HTMLButtonElement): number[] {
  const { x, y, width, height } = button.getBoundingClientRect();
  return [x + width / 2, y + height / 2, button.offsetWidth, button.offsetHeight];
}
