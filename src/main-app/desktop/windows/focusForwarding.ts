import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { createPollingPolicy, type PollingPolicy } from '../../../foundation/timing/polling.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';

const TAMB_WINDOW_FOCUS_REFRESH_INTERVAL_MS = 60_000;

/** The part of the idle monitor that tells whether anybody sits here. */
export interface UserPresence {
  onChange(fn: () => void): Stop;
  isLocked(): boolean;
  isIdle(): boolean;
}

export interface FocusForwardingOptions {
  window: AppWindow;
  /** Tells the user's box whether they are looking at the app. */
  syncWindowFocused(): Promise<void>;
  emitWindowFocus(): void;
  desktopIdle: UserPresence;
  refreshPolicy: PollingPolicy;
}

/** Passes the window's focus on to the host and the pages, and again when the user is back. */
export function attachWindowFocusForwarding(options: FocusForwardingOptions): void {
  const { window, syncWindowFocused, emitWindowFocus, desktopIdle, refreshPolicy } = options;
  // A box that is out of reach hears of it later, by the refresh.
  const tell = () => syncWindowFocused().catch(() => {});
  const sync = () => void tell();

  window.on('focused', () => {
    sync();
    emitWindowFocus();
  });
  window.on('blurred', sync);
  const stopIdle = desktopIdle.onChange(() => {
    if (desktopIdle.isLocked()) return sync();
    if (desktopIdle.isIdle()) return;
    sync();
    if (window.state.isFocused) emitWindowFocus();
  });
  sync();
  const refresh = refreshPolicy.start(async () => {
    const isWatched =
      !window.isGone && window.state.isFocused && !desktopIdle.isLocked() && !desktopIdle.isIdle();
    if (isWatched) await tell();
  });
  window.on('closed', () => {
    sync();
    refresh.dispose();
    stopIdle();
  });
}

/** For each window in which the user meets their Bots. */
export function forwardFocus(
  window: AppWindow,
  {
    core,
    idle,
    ...options
  }: Pick<FocusForwardingOptions, 'syncWindowFocused' | 'emitWindowFocus'> & {
    core: Pick<HostCore, 'clock'>;
    idle: UserPresence;
  },
): void {
  const refreshPolicy = createPollingPolicy({
    name: 'tamb-window-focus-refresh',
    intervalMs: TAMB_WINDOW_FOCUS_REFRESH_INTERVAL_MS,
    clock: core.clock,
  });
  attachWindowFocusForwarding({ ...options, window, desktopIdle: idle, refreshPolicy });
}
