import { apply, getterOf } from './natives.ts';

const { userActivation } = navigator;
const isActiveOf = getterOf(UserActivation.prototype, 'isActive');
const timeStampOf = getterOf(Event.prototype, 'timeStamp');
const detailOf = getterOf(UIEvent.prototype, 'detail');
const keyOf = getterOf(KeyboardEvent.prototype, 'key');
const isRepeatOf = getterOf(KeyboardEvent.prototype, 'repeat');
const { now } = Date;
const elapsed = performance.now.bind(performance);

/** Keys that people press without asking for anything. A record without a prototype, which the content can't reach. */
const idle = Object.assign(
  Object.create(null) as Record<string, true>,
  {
    Escape: true,
    Tab: true,
    Shift: true,
    Control: true,
    Alt: true,
    AltGraph: true,
    Meta: true,
    CapsLock: true,
    NumLock: true,
    ScrollLock: true,
    Fn: true,
    Dead: true,
  } as const,
);

/** A press and its click are one touch. Assistive technology clicks without a press. */
const SAME_TOUCH_MS = 1000;

/** Tells of each touch of the user's once, and when it was. */
export function onUserTouch(tell: (activatedAtMs: number) => void): void {
  let toldAt = -Infinity;
  let isPressTold = false;
  const report = (event: Event): boolean => {
    if (!event.isTrusted || !apply(isActiveOf, userActivation, [])) return false;
    toldAt = apply(timeStampOf, event, []) as number;
    // Time stamps stand still while the computer sleeps, so only the difference between two of them tells anything.
    tell(now() - (elapsed() - toldAt));
    return true;
  };
  const first = { capture: true, passive: true };
  addEventListener('pointerdown', (event) => void (isPressTold = report(event)), first);
  // A finger counts once it has left the screen.
  addEventListener('pointerup', (event) => void (isPressTold ||= report(event)), first);
  addEventListener(
    'keydown',
    (event) => {
      if (!idle[apply(keyOf, event, []) as string] && !apply(isRepeatOf, event, [])) report(event);
    },
    first,
  );
  addEventListener(
    'click',
    (event) => {
      const isAlone = (apply(timeStampOf, event, []) as number) - toldAt > SAME_TOUCH_MS;
      if (isAlone && apply(detailOf, event, []) === 0) report(event);
    },
    first,
  );
}
