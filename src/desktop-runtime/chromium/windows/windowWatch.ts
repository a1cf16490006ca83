import type { BridgeChannels } from '../../contract/channels.ts';
import { OUTSIDE_ADDRESS_CHANNEL, PAGE_FACTS_CHANNEL, type PageFacts } from './pageFacts.ts';

/** Runs in the bridge's world of each app window. */
declare const bridge: BridgeChannels;
declare const tambBridge: { look?: () => void };

const dark = matchMedia('(prefers-color-scheme: dark)');
let last = '';

function tell(): void {
  const facts: PageFacts = {
    isFocused: document.hasFocus(),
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
const MOVE_POLL_MS = 1000;
const pollMoves = () =>
  setInterval(() => {
    if (!document.hidden) tell();
  }, MOVE_POLL_MS);
let movePoll = document.hasFocus() ? pollMoves() : undefined;
// A window that is dragged has the focus, and one in the background shouldn't wake every second.
addEventListener('blur', () => clearInterval(movePoll));
addEventListener('focus', () => {
  clearInterval(movePoll);
  movePoll = pollMoves();
});

// Addresses that no page can show, such as those of mails, would go to the desktop without the host's say.
navigation.addEventListener('navigate', (event) => {
  const { url } = event.destination;
  if (!event.cancelable || /^(https?|blob|about|data|javascript):/.test(url)) return;
  event.preventDefault();
  bridge.note(OUTSIDE_ADDRESS_CHANNEL, url);
});

// The browser then asks before it closes the window, and the host gives the answer.
addEventListener('beforeunload', (event) => event.preventDefault());
