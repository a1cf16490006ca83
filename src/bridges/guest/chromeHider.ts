import { VNC_ELEMENT_IDS, VNC_OPEN_CLASS, vncStateClass } from '../../contracts/bridges/vncClient.ts';
import type { GuestContext } from './guestContext.ts';

const { controlBar, controlBarHandle, controlBarAnchor, status, logo, transition } = VNC_ELEMENT_IDS;
const underWay = (['loading', 'connecting', 'disconnecting', 'reconnecting'] as const).map(
  (state) => `.${vncStateClass(state)}`,
);
const hidden = [
  ...[controlBar, controlBarHandle, controlBarAnchor, status, logo].map((id) => `#${id}`),
  `:root:not(${underWay.join(', ')}) #${transition}`,
];

/** The app has controls of its own around the desktop. */
export function hideChrome({ guard }: GuestContext): void {
  guard('vnc chrome style insertion failed', () => {
    // A constructed sheet needs no element, of which the document has none yet, and no permission from the page's
    // policy.
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(
      `${hidden.join(', ')} { display: none !important; visibility: hidden !important; pointer-events: none !important }`,
    );
    document.adoptedStyleSheets = [...document.adoptedStyleSheets, sheet];
  });
  const foldBar = () => document.getElementById(controlBar)?.classList.remove(VNC_OPEN_CLASS);
  foldBar();
  document.addEventListener('DOMContentLoaded', foldBar, { once: true });
  addEventListener('load', foldBar, { once: true });
}
