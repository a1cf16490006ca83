import { isComposingKey } from '../input/composingKey.ts';
import { isTextField } from '../input/textFields.ts';
import { isEarlyPress } from './earlyPress.ts';

/** What users take for one control, even when its icon changes. */
const CONTROL = `a, button, input, select, textarea, label, summary, video, [role="button"], [role="link"], [role="tab"],
  [role^="menuitem"], [role="option"], [role="treeitem"], [role="checkbox"], [role="radio"], [role="switch"]`;
/** Quick presses of "Next", "+" or "Undo" are all meant. The mark may also stand on a group of such buttons. */
const STEP = '[data-step], [data-step] *, input[type="range"]';
const CHOICE = '[role="option"], [role^="menuitem"]';

/** Users who press again because nothing seems to happen do so within this time. */
const AGAIN_MS = 1500;
/** Nobody can look at what has come up and then press it in less time. */
const LOOK_MS = 600;
/** Double clicks are quicker. Switching something on and off again, or clearing files away one by one, is slower. */
const DOUBLE_MS = 500;
const SAME_PLACE_PX = { mouse: 3, finger: 20 };

interface Press {
  by: 'pointer' | 'Enter' | ' ';
  /** Null for plain text, and for what lies around a dialog. */
  control: Element | null;
  parent: Element | null;
  isStep: boolean;
  /**
   * Whether the control has acted on a press of the pointer. Disabled controls don't, nor do those that have just come
   * or moved, nor those beside an open menu.
   */
  isTaken: boolean;
  /** Only for a press by pointer. */
  began: PointerEvent | undefined;
}

/**
 * Many people press again when nothing seems to come. For a second and a half after a press, and after whatever has come
 * up there since, one more at the same place or by the same key counts only for what is the same control to a person
 * (`data-toggles`), from step to step (`data-step`), for what changes nothing (`data-only-shows`), or to open a list
 * again. Another key, typing, the wheel or a press elsewhere ends that.
 *
 * Many people also double-click everything, or hold a key down, and mean it once. So then only steps take more.
 *
 * What is closing takes no press, and at first neither does what has come up unasked (`earlyPress.ts`).
 */
export function refuseSecondPresses(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  /** The latest press that counted. */
  let first: Press | null = null;
  /** When that press was, or when something else has come up there since. */
  let sinceMs = 0;
  /** When the latest press was, counted or not. */
  let latestMs = 0;
  /** Holds until the next press begins. */
  let isRefused = false;

  const forget = () => {
    first = null;
  };
  const takes = (press: Press, atMs: number): boolean => {
    if (!first || first.by !== press.by || (press.began && isElsewhere(first, press.began))) return true;
    const pauseMs = atMs - latestMs;
    const isSame = isOfOneControl(first, press);
    if (press.began && pauseMs < DOUBLE_MS) return isSame && (press.isStep || !first.isTaken);
    if (isSame || (first.isStep && press.isStep) || press.control?.matches('[data-only-shows]')) return true;
    if (first.control?.matches(CHOICE) && press.control?.matches('[aria-haspopup]')) return true;
    // A user who has pressed beside all controls isn't waiting for anything.
    return pauseMs >= LOOK_MS && (!first.control || atMs - sinceMs > AGAIN_MS);
  };
  const begin = (event: Event, press: Press, isFree: boolean) => {
    isRefused = isGone(event) || isEarlyPress(event) || (!isFree && !takes(press, event.timeStamp));
    latestMs = event.timeStamp;
    if (isRefused) return;
    first = press;
    sinceMs = latestMs;
  };

  const onPointerDown = (event: PointerEvent) => {
    isRefused = false;
    if (event.button !== 0) return forget();
    const control = pressedElement(event)?.closest(CONTROL) ?? null;
    // In a field, a press only places the caret or selects a word.
    begin(event, pressOf('pointer', control, event), isTextField(event.target));
    // A menu or a picture that the first press has opened may close as soon as another press begins beside it. On the
    // same control, a press may begin to drag something.
    if (isRefused && (control !== first?.control || isOnBackdrop(event))) event.stopPropagation();
  };
  const onMouse = (event: MouseEvent) => {
    // Screen readers and our own code click without a pointer.
    if (event.button !== 0 || event.detail === 0) return;
    if (isRefused) {
      // The focus stays where the first press has left it: in the text that a toolbar is for, or in what has opened.
      event.preventDefault();
      event.stopPropagation();
    } else if (event.type === 'click' && first?.began && !isOnBackdrop(event))
      first.isTaken = first.control?.matches(':not([data-settling])') ?? false;
  };
  // A mouse that lies still enters what comes up under it.
  const onPointerOver = (event: PointerEvent) => {
    if (!first?.began || event.pointerType !== 'mouse') return;
    if (isElsewhere(first, event)) forget();
    else sinceMs = event.timeStamp;
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const { key, target, timeStamp } = event;
    // Browsers that fill a form send plain events, without a key.
    if (!(event instanceof KeyboardEvent) || event.getModifierState(key)) return;
    isRefused = false;
    const by = !isComposingKey(event) && target instanceof Element ? pressKeyOf(key, target) : null;
    if (!by) return forget();
    const control = target as Element;
    if (event.repeat) {
      latestMs = timeStamp;
      // A user who holds Enter in a text field means each line.
      isRefused = !isTextField(control) || (first !== null && first.control !== control);
    } else begin(event, pressOf(by, control), isTextField(control) && isFieldInSight(first?.control));
    if (isRefused) refuseKey(event);
  };
  // Some controls answer the space bar as it is let go.
  const onKeyUp = (event: KeyboardEvent) => isRefused && event.key === ' ' && refuseKey(event);
  // Screen readers keep the keys by which their users go on, and move the focus themselves. To tell their moves from
  // ours: between two listeners, a microtask only runs if no script of ours has moved the focus.
  let isMovedByUs = false;
  const beforeFocus = () => {
    isMovedByUs = true;
    queueMicrotask(() => (isMovedByUs = false));
  };
  const onFocus = ({ timeStamp }: FocusEvent) => {
    if (!first || first.began) return;
    if (isMovedByUs) sinceMs = timeStamp;
    else forget();
  };

  addEventListener('pointerdown', onPointerDown, options);
  for (const type of ['mousedown', 'mouseup', 'click', 'dblclick'] as const)
    addEventListener(type, onMouse, options);
  addEventListener('pointerover', onPointerOver, options);
  addEventListener('keydown', onKeyDown, options);
  addEventListener('keyup', onKeyUp, options);
  addEventListener('focusin', beforeFocus, options);
  addEventListener('focusin', onFocus, options);
  addEventListener('input', ({ target }) => isTextField(target) && forget(), options);
  addEventListener('wheel', forget, { ...options, passive: true });
  // A finger has scrolled, or something is being dragged.
  addEventListener('pointercancel', forget, options);
  // The user looks at another program.
  addEventListener('blur', forget, { signal: ended.signal });
  return () => ended.abort();
}

/** A popup that was left still fades out, with the focus in it. */
const isGone = ({ target }: Event) => target instanceof Element && target.closest('[data-closed]') !== null;

const pressOf = (by: Press['by'], control: Element | null, began?: PointerEvent): Press => ({
  ...{ by, control, began },
  parent: control?.parentElement ?? null,
  isStep: control?.matches(STEP) ?? false,
  isTaken: control?.matches('[aria-haspopup][aria-expanded="true"]') ?? false,
});

function isElsewhere({ began: from }: Press, to: PointerEvent): boolean {
  const movedPx = from ? Math.hypot(to.screenX - from.screenX, to.screenY - from.screenY) : 0;
  return movedPx >= SAME_PLACE_PX[to.pointerType === 'mouse' ? 'mouse' : 'finger'];
}

/**
 * An open menu keeps everything around it from answering, but users still press what they see there, and then press it
 * again.
 */
function pressedElement(event: PointerEvent): Element | undefined {
  if (isOnBackdrop(event)) return document.elementsFromPoint(event.clientX, event.clientY)[1];
  return event.target instanceof Element ? event.target : undefined;
}

const isOnBackdrop = ({ target }: Event) => target instanceof Element && target.matches('.ui-menu-backdrop');

function isOfOneControl(first: Press, next: Press): boolean {
  // To users, a control that was drawn anew in the same place, with the same name, is still the same.
  const isDrawnAnew =
    first.control?.isConnected === false && first.parent === next.parent && nameOf(first) === nameOf(next);
  // The button that closes a pane may lie where the one that opened it was. Both name the pane.
  const toggled = first.control?.getAttribute('data-toggles');
  const isToggle = toggled != null && toggled === next.control?.getAttribute('data-toggles');
  // A button that was a step until now would do something else, such as remove the last piece.
  return (first.control === next.control || isDrawnAnew || isToggle) && (!first.isStep || next.isStep);
}

const nameOf = ({ control }: Press) => control?.getAttribute('aria-label') ?? control?.textContent;

/** Null for a key that presses nothing there: the space bar writes in a field, and scrolls a text. */
function pressKeyOf(key: string, target: Element): 'Enter' | ' ' | null {
  if (key === 'Enter') return key;
  return key === ' ' && target.matches(CONTROL) && !isTextField(target) ? key : null;
}

/** A user who goes on from a page's title to its text sees where they are, and means each line. */
const isFieldInSight = (element: Element | null | undefined) =>
  isTextField(element ?? null) && element?.isConnected === true && !element.closest('[data-closed]');

function refuseKey(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
