import { isInCoveredRegion } from './coveredRegions.ts';
import { shareInstall } from './sharedInstall.ts';

/** Keeps scripts from moving the focus into a covered region. */
export const installCoveredFocusGuards: () => () => void = shareInstall(() => {
  const removals = [
    guard(HTMLElement.prototype, 'focus', () => {}),
    guard(SVGElement.prototype, 'focus', () => {}),
    guard(HTMLInputElement.prototype, 'select', selectWithoutFocus),
    guard(HTMLTextAreaElement.prototype, 'select', selectWithoutFocus),
  ];
  return () => {
    for (const remove of removals) remove();
  };
});

/** Runs `instead` for elements in a covered region, and the method itself for all others. */
function guard<E extends Element, Name extends keyof E & string>(
  prototype: E,
  name: Name,
  instead: (element: E) => void,
): () => void {
  const original = Object.getOwnPropertyDescriptor(prototype, name);
  const method = prototype[name] as (...args: unknown[]) => void;
  function guarded(this: E, ...args: unknown[]) {
    if (isInCoveredRegion(this)) instead(this);
    else method.apply(this, args);
  }
  Object.defineProperty(prototype, name, { configurable: true, writable: true, value: guarded });
  return () => {
    if (original) Object.defineProperty(prototype, name, original);
    else delete prototype[name];
  };
}

/** Fields such as numbers and dates have no selection. */
function selectWithoutFocus(field: HTMLInputElement | HTMLTextAreaElement): void {
  if (field.selectionStart !== null) field.setSelectionRange(0, field.value.length);
}
