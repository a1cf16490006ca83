// First of all styles: it declares the order of the layers.
import '../../platform/theme/reset.css';
import '../../platform/theme/tokens.css';
import { afterNextPaint } from './afterNextPaint.ts';
import { nameLanguage, wearTheme } from './dressDocument.ts';

const { boot, startup } = globalThis.tamb;
startup.noteAlive();
wearTheme(boot.theme);
nameLanguage(boot.language);
// The window already looks like the user's. All the rest is on its way, and takes a while to run.
afterNextPaint(() => {
  startup.noteBootGateLanded();
  void import('./openMainWindow.tsx').then(({ openMainWindow }) => openMainWindow(globalThis.tamb));
});
