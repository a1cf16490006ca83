import type { KeyInput, PageInput } from '../../contract/pages.ts';
import { preventDefaultLast } from '../../../foundation/frames/preventDefaultLast.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { isBrowserKey, isChord, isZoomReset, KEY_CHANNEL, type SeenInput } from './pageInputs.ts';

/** Runs in the bridge's world of each frame, and hears all input before the frame's content does. */
declare const tambInput: (text: string) => void;
/** Only the app's own document has it. */
declare const tambBridge: { askNow(channel: string, value: Value): Value } | undefined;

const first = { capture: true, passive: false };
const canAsk = typeof tambBridge !== 'undefined';
const say = (seen: SeenInput) => tambInput(JSON.stringify(seen));
const tell = (input: PageInput) => say({ kind: 'input', input });

for (const phase of ['down', 'up'] as const) {
  addEventListener(
    `key${phase}`,
    (event) => {
      // Scripts can make keys too, but no user stands behind those.
      if (!event.isTrusted) return;
      const { key, code, repeat, ctrlKey, metaKey, altKey, shiftKey } = event;
      const modifiers = { control: ctrlKey, meta: metaKey, alt: altKey, shift: shiftKey };
      const input: KeyInput = { phase, key, code, isRepeat: repeat, ...modifiers };
      const mayBeHosts = isChord(input);
      if (canAsk && mayBeHosts && tambBridge!.askNow(KEY_CHANNEL, { ...input }) === true) {
        event.stopImmediatePropagation();
        if (!isZoomReset(input)) event.preventDefault();
      } else if (isBrowserKey(input)) preventDefaultLast(event);
      tell({ kind: 'key', key: input });
      if (mayBeHosts && !canAsk) say({ kind: 'unjudged-key', key: input });
    },
    first,
  );
  addEventListener(
    `pointer${phase}`,
    ({ isTrusted, button, clientX, clientY }) => {
      if (isTrusted) tell({ kind: 'pointer', phase, button, at: { x: clientX, y: clientY } });
    },
    first,
  );
}

/** What was selected in a frame where the right button has just been pressed. Only such a press gets the app's menu. */
let pressedWords = '';
addEventListener(
  'pointerdown',
  ({ isTrusted, button, target }) => {
    // The app's own document answers its presses itself.
    if (!isTrusted || canAsk) return;
    const selection = getSelection();
    // A field has its selection to itself.
    const isThere = target === document.activeElement || selection?.containsNode(target as Node, true);
    // Read now, since the content may select something else as soon as it hears of the press.
    pressedWords = button === 2 && isThere ? selection!.toString() : '';
  },
  first,
);

// The app has menus of its own. The browser's would offer to print, translate and inspect.
addEventListener(
  'contextmenu',
  (event) => {
    const at = { x: event.clientX, y: event.clientY };
    const words = event.isTrusted ? pressedWords : '';
    if (event.isTrusted) pressedWords = '';
    preventDefaultLast(event, () => words && say({ kind: 'frame-menu', at, words }));
  },
  first,
);

// With these buttons the browser would go back and forward by itself.
addEventListener('mouseup', (event) => event.button >= 3 && event.preventDefault(), first);

// With Control, the wheel would zoom past the host. At other times a listener that may refuse would slow scrolling.
const refuseZoom = (event: WheelEvent) => event.ctrlKey && event.preventDefault();
addEventListener(
  'keydown',
  ({ key }) => key === 'Control' && addEventListener('wheel', refuseZoom, first),
  first,
);
addEventListener(
  'keyup',
  ({ key }) => key === 'Control' && removeEventListener('wheel', refuseZoom, first),
  first,
);

// The page also scrolls by itself, with every line of an answer.
let hand: 'still' | 'moved' | 'scrolls' = 'still';
const passive = { capture: true, passive: true };
for (const type of ['wheel', 'touchmove'] as const)
  addEventListener(type, ({ isTrusted }) => isTrusted && hand === 'still' && (hand = 'moved'), passive);
addEventListener(
  'scroll',
  () => {
    if (hand !== 'moved') return;
    hand = 'scrolls';
    tell({ kind: 'scroll', phase: 'began' });
  },
  passive,
);
addEventListener(
  'scrollend',
  () => {
    if (hand !== 'scrolls') return;
    hand = 'still';
    tell({ kind: 'scroll', phase: 'ended' });
  },
  passive,
);
