import { isTextField } from './isWriting.ts';

/** What a person takes for one thing to press, also when its icon changes. */
const CONTROL = `a, button, input, select, textarea, label, summary, video, [role="button"], [role="link"], [role="tab"],
  [role^="menuitem"], [role="option"], [role="treeitem"], [role="checkbox"], [role="radio"], [role="switch"]`;
/**
 * Whoever presses "Next", "+" or "Undo" quickly means each press, and whoever takes hold of a slider again. The mark may
 * also stand on a group of such buttons.
 */
const STEP = '[data-step], [data-step] *, input[type="range"]';
/** The button of an open menu. */
const OPENER = '[aria-haspopup][aria-expanded="true"]';
/** Here, a double click also chooses a word. */
const READABLE = 'a, summary, [role="treeitem"]';
/** Browsers count as far, and then begin anew. */
const MOST_PRESSES = 3;
/** They count a press to the series if it comes as soon and as near, but don't say so yet as it begins. */
const SERIES_PAUSE_MS = 500;
const SERIES_PX = { mouse: 3, finger: 20 };
/** Who presses a step again and again looks at what it shows in between. */
const STEPPING_PAUSE_MS = 2000;

interface Press {
  /** Null for plain text, and for what lies around a dialog. */
  control: Element | null;
  place: Element | null;
  /**
   * A disabled control takes no click, and one that has just come or moved refuses it. Beside an open menu a click only
   * closes that, which none but its own button stands for.
   */
  isTaken: boolean;
  began: PointerEvent;
  /** Its place in the series, from 1. */
  count: number;
  /** The control is marked as one that steps, or was so earlier in the series. */
  isStepping: boolean;
  /** The latest press on a step, this one included, while the hand rests there. */
  step: Press | undefined;
  /** The window has moved under the hand, as does that of a Bot on the desktop. Browsers count anew then. */
  isOnMovedWindow: boolean;
}

/**
 * Many people double-click everything, and mean it once. So the later presses of a double or triple click do nothing:
 * neither on the control that took the first one, unless it is marked by `data-step`, nor on what has come under
 * the pointer in its place. Browsers count them by time and place alone, and begin anew when the hand has moved by 3
 * pixels. What comes in the place of a step takes no press for longer, as people step on more slowly.
 */
export function answerSeriesOnce(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  /** The latest one first. Of a press on a disabled button, pages hear only the beginning. */
  let presses: Press[] = [];

  /** What the latest press is to its series, of which it is the `count`th. */
  const meaningOf = (count: number): 'one-more' | 'again' | 'elsewhere' => {
    const [last] = presses;
    const first = presses[count - 1];
    if (!last || !first) return 'one-more';
    // "See more" goes at the end of a list, and a card comes under the hand.
    if (last.step && last.step.control !== last.control && nameOf(last.step) !== nameOf(last))
      return 'elsewhere';
    if (!isOfOneControl(first, last)) return 'elsewhere';
    if (last.control?.matches(STEP)) return 'one-more';
    // What has stepped until now would do something else, such as remove the last piece.
    return last.isStepping || presses.slice(1, count).some(({ isTaken }) => isTaken) ? 'again' : 'one-more';
  };
  const onPointerDown = (event: PointerEvent) => {
    const control = pressedElement(event)?.closest(CONTROL) ?? null;
    const [before] = presses;
    const earlier = before && isWithin(SERIES_PAUSE_MS, before.began, event) ? before : undefined;
    const count = earlier ? (earlier.count % MOST_PRESSES) + 1 : 1;
    const isOnMovedWindow =
      earlier !== undefined &&
      (earlier.isOnMovedWindow || movedPx(earlier.began, event, 'client') >= mostPxOf(event));
    const isStepping = control?.matches(STEP) || (earlier?.control === control && earlier.isStepping);
    const place = control?.parentElement ?? null;
    const isTaken = control?.matches(OPENER) ?? false;
    const press: Press = {
      control,
      place,
      isTaken,
      began: event,
      count,
      isStepping,
      step: before?.step && isWithin(STEPPING_PAUSE_MS, before.step.began, event) ? before.step : undefined,
      isOnMovedWindow,
    };
    if (control?.matches(STEP)) press.step = press;
    presses = [press, ...presses].slice(0, MOST_PRESSES);
    const meaning = meaningOf(count);
    // What the first press has opened, such as a menu or a picture, may close as soon as one begins beside it.
    const wouldClose = meaning === 'elsewhere' ? !isTextField(event.target) : isOnBackdrop(event);
    if (meaning !== 'one-more' && wouldClose) event.stopPropagation();
  };
  const onMouse = (event: MouseEvent) => {
    const [last] = presses;
    // Whoever goes back by a mouse's button for that goes on from wherever the pointer then is.
    if (event.button !== 0 || !last || event.detail === 0) return;
    const meaning = meaningOf(last.isOnMovedWindow ? last.count : event.detail);
    if (meaning === 'one-more') {
      if (event.type === 'click' && !isOnBackdrop(event))
        last.isTaken = last.control?.matches(':not([data-settling])') ?? false;
      return;
    }
    // Where somebody writes, a press only chooses a place or a word.
    if (isTextField(event.target)) return;
    // The focus stays where the first press has left it: in the text that a toolbar is for, or in what has opened.
    if (meaning === 'elsewhere' || event.type === 'click' || !last.control?.matches(READABLE))
      event.preventDefault();
    event.stopPropagation();
  };
  addEventListener('pointerdown', onPointerDown, options);
  for (const type of ['mousedown', 'mouseup', 'click', 'dblclick'] as const)
    addEventListener(type, onMouse, options);
  return () => ended.abort();
}

const mostPxOf = ({ pointerType }: PointerEvent) => SERIES_PX[pointerType === 'mouse' ? 'mouse' : 'finger'];

const movedPx = (from: PointerEvent, to: PointerEvent, on: 'client' | 'screen') =>
  Math.hypot(to[`${on}X`] - from[`${on}X`], to[`${on}Y`] - from[`${on}Y`]);

const isWithin = (pauseMs: number, before: PointerEvent, next: PointerEvent) =>
  next.button === before.button &&
  next.timeStamp - before.timeStamp <= pauseMs &&
  movedPx(before, next, 'screen') < mostPxOf(next);

/** A menu keeps what lies around it from answering, but a person sees it and presses it, and then again. */
function pressedElement(event: PointerEvent): Element | undefined {
  if (isOnBackdrop(event)) return document.elementsFromPoint(event.clientX, event.clientY)[1];
  return event.target instanceof Element ? event.target : undefined;
}

const isOnBackdrop = ({ target }: Event) => target instanceof Element && target.matches('.ui-menu-backdrop');

/** One that was drawn anew in the same place, with the same name, is still the same to a person. */
const isOfOneControl = (first: Press, last: Press) =>
  first.control === last.control ||
  (first.control?.isConnected === false && first.place === last.place && nameOf(first) === nameOf(last));

const nameOf = ({ control }: Press) => control?.getAttribute('aria-label') ?? control?.textContent;
