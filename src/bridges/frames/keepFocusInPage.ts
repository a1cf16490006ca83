import { preventDefaultLast } from '../../foundation/frames/preventDefaultLast.ts';
import { apply, getterOf, methodOf } from './natives.ts';

const targetOf = getterOf(Event.prototype, 'target');
const closest = methodOf(Element.prototype, 'closest');
const matches = methodOf(Element.prototype, 'matches');
const focus = methodOf(HTMLElement.prototype, 'focus');
const hasFocus = document.hasFocus.bind(document);

/** What can be dragged needs the browser's own answer to the press. */
const PRESSED = `:is(a, button, summary, [role="button"],
  input:is([type="button"], [type="checkbox"], [type="radio"], [type="reset"], [type="submit"])):not([draggable="true"])`;
/** A field may be in a card that can be pressed as a whole, and needs the keys itself. */
const FIELD = 'input, select, textarea, [contenteditable]';

/**
 * Somebody who presses a button here while typing in the page, perhaps to a Bot, goes on typing there. Otherwise the
 * button would take the keys, and each space between two words would press it again.
 */
export function keepFocusInPage(): void {
  let pressed: unknown = null;
  addEventListener(
    'mousedown',
    (event) => {
      pressed = null;
      if (!event.isTrusted || hasFocus()) return;
      const target = apply(targetOf, event, []);
      const control = target instanceof Element && apply(closest, target, [`${PRESSED}, ${FIELD}`] as never);
      if (!control || !apply(matches, control, [PRESSED] as never)) return;
      pressed = control;
      // The browser gives its focus to what is pressed, and to the frame around it, unless this is prevented.
      preventDefaultLast(event);
    },
    true,
  );
  // Nobody was writing, so the page gives the keys to the frame, and what was pressed gets them after all.
  const how = { preventScroll: true, focusVisible: false };
  addEventListener('focus', (event) => {
    if (event.isTrusted && pressed instanceof HTMLElement) apply(focus, pressed, [how] as never);
    pressed = null;
  });
}
