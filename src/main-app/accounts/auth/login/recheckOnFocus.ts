import type { AppWindow } from '../../../../desktop-runtime/contract/windows.ts';
import type { HostCore } from '../../../../main-core/hostCore.ts';

/** Whoever finishes a sign-in in the browser late comes back to the app. */
export function recheckOnFocus(
  mainWindows: Pick<HostCore['mainWindows'], 'current' | 'onChanged'>,
  recheckMissedLogin: () => Promise<unknown>,
): void {
  const follow = (window: AppWindow | null) => window?.on('focused', () => void recheckMissedLogin());
  follow(mainWindows.current());
  mainWindows.onChanged(follow);
}
