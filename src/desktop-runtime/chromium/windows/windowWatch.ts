import { WINDOW_ATTENTION_EVENT } from '../../../foundation/timing/activity.ts';
import type { BridgeChannels } from '../../contract/channels.ts';
import { OUTSIDE_ADDRESS_CHANNEL, PAGE_FACTS_CHANNEL, type PageFacts } from './pageFacts.ts';

/** Runs in the bridge's world of each app window. */
declare const bridge: BridgeChannels;
declare const tambBridge: { look?: () => void };

const dark = matchMedia('(prefers-color-scheme: dark)');
let last = '';
let isFocused = document.hasFocus();

function tell(): void {
  if (isFocused !== document.hasFocus()) {
    isFocused = !isFocused;
    document.dispatchEvent(new Event(WINDOW_ATTENTION_EVENT));
  }
  const facts: PageFacts = {
    isFocused,
    isVisible: !document.hidden,
    isDark: dark.matches,
    isOnline: navigator.onLine,
    scale: devicePixelRatio,
    content: { x: screenX, y: screenY, width: innerWidth, height: innerHeight },
    outer: { x: screenX, y: screenY, width: outerWidth, height: outerHeight },
  };
  const text = JSON.stringify(facts);
  if (text === last) return;
  last = text;
  bridge.note(PAGE_FACTS_CHANNEL, { ...facts, content: { ...facts.content }, outer: { ...facts.outer } });
}

for (const event of ['resize', 'focus', 'blur', 'load', 'online', 'offline']) addEventListener(event, tell);
dark.addEventListener('change', tell);
document.addEventListener('visibilitychange', tell);
// Nothing tells a page that its window has moved. The host knows on some desktops, and has it look.
tambBridge.look = tell;
const POLL_MS = 1000;
let poll: ReturnType<typeof setInterval> | undefined;
function startPoll(): void {
  clearInterval(poll);
  poll = setInterval(() => {
    if (!document.hidden) tell();
    // A window that is dragged has the focus, and one in the background shouldn't wake every second. But while the
    // focus lies in a frame, no event tells the page that its window has lost it, or has it back.
    if (!document.hasFocus() && !(document.activeElement instanceof HTMLIFrameElement)) clearInterval(poll);
  }, POLL_MS);
}
if (document.hasFocus()) startPoll();
addEventListener('focus', startPoll);

// Addresses that no page can show, such as those of mails, would go to the desktop without the host's say.
navigation.addEventListener('navigate', (event) => {
  const { url } = event.destination;
  if (!event.cancelable || /^(https?|blob|about|data|javascript):/.test(url)) return;
  event.preventDefault();
  bridge.note(OUTSIDE_ADDRESS_CHANNEL, url);
});

// The browser then asks before it closes the window, and the host gives the answer.
addEventListener('beforeunload', (event) => event.preventDefault());
