import type { SecurityKeyPage } from '../contracts/bridges/securityKeyPage.ts';
import type { BridgeChannels } from '../desktop-runtime/contract/channels.ts';
import { createDelayPolicy } from '../foundation/timing/delay.ts';

/** Runs in the window that asks for a security key, whose document is empty. The host calls what it leaves here. */
declare const bridge: BridgeChannels;

const stillness = createDelayPolicy({ name: 'security-key-stillness', delayMs: 600 });
/** People who read a PIN off something pause between its digits. */
const PAUSE_MS = 2000;

function draw(title: string, markup: string): SecurityKeyPage {
  document.title = title;
  document.body.dir = 'auto';
  document.body.innerHTML = markup;
  const forms = [...document.forms];
  const [consent, working, pin] = forms as [HTMLFormElement, HTMLFormElement, HTMLFormElement];
  const approve = consent.querySelector<HTMLButtonElement>('[type=submit]')!;
  const field = pin.querySelector('input')!;

  const show = (shown: HTMLFormElement) => {
    for (const form of forms) form.hidden = form !== shown;
  };
  const answerOf = (form: HTMLFormElement) =>
    new Promise<boolean>((resolve) => {
      form.onsubmit = (event) => {
        event.preventDefault();
        resolve(true);
      };
      form.onreset = () => resolve(false);
      window.onkeydown = ({ key }) => {
        if (key === 'Escape' && !approve.disabled) resolve(false);
      };
    });
  // A user who has looked up the rest of the PIN elsewhere types on, wherever they click to bring the window back.
  document.body.onmousedown = (event) => {
    if (event.target !== field) event.preventDefault();
  };
  let lastKeyMs = 0;
  const noteKey = () => {
    lastKeyMs = performance.now();
  };
  addEventListener('keydown', noteKey, { capture: true });
  const showStatus = (text = '') => {
    working.querySelector('p')!.textContent = text;
  };
  // The window appears unasked, so no button has the focus, and clicks and keys wait a moment: what was meant for
  // something else must neither allow nor deny.
  stillness.arm(() => {
    approve.disabled = false;
  });

  return {
    __tambShowStatus: showStatus,
    __tambConsent: answerOf(consent).then((isApproved) => {
      show(working);
      return isApproved;
    }),
    async __tambRequestPin({ detail = '' }) {
      pin.querySelector('[role=alert]')!.textContent = detail;
      show(pin);
      field.focus();
      const isGiven = await answerOf(pin);
      const { value } = field;
      field.value = '';
      showStatus(isGiven ? pin.dataset.checking : pin.dataset.cancelling);
      show(working);
      return isGiven ? value : null;
    },
    async __tambEndPin() {
      pin.reset();
      noteKey();
      for (let leftMs = PAUSE_MS; leftMs > 0; leftMs = lastKeyMs + PAUSE_MS - performance.now())
        await new Promise<void>((resolve) =>
          createDelayPolicy({ name: 'security-key-typing', delayMs: leftMs }).arm(resolve),
        );
    },
  };
}

addEventListener('DOMContentLoaded', () => {
  const [title = '', markup = ''] = bridge.args;
  Object.assign(globalThis, draw(title, markup));
});
