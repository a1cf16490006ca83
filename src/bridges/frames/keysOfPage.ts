import { apply, getterOf, methodOf } from './natives.ts';

const targetOf = getterOf(Event.prototype, 'target');
const prevent = methodOf(Event.prototype, 'preventDefault');
const closest = methodOf(Element.prototype, 'closest');
const hasFocus = document.hasFocus.bind(document);

const PRESSED = `a, button, summary, [role="button"],
  input:is([type="button"], [type="checkbox"], [type="radio"], [type="reset"], [type="submit"])`;

/**
 * Whoever presses a button here while the keys go to the page, maybe amid writing to a Bot, writes on there. Else the
 * button would take them, and each blank between two words press it again.
 */
export function leaveKeysToPage(): void {
  addEventListener(
    'mousedown',
    (event) => {
      if (!event.isTrusted || hasFocus()) return;
      const target = apply(targetOf, event, []);
      // The browser gives its focus to what is pressed, and to the frame around it, unless this is prevented.
      if (target instanceof Element && apply(closest, target, [PRESSED] as never)) apply(prevent, event, []);
    },
    true,
  );
}
