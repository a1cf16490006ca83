import { APP_ACTIVATION_NOTICE, APP_DOCUMENT_NOTICE } from '../../foundation/frames/mcpAppNotices.ts';
import { keepFocusInPage } from './keepFocusInPage.ts';
import { refuseLateFormErrors } from './lateFormErrors.ts';
import { apply } from './natives.ts';
import { passOnPageShortcuts } from './pageShortcuts.ts';
import { onUserTouch } from './userTouches.ts';

/**
 * Runs first in the document of a connector's app, and tells the page of each touch of the user's. The app shares this
 * world: so the key is gone from the document before its own code runs.
 */
declare const options: { activationKey: string };

const { activationKey: key } = options;
const post = parent.postMessage.bind(parent) as (message: unknown, target: string) => void;

post({ jsonrpc: '2.0', method: APP_DOCUMENT_NOTICE }, '*');
onUserTouch((activatedAtMs) =>
  post({ jsonrpc: '2.0', method: APP_ACTIVATION_NOTICE, params: { key, activatedAtMs } }, '*'),
);
passOnPageShortcuts();
keepFocusInPage();

refuseLateFormErrors(window);
const { attachShadow } = Element.prototype;
Element.prototype.attachShadow = function (init) {
  const root = apply(attachShadow, this, [init]);
  refuseLateFormErrors(root);
  return root;
};

document.currentScript!.remove();
