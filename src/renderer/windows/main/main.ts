// First of all styles: it declares the order of the layers.
import '../../platform/theme/reset.css';
import '../../platform/theme/tokens.css';
import '../../platform/theme/forcedColors.css';
import { readBootFacts } from '../../client/transport/bootFacts.ts';
import { catchStrayInput } from '../../platform/stray-input/catchStrayInput.ts';
import { setDocumentLanguage } from '../../platform/messages/documentLanguage.ts';
import { applyTheme } from '../../platform/theme/applyTheme.ts';
import { applyTypeface } from '../../platform/theme/applyTypeface.ts';
import { afterNextPaint } from '../../platform/timing/afterNextPaint.ts';
import { typeAheadForPalette } from '../../shell/palette/typeAheadForPalette.ts';

const RELOADS_KEY = 'reloads-for-code';
const MOST_RELOADS = 4;

/** Only a new document asks again for what the browser failed to fetch, as when its network process died. */
function askAgain(error: unknown): void {
  const reloads = Number(sessionStorage.getItem(RELOADS_KEY));
  sessionStorage.removeItem(RELOADS_KEY);
  if (reloads === MOST_RELOADS) throw error;
  sessionStorage.setItem(RELOADS_KEY, String(reloads + 1));
  // Whatever made the first try fail may take a moment to recover.
  setTimeout(() => location.reload(), reloads * 1000);
}

/** The same document also serves the small window that a shortcut brings up. */
const isQuickChat = globalThis.tamb.args.includes('--tamb-role=quick-chat');
const loadWindow = async () =>
  isQuickChat
    ? (await import('../../shell/quick-chat/openQuickChat.tsx')).openQuickChat
    : (await import('./openMainWindow.tsx')).openMainWindow;

const { boot, startup } = globalThis.tamb;
const endTypeAhead = isQuickChat ? () => {} : typeAheadForPalette(readBootFacts(globalThis.tamb));
startup.noteAlive();
catchStrayInput();
applyTheme(boot.theme);
applyTypeface(boot.experiments?.featureGates);
setDocumentLanguage(boot.language);
// The window already looks like the user's. All the rest is on its way, and takes a while to run.
afterNextPaint(() => {
  startup.noteBootGateLanded();
  void loadWindow().then((open) => {
    sessionStorage.removeItem(RELOADS_KEY);
    open(globalThis.tamb, endTypeAhead);
  }, askAgain);
});
