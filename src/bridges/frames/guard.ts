import type { GuardOptions } from '../../foundation/frames/frameGuard.ts';
import { isFrameScroll } from '../../foundation/frames/frameScroll.ts';
import { refuseLateFormErrors } from './lateFormErrors.ts';
import { apply, getterOf, type Method, methodOf } from './natives.ts';
import { createMarkupFilter } from './writtenMarkup.ts';

/** Runs in the document of a canvas or visualization, before any code of its own. */
declare const options: GuardOptions;

const { defineProperty, getOwnPropertyDescriptor } = Object;

/** Gives the method another body. What the browser doesn't have needs no guard. */
function replace(owner: object, name: string, bodyAround: (original: Method) => Method): void {
  const original = methodOf(owner, name);
  if (original)
    defineProperty(owner, name, { value: bodyAround(original), writable: true, configurable: true });
}

const post = parent.postMessage.bind(parent) as (message: unknown, target: string) => void;
const say = (what: string) => post({ type: `${options.messages}-frame-${what}` }, '*');

// First of all listeners, so that no content can keep the key from the app.
const keyOf = getterOf(KeyboardEvent.prototype, 'key');
addEventListener('keydown', (event) => apply(keyOf, event, []) === 'Escape' && say('escape'), true);

const page = parent;
const sourceOf = getterOf(MessageEvent.prototype, 'source');
const dataOf = getterOf(MessageEvent.prototype, 'data');
const scrollBy = methodOf(self, 'scrollBy');
addEventListener('message', (event) => {
  const data = apply(dataOf, event, []) as { type?: unknown } | null;
  if (apply(sourceOf, event, []) === page && isFrameScroll(data))
    apply(scrollBy, self, [{ top: data.topPx, behavior: 'instant' }]);
});

// A document that `open` or `write` begins anew loses every listener, the app's own too. That happens even while it
// loads, unless one of its own scripts is running.
const readyStateOf = getterOf(Document.prototype, 'readyState');
const currentScriptOf = getterOf(Document.prototype, 'currentScript');
const filterMarkup = createMarkupFilter();
for (const name of ['open', 'write', 'writeln'])
  replace(
    Document.prototype,
    name,
    (original) =>
      function (this: unknown, ...args: unknown[]) {
        const isWritten =
          apply(readyStateOf, this, []) === 'loading' && apply(currentScriptOf, this, []) !== null;
        if (!isWritten) return undefined;
        if (name === 'open') return apply(original, this, args);
        let markup = '';
        for (let index = 0; index < args.length; index += 1) markup += `${args[index] as string}`;
        return apply(original, this, [filterMarkup(markup)]);
      },
  );

const NESTED = 'iframe, frame, object, embed, fencedframe, portal';
const matches = methodOf(Element.prototype, 'matches');
const hasFocus = methodOf(Document.prototype, 'hasFocus');
const activeElementOf = getterOf(Document.prototype, 'activeElement');
const { userActivation } = navigator;
const isActiveOf = getterOf(UserActivation.prototype, 'isActive');

/**
 * A frame that has the focus gets what the user types into the app. So it may only move a focus that it already has.
 */
function mayMoveFocus(): boolean {
  if (apply(isActiveOf, userActivation, [])) return true;
  if (!apply(hasFocus, document, [])) return false;
  const active = apply(activeElementOf, document, []) as Element | null;
  return !active || !apply(matches, active, [NESTED]);
}

const FOCUS_MOVES: readonly (readonly [object, ...string[]])[] = [
  [HTMLElement.prototype, 'focus', 'showPopover', 'togglePopover'],
  [SVGElement.prototype, 'focus'],
  [MathMLElement.prototype, 'focus'],
  [self, 'focus'],
  [HTMLInputElement.prototype, 'select', 'reportValidity'],
  [HTMLTextAreaElement.prototype, 'select', 'reportValidity'],
  [HTMLSelectElement.prototype, 'reportValidity'],
  [HTMLButtonElement.prototype, 'reportValidity'],
  [HTMLFormElement.prototype, 'requestSubmit', 'reportValidity'],
  [ElementInternals.prototype, 'reportValidity'],
  [HTMLDialogElement.prototype, 'show', 'showModal'],
];
for (const [owner, ...names] of FOCUS_MOVES)
  for (const name of names)
    replace(
      owner,
      name,
      (original) =>
        function (this: unknown, ...args) {
          return mayMoveFocus() ? apply(original, this, args) : undefined;
        },
    );

const MOVES_FOCUS = 'label, [popovertarget], [commandfor]';
const composedPath = methodOf(Event.prototype, 'composedPath');
const preventDefault = methodOf(Event.prototype, 'preventDefault');
const nodeTypeOf = getterOf(Node.prototype, 'nodeType');

function refuseScriptedClick(event: Event): void {
  if (event.isTrusted || mayMoveFocus()) return;
  const path = apply(composedPath, event, []) as EventTarget[];
  // The last one is the window, which is no node.
  for (let index = 0; index < path.length && path[index] !== self; index += 1) {
    const node = path[index];
    if (apply(nodeTypeOf, node, []) !== 1 || !apply(matches, node, [MOVES_FOCUS])) continue;
    apply(preventDefault, event, []);
    return;
  }
}
addEventListener('click', refuseScriptedClick, true);
refuseLateFormErrors(self);

const DRAWS_IN_3D = ['webgl', 'webgl2', 'experimental-webgl'];
const withWebGl = new WeakSet<object>();
const { has, add } = WeakSet.prototype;
let contexts = 0;
let hasRefused = false;

const guardedContext = (original: Method): Method =>
  function (this: unknown, ...args: unknown[]) {
    const kind = `${args[0] as string}`;
    const isWebGl = kind === DRAWS_IN_3D[0] || kind === DRAWS_IN_3D[1] || kind === DRAWS_IN_3D[2];
    if (!isWebGl || apply(has, withWebGl, [this])) return apply(original, this, args);
    if (contexts >= options.mostWebGlContexts) {
      if (!hasRefused) say('webgl-refused');
      hasRefused = true;
      return null;
    }
    const wanted = args[1] as WebGLContextAttributes | undefined;
    // A screen this fine doesn't need smoothing, which would cost four times the memory.
    const context = apply(original, this, [
      kind,
      devicePixelRatio >= 2 ? { ...wanted, antialias: false } : wanted,
    ]);
    if (!context) {
      say('webgl-missing');
      return context;
    }
    apply(add, withWebGl, [this]);
    contexts += 1;
    return context;
  };
for (const canvas of [HTMLCanvasElement.prototype, OffscreenCanvas.prototype])
  replace(canvas, 'getContext', guardedContext);

// They reach relays and address servers past the document's policy.
for (const name of ['RTCPeerConnection', 'webkitRTCPeerConnection']) Reflect.deleteProperty(self, name);

const findIn = {
  document: methodOf(Document.prototype, 'querySelectorAll'),
  root: methodOf(DocumentFragment.prototype, 'querySelectorAll'),
};
const lengthOf = getterOf(NodeList.prototype, 'length');
const remove = methodOf(Element.prototype, 'remove');
const Observer = MutationObserver;
const observe = methodOf(MutationObserver.prototype, 'observe');
const listen = methodOf(EventTarget.prototype, 'addEventListener');

function keepUnnested(root: Document | ShadowRoot): void {
  const find = root === document ? findIn.document : findIn.root;
  const sweep = () => {
    const nested = apply(find, root, [NESTED]) as NodeListOf<Element>;
    for (let index = (apply(lengthOf, nested, []) as number) - 1; index >= 0; index -= 1)
      apply(remove, nested[index], []);
  };
  sweep();
  apply(observe, new Observer(sweep), [root, { childList: true, subtree: true }]);
}
keepUnnested(document);

replace(
  Element.prototype,
  'attachShadow',
  (original) =>
    function (this: unknown, ...args) {
      const root = apply(original, this, args) as ShadowRoot;
      keepUnnested(root);
      // The path of an event ends at a closed root.
      apply(listen, root, ['click', refuseScriptedClick, true]);
      refuseLateFormErrors(root);
      return root;
    },
);

// These would make shadow roots past the guard.
for (const owner of [Element.prototype, ShadowRoot.prototype]) {
  const write = getOwnPropertyDescriptor(owner, 'innerHTML')!.set!;
  replace(
    owner,
    'setHTMLUnsafe',
    () =>
      function (this: unknown, ...args) {
        apply(write, this, [args[0]]);
      },
  );
}
const parser = new DOMParser();
const parse = methodOf(DOMParser.prototype, 'parseFromString');
replace(
  Document,
  'parseHTMLUnsafe',
  () =>
    (...args) =>
      apply(parse, parser, [args[0], 'text/html']),
);
