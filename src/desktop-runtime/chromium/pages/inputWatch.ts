import type { BridgeChannels } from '../../contract/channels.ts';
import type { KeyInput, PageInput } from '../../contract/pages.ts';
import type { Value } from '../../contract/values.ts';
import { INPUT_CHANNEL, isChord, KEY_CHANNEL } from './pageInputs.ts';

/** Runs in the bridge's world of each app page, and hears all input before the page does. */
declare const bridge: BridgeChannels;
declare const tambBridge: { askNow(channel: string, value: Value): Value };

/** With Control they would open tabs, windows and pages of the browser's own. */
const browserKeys = 'dhjnopstu';

const first = { capture: true, passive: false };
const tell = (input: PageInput) => bridge.note(INPUT_CHANNEL, input as unknown as Value);

for (const phase of ['down', 'up'] as const) {
  addEventListener(
    `key${phase}`,
    (event) => {
      const { key, code, repeat, ctrlKey, metaKey, altKey, shiftKey } = event;
      const modifiers = { control: ctrlKey, meta: metaKey, alt: altKey, shift: shiftKey };
      const input: KeyInput = { phase, key, code, isRepeat: repeat, ...modifiers };
      if (ctrlKey && !altKey && browserKeys.includes(key.toLowerCase())) event.preventDefault();
      if (isChord(input) && tambBridge.askNow(KEY_CHANNEL, { ...input }) === true) {
        event.preventDefault();
        event.stopImmediatePropagation();
      }
      tell({ kind: 'key', key: input });
    },
    first,
  );
  addEventListener(
    `pointer${phase}`,
    ({ button, clientX, clientY }) =>
      tell({ kind: 'pointer', phase, button, at: { x: clientX, y: clientY } }),
    first,
  );
}

let isScrolling = false;
const scroll = (isOn: boolean) => () => {
  if (isScrolling === isOn) return;
  isScrolling = isOn;
  tell({ kind: 'scroll', phase: isOn ? 'began' : 'ended' });
};
addEventListener('scroll', scroll(true), { capture: true, passive: true });
addEventListener('scrollend', scroll(false), { capture: true, passive: true });
