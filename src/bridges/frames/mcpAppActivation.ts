import { APP_ACTIVATION_NOTICE, APP_DOCUMENT_NOTICE } from '../../foundation/frames/mcpAppNotices.ts';

/**
 * Runs first in the document of a connector's app, and tells the page of each touch of the user's. The app shares this
 * world: so the key is gone from the document before its own code runs, and nothing that it can replace is used.
 */
declare const options: { activationKey: string };

const { activationKey: key } = options;
const { apply, getOwnPropertyDescriptor } = Reflect;
const getterOf = (owner: object, name: string) => getOwnPropertyDescriptor(owner, name)!.get!;

const post = parent.postMessage.bind(parent) as (message: unknown, target: string) => void;
const { userActivation } = navigator;
const isActiveOf = getterOf(UserActivation.prototype, 'isActive');
const keyOf = getterOf(KeyboardEvent.prototype, 'key');
const timeStampOf = getterOf(Event.prototype, 'timeStamp');
const { now } = Date;
const elapsed = performance.now.bind(performance);

/** Keys that people press without asking for anything. A record without a prototype, which the app can't reach. */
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

post({ jsonrpc: '2.0', method: APP_DOCUMENT_NOTICE }, '*');

function report(event: Event): void {
  if (!event.isTrusted || !apply(isActiveOf, userActivation, [])) return;
  // Time stamps stand still while the computer sleeps, so only their distance tells anything.
  const activatedAtMs = now() - (elapsed() - apply(timeStampOf, event, []));
  post({ jsonrpc: '2.0', method: APP_ACTIVATION_NOTICE, params: { key, activatedAtMs } }, '*');
}

const first = { capture: true, passive: true };
addEventListener('pointerdown', report, first);
addEventListener('pointerup', report, first);
addEventListener('keydown', (event) => idle[apply(keyOf, event, []) as string] || report(event), first);

document.currentScript!.remove();
