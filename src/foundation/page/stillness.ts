/**
 * Bots can move, replace and change what the user is about to press. So a button that allows, sends, publishes or
 * pays takes a press only once it has stood still, with the same content, for half a second. Or once a pointer has
 * rested on it for as long: whoever follows a card that creeps upwards knows what they press.
 *
 * What lies over a button can go as well, by a Bot's doing too: a page, a dialog, a toast. So the half second also
 * begins when the button is uncovered, and a press doesn't count that goes on a series of clicks begun elsewhere.
 *
 * `AnswerButton` does this by itself, for what its entry says. What else the user answers for, such as the chosen
 * means of payment, goes into its prop `about`. `useRowDecision` is for the rows of a list. Any other asks first:
 *
 *     const { ref, accepts } = useStillness({ about: proposal });
 *     <Button ref={ref} onClick={(event) => accepts(event) && publish()}>
 *
 * Keyboards and screen readers press what has the focus, wherever it stands, so for them only a change of content
 * counts. The button is never disabled meanwhile: a reader would say so after each scroll.
 */
import { autoUpdate } from '@floating-ui/dom';
import { type MouseEvent, useLayoutEffect, useState } from 'react';
import { type Handle, realClock } from '../clock.ts';
import { structuralEquals } from '../resources/structuralEquals.ts';

const STILL_MS = 500;
/** Browsers count clicks as a series while each press begins within half a second. A click comes with its release. */
const SERIES_PAUSE_MS = 1000;
/**
 * Shortly after a pen has moved or pressed, browsers let a mouse enter what lies there, which nobody has moved. And a
 * button that only shows while the mouse is on its row comes to a mouse that has just been moved there.
 */
const ECHO_MS = 200;
/** What the wheel moves comes to rest, and under the pointer, within this time. */
const SCROLL_MS = 1000;
/** What lies behind a dialog is marked so. */
const COVERED = '[inert], [aria-hidden="true"]';

export interface Shown {
  /** All that the user answers for, as plain data. */
  about: unknown;
  /** Called as a press begins that comes too early, so that the next one can hit. */
  keepInPlace?(): void;
  /** For a row of a list through which people scroll and press: they know what their own wheel brings. */
  isListed?: boolean;
}

export interface Stillness {
  ref(button: HTMLButtonElement | null): (() => void) | undefined;
  /** Whether the press counts. One that doesn't submits no form either. An item of the button's menu has no event. */
  accepts(press?: MouseEvent): boolean;
}

export function useStillness({ about, keepInPlace, isListed = false }: Shown): Stillness {
  const [watch] = useState(() => createWatch(about, isListed));
  useLayoutEffect(() => watch.show(about), [watch, about]);
  useLayoutEffect(() => watch.keepBy(keepInPlace));
  return {
    ref: watch.ref,
    accepts(press) {
      if (watch.takes(press)) return true;
      press?.preventDefault();
      keepInPlace?.();
      return false;
    },
  };
}

const isByPointer = ({ detail: clicks }: MouseEvent) => clicks > 0;

/** `pointer`: the button came to a pointer that lay still, as what lay between them has gone. */
type Change = 'content' | 'place' | 'pointer';

/** The time that a pointer has been on the button. */
interface Rest {
  hasRested: boolean;
  timer: Handle;
  beganAtMs: number;
}

function createWatch(first: unknown, isListed: boolean) {
  let shown = first;
  let keepInPlace: Shown['keepInPlace'];
  let button: HTMLButtonElement | null = null;
  let place: readonly number[] = [];
  const recent = new Map<Change, Handle>();
  let resting: Rest | null = null;
  let ledHereAtMs = -Infinity;
  let scrolledAtMs = -Infinity;
  /** The last click that came here. */
  let last = { clicks: 0, atMs: -Infinity };

  // Journeys wait until the mark has gone (`e2e/harness/requestCards.ts`).
  const mark = () => button?.toggleAttribute('data-settling', recent.size > 0);
  function note(change: Change) {
    if (change !== 'content' && isListed && performance.now() - scrolledAtMs < SCROLL_MS) return;
    recent.get(change)?.dispose();
    recent.set(
      change,
      realClock.schedule(STILL_MS, () => settle(change)),
    );
    mark();
  }
  function settle(change: Change) {
    recent.get(change)?.dispose();
    recent.delete(change);
    mark();
  }
  function look() {
    if (!button) return;
    const now = placeOf(button);
    if (now.every((value, index) => Math.abs(value - (place[index] ?? Infinity)) <= 1)) return;
    place = now;
    note('place');
  }
  const beganElsewhere = ({ detail: clicks, timeStamp }: MouseEvent) => {
    const goesOn = clicks <= last.clicks + 1 && timeStamp - last.atMs <= SERIES_PAUSE_MS;
    if (clicks > 1 && !goesOn) return true;
    last = { clicks, atMs: timeStamp };
    return false;
  };
  const takesClick = (click: MouseEvent) =>
    !beganElsewhere(click) && (resting?.hasRested || !(recent.has('place') || recent.has('pointer')));
  const takes = (press?: MouseEvent) => {
    look();
    return (!press || !isByPointer(press) || takesClick(press)) && !recent.has('content');
  };
  const endRest = () => {
    resting?.timer.dispose();
    resting = null;
    settle('pointer');
  };
  const beginRest = ({ timeStamp, pointerType }: PointerEvent) => {
    endRest();
    const rest: Rest = {
      hasRested: false,
      timer: realClock.schedule(STILL_MS, () => (rest.hasRested = true)),
      beganAtMs: timeStamp,
    };
    resting = rest;
    if (pointerType !== 'touch' && timeStamp - ledHereAtMs > ECHO_MS) note('pointer');
  };
  // A mouse that is moved onto the button enters it and moves in one. When it lies still, the button has come to it.
  const noteMove = ({ timeStamp, pointerType }: PointerEvent) => {
    if (pointerType === 'pen') ledHereAtMs = timeStamp;
    if (resting?.beganAtMs === timeStamp) settle('pointer');
  };
  const noteMoveOnRow = ({ timeStamp }: Event) => {
    ledHereAtMs = timeStamp;
  };
  // On a busy page, the mouse enters so late after the pen's move that its press has come in between.
  const notePress = (press: PointerEvent) => press.pointerType === 'pen' && noteMove(press);
  const noteWheel = ({ timeStamp }: Event) => {
    scrolledAtMs = timeStamp;
  };
  // What moves from then on may do so since a row has gone.
  const forgetWheel = () => {
    scrolledAtMs = -Infinity;
  };
  return {
    takes,
    keepBy(given: Shown['keepInPlace']) {
      keepInPlace = given;
    },
    show(about: unknown) {
      if (structuralEquals(shown, about)) return;
      shown = about;
      note('content');
    },
    ref(element: HTMLButtonElement | null) {
      if (!element) return;
      button = element;
      const stop = autoUpdate(element, null, look);
      // `autoUpdate` notices up to a second late that a button has come from beyond the window: at once, as a row above
      // it went, or slowly, as on a sheet that slides in.
      const sight = new IntersectionObserver(look);
      sight.observe(element);
      const onSlid = ({ target: moved }: Event) => moved instanceof Node && moved.contains(element) && look();
      document.addEventListener('transitionend', onSlid);
      document.addEventListener('wheel', noteWheel, { passive: true });
      document.addEventListener('pointerdown', forgetWheel);
      // The pointer may have been in a frame, of which this page hears nothing.
      const isCovered = () => element.closest(COVERED) !== null;
      let wasCovered = isCovered();
      const covers = new MutationObserver(() => {
        if (wasCovered && !isCovered()) {
          endRest();
          note('place');
        }
        wasCovered = isCovered();
      });
      covers.observe(document, { subtree: true, attributeFilter: ['inert', 'aria-hidden'] });
      // While text streams in below, the button would always be gone before the press is a click, or just missed.
      const target = element.closest('.tamb-row') ?? element;
      const onPointerDown = () => {
        look();
        if (recent.size > 0) keepInPlace?.();
      };
      target.addEventListener('pointerdown', onPointerDown);
      const row = isListed ? element.parentElement : null;
      row?.addEventListener('pointermove', noteMoveOnRow);
      element.addEventListener('pointerenter', beginRest);
      element.addEventListener('pointermove', noteMove);
      element.addEventListener('pointerdown', notePress);
      element.addEventListener('pointerleave', endRest);
      return () => {
        stop();
        sight.disconnect();
        document.removeEventListener('transitionend', onSlid);
        document.removeEventListener('wheel', noteWheel);
        document.removeEventListener('pointerdown', forgetWheel);
        covers.disconnect();
        target.removeEventListener('pointerdown', onPointerDown);
        row?.removeEventListener('pointermove', noteMoveOnRow);
        element.removeEventListener('pointerenter', beginRest);
        element.removeEventListener('pointermove', noteMove);
        element.removeEventListener('pointerdown', notePress);
        element.removeEventListener('pointerleave', endRest);
        endRest();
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
