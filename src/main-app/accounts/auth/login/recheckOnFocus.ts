import type { AppWindow } from '../../../../desktop-runtime/contract/windows.ts';
import type { HostCore } from '../../../../main-core/hostCore.ts';

/**
 * Checks a sign-in again when the app gets the focus, since the user may have finished it late in the
 * browser.
 */
export function recheckOnFocus(
  mainWindows: Pick<HostCore['mainWindows'], 'current' | 'onChanged'>,
  recheckMissedLogin: () => Promise<unknown>,
): void {
  const follow = (window: AppWindow | null) => window?.on('focused', () => void recheckMissedLogin());
  follow(mainWindows.current());
  mainWindows.onChanged(follow);
}
