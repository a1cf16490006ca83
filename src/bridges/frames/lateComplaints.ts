import { apply, type Method, methodOf } from './natives.ts';

const preventDefault = methodOf(Event.prototype, 'preventDefault');
const listen = methodOf(EventTarget.prototype, 'addEventListener');
const elapsed = performance.now.bind(performance);

/** Enough for a form that checks itself when its button is pressed. */
const AT_ONCE_MS = 300;
let touchedAtMs = -Infinity;

const noteTouch = ({ isTrusted }: Event) => {
  if (isTrusted) touchedAtMs = elapsed();
};
for (const name of ['pointerup', 'keydown', 'click'])
  addEventListener(name, noteTouch, { capture: true, passive: true });

const isLate = () => elapsed() - touchedAtMs > AT_ONCE_MS;
function refuse(event: Event): void {
  if (isLate()) apply(preventDefault, event, []);
}

// Nobody hears of a shadow root that markup has declared.
for (const { prototype } of [
  HTMLFormElement,
  HTMLInputElement,
  HTMLTextAreaElement,
  HTMLSelectElement,
  HTMLButtonElement,
  ElementInternals,
]) {
  const [report, check] = [methodOf(prototype, 'reportValidity'), methodOf(prototype, 'checkValidity')];
  const value: Method = function (this: unknown) {
    return apply(isLate() ? check : report, this, []);
  };
  Object.defineProperty(prototype, 'reportValidity', { value, writable: true, configurable: true });
}

/**
 * Lets the browser complain about a form only at the user's own press there. Such a message, shown again and again while
 * its frame leaves the view, ends the process of the whole window.
 */
export function refuseLateComplaints(root: Window | ShadowRoot): void {
  // These events end at their shadow root.
  apply(listen, root, ['invalid', refuse, true] as never[]);
}
