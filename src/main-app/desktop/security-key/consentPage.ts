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

/** What the window shows. `bridges/securityKeyPage.ts` brings it to life. */
export function consentPage(
  { origin, rpId }: { origin: string; rpId: string },
  texts: Pick<Texts, 'say'>,
): string {
  const say = (message: (typeof messages)['title']) => escapeMarkup(texts.say(message));
  return `<style>${STYLE}</style>
<form><h1>${say(messages.consentHeading)}</h1>
  <p>${escapeMarkup(texts.say(messages.consentDetail, { rpId }))}</p><p><bdi>${escapeMarkup(origin)}</bdi></p>
  <footer><button type="reset" name="deny">${say(messages.deny)}</button>
  <button type="submit" name="approve" disabled>${say(messages.approve)}</button></footer></form>
<form hidden><h1>${say(messages.workingHeading)}</h1><p role="status">${say(messages.approved)}</p></form>
<form hidden data-checking="${say(messages.checking)}" data-cancelling="${say(messages.cancelling)}">
  <h1 id="pin-heading">${say(messages.pinHeading)}</h1><p>${escapeMarkup(texts.say(messages.pinDetail, { rpId }))}</p>
  <input name="pin" type="password" autocomplete="off" required aria-labelledby="pin-heading"><p role="alert"></p>
  <footer><button type="reset">${say(messages.cancel)}</button>
  <button type="submit">${say(messages.submit)}</button></footer></form>`;
}
