import { apply, getterOf, methodOf } from './natives.ts';

const { userActivation } = navigator;
const isActiveOf = getterOf(UserActivation.prototype, 'isActive');
const preventDefault = methodOf(Event.prototype, 'preventDefault');
const listen = methodOf(EventTarget.prototype, 'addEventListener');

function refuse(event: Event): void {
  if (!apply(isActiveOf, userActivation, [])) apply(preventDefault, event, []);
}

/**
 * Lets the browser complain about a form only soon after the user has done something there. Such a message, shown again
 * and again while its frame leaves the view, ends the frame's process: a form that insists would lose its contents. The
 * window has a process of its own, so content that gets around this harms only itself.
 */
export function refuseLateFormErrors(root: Window | ShadowRoot): void {
  // These events end at their shadow root.
  apply(listen, root, ['invalid', refuse, true] as never[]);
}
