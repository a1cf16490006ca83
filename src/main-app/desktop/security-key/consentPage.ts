import { escapeMarkup } from '../../../foundation/escapeMarkup.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { messages } from './messages.ts';

const STYLE = `
:root { color-scheme: light dark; font: 14px/1.45 system-ui, sans-serif; }
body { margin: 0; background: light-dark(#fcfcfc, #181818); color: light-dark(#141414, #ececec); }
form { box-sizing: border-box; display: flex; flex-direction: column; gap: 10px; block-size: 100vh; padding: 24px; }
[hidden] { display: none; }
h1 { margin: 0; font-size: 17px; font-weight: 600; }
p { margin: 0; overflow-wrap: anywhere; color: light-dark(#555, #aaa); }
input, button { font: inherit; color: inherit; border-radius: 8px; padding: 7px 14px; }
input { border: 1px solid light-dark(#ccc, #444); background: none; }
footer { display: flex; justify-content: end; gap: 8px; margin-block-start: auto; }
button { border: 0; background: light-dark(#eaeaea, #2e2e2e); }
button[type=submit] { background: light-dark(#141414, #ececec); color: light-dark(#fff, #141414); }
button:disabled { opacity: 0.4; }`;

/**
 * The window appears unasked, so no button has the focus, and clicks and keys wait a moment: what was meant for something
 * else must neither allow nor deny.
 */
const SCRIPT = `
const [consent, working, pin] = document.forms;
const show = (shown) => { for (const form of document.forms) form.hidden = form !== shown; };
const answerOf = (form) => new Promise((resolve) => {
  form.onsubmit = (event) => { event.preventDefault(); resolve(true); };
  form.onreset = () => resolve(false);
  onkeydown = ({ key }) => { if (key === 'Escape' && !consent.elements.approve.disabled) resolve(false); };
});
window.__tambShowStatus = (text) => { working.querySelector('p').textContent = text; };
window.__tambConsent = answerOf(consent).then((approved) => { show(working); return approved; });
window.__tambRequestPin = async ({ detail }) => {
  pin.querySelector('[role=alert]').textContent = detail ?? '';
  show(pin);
  pin.elements.pin.focus();
  const isGiven = await answerOf(pin);
  const { value } = pin.elements.pin;
  pin.elements.pin.value = '';
  __tambShowStatus(isGiven ? pin.dataset.checking : pin.dataset.cancelling);
  show(working);
  return isGiven ? value : null;
};
setTimeout(() => { consent.elements.approve.disabled = false; }, 600);`;

export function consentPage(
  { origin, rpId }: { origin: string; rpId: string },
  texts: Pick<Texts, 'say'>,
): string {
  const say = (message: (typeof messages)['title']) => escapeMarkup(texts.say(message));
  return `<!doctype html><meta charset="utf-8"><title>${say(messages.title)}</title><style>${STYLE}</style>
<body dir="auto">
<form><h1>${say(messages.consentHeading)}</h1>
  <p>${escapeMarkup(texts.say(messages.consentDetail, { rpId }))}</p><p><bdi>${escapeMarkup(origin)}</bdi></p>
  <footer><button type="reset" name="deny">${say(messages.deny)}</button>
  <button type="submit" name="approve" disabled>${say(messages.approve)}</button></footer></form>
<form hidden><h1>${say(messages.workingHeading)}</h1><p role="status">${say(messages.approved)}</p></form>
<form hidden data-checking="${say(messages.checking)}" data-cancelling="${say(messages.cancelling)}">
  <h1 id="pin-heading">${say(messages.pinHeading)}</h1><p>${escapeMarkup(texts.say(messages.pinDetail, { rpId }))}</p>
  <input name="pin" type="password" autocomplete="off" required aria-labelledby="pin-heading"><p role="alert"></p>
  <footer><button type="reset">${say(messages.cancel)}</button>
  <button type="submit">${say(messages.submit)}</button></footer></form>
<script>${SCRIPT}</script>`;
}
