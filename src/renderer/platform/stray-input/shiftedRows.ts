const ROW = '[role="option"], [role^="menuitem"]';
const GESTURE = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'] as const;

/** Nobody sees that another row has come, and keeps back a press that is on its way, in much less. */
const SEEN_MS = 600;
/** Whoever presses again because nothing has come still means that row. */
const AGAIN_MS = 1500;
/** Whoever turns the wheel, or types what is looked for, brings the rows to the mouse, which may take a moment. */
const BROUGHT_MS = 1000;
/** A hand that presses is never quite still. */
const SAME_PLACE_PX = 3;

/**
 * An open list follows its button, such as that of a card in a chat in which the Bot writes on, and its rows come and go. One
 * that comes so to a mouse that lies still takes no press at first, since that is meant for the row that lay there before.
 */
export function refuseShiftedRows(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  let place = [-Infinity, -Infinity];
  let row: Element | null = null;
  let shift: { endsMs: number; place: number[]; isPressed?: true } | null = null;
  let wheeledAtMs = -Infinity;
  let typed: { atMs: number; place: number[] } | null = null;
  let isRefusing = false;

  const follow = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse') return;
    const { timeStamp, screenX, screenY } = event;
    const before = row;
    const isStill = screenX === place[0] && screenY === place[1];
    row = rowOf(event);
    place = [screenX, screenY];
    // Whoever has moved the mouse since typing is on a row by now, and what they look for may come late.
    if (typed && isApart(typed.place, place)) typed = null;
    if (shift && isApart(shift.place, place)) shift = null;
    const isBrought = timeStamp - Math.max(wheeledAtMs, typed?.atMs ?? -Infinity) < BROUGHT_MS;
    const isShifted = isStill && before && row && before !== row && !isBrought;
    if (isShifted) shift = { endsMs: timeStamp + SEEN_MS, place };
  };
  const onGesture = (event: MouseEvent) => {
    const { type, timeStamp, detail, button } = event;
    if (type === 'pointerdown') {
      // A finger that scrolls the list brings other rows to the mouse, too, and then taps one.
      const isByMouse = event instanceof PointerEvent && event.pointerType === 'mouse' && button === 0;
      isRefusing = isByMouse && shift !== null && timeStamp < shift.endsMs && rowOf(event) !== null;
      // Only once, or the row would never take anything from whoever goes on pressing.
      if (shift && isRefusing && !shift.isPressed)
        shift = { ...shift, endsMs: timeStamp + AGAIN_MS, isPressed: true };
    }
    // Keys and screen readers click without a pointer.
    if (!isRefusing || (type === 'click' && detail === 0)) return;
    event.preventDefault();
    event.stopPropagation();
  };

  for (const type of ['pointerover', 'pointermove'] as const) addEventListener(type, follow, options);
  for (const type of GESTURE) addEventListener(type, onGesture, options);
  addEventListener('wheel', ({ timeStamp }) => (wheeledAtMs = timeStamp), { ...options, passive: true });
  addEventListener('keydown', ({ timeStamp }) => (typed = { atMs: timeStamp, place }), options);
  return () => ended.abort();
}

const rowOf = ({ target }: Event) => (target instanceof Element ? target.closest(ROW) : null);

const isApart = ([x = 0, y = 0]: number[], [toX = 0, toY = 0]: number[]) =>
  Math.hypot(toX - x, toY - y) >= SAME_PLACE_PX;
