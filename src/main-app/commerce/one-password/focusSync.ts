import type { Windows } from '../../../desktop-runtime/contract/windows.ts';

interface FocusSyncDeps {
  isSignedIn(): boolean;
  sync(): Promise<unknown>;
  onSynced(): void;
  reportFailure(error: unknown): void;
}

/** Whoever comes back to the app may have changed their logins at 1Password meanwhile. */
export function createFocusSync({ isSignedIn, sync, onSynced, reportFailure }: FocusSyncDeps) {
  let isDisposed = false;
  let isFocused = false;
  let isOwed = false;
  let isRunning = false;

  const trySync = async () => {
    if (isDisposed || !isFocused || !isSignedIn() || !isOwed || isRunning) return;
    isOwed = false;
    isRunning = true;
    try {
      await sync();
      if (!isDisposed) onSynced();
    } catch (error) {
      reportFailure(error);
    }
    isRunning = false;
    void trySync();
  };
  return {
    noteWindowFocused(isNow: boolean) {
      if (isNow && !isFocused) isOwed = true;
      isFocused = isNow;
      void trySync();
    },
    noteAuthChanged() {
      isOwed = isSignedIn();
      void trySync();
    },
    dispose() {
      isDisposed = true;
    },
  };
}

/** Tells whether any window of the app has the focus. */
export function followAppFocus(
  windows: Pick<Windows, 'all' | 'onOpened'>,
  tell: (isFocused: boolean) => void,
): void {
  const look = () => tell(windows.all().some(({ state }) => state.isFocused));
  const watch = (window: ReturnType<Windows['all']>[number]) => {
    for (const event of ['focused', 'blurred', 'closed'] as const) window.on(event, look);
  };
  for (const window of windows.all()) watch(window);
  windows.onOpened(watch);
  look();
}
