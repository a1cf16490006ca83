import { GUEST_HISTORY_INPUT_CHANNEL } from '../../../contracts/bridges/pageChannels.ts';
import type { DesktopRuntime } from '../../../desktop-runtime/contract/desktopRuntime.ts';
import type { Page, PageInput } from '../../../desktop-runtime/contract/pages.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import {
  createHistoryInputTracker,
  type HistoryDirection,
  type HistoryInputTracker,
} from './historyInput.ts';

/** Systems that turn side buttons and gestures into commands of their own. */
export interface SystemHistoryInput {
  onCommand(window: AppWindow, fn: (direction: HistoryDirection) => void): Stop;
  onSwipe(window: AppWindow, fn: (direction: HistoryDirection) => void): Stop;
}

const HISTORY_KEYS: Readonly<Record<string, HistoryDirection>> = { BrowserBack: -1, BrowserForward: 1 };

/** Keyboards have keys for it too, each press of which is one command. */
export const historyKeys = (commandsComeInPairs: boolean): SystemHistoryInput => ({
  onCommand: ({ page }, fn) =>
    page.onInput((input) => {
      if (input.kind !== 'key' || input.key.phase !== 'down' || input.key.isRepeat) return;
      const direction = HISTORY_KEYS[input.key.key];
      if (!direction) return;
      fn(direction);
      if (commandsComeInPairs) fn(direction);
    }),
  onSwipe: () => () => {},
});

export interface HistoryNavigationOptions {
  runtime: Pick<DesktopRuntime, 'facts' | 'guests' | 'windows'>;
  system?: SystemHistoryInput;
  mainWindows: { current(): AppWindow | null; onChanged(fn: (window: AppWindow | null) => void): Stop };
  emit(direction: HistoryDirection, window: AppWindow): void;
  clock?: Clock;
}

const sideButtons: Readonly<Record<number, HistoryDirection>> = { 3: -1, 4: 1 };

/** The pages go back and forward themselves; here the ways to ask for it come together. */
export function attachMouseHistoryNavigation(options: HistoryNavigationOptions): void {
  const { runtime, system, mainWindows, emit, clock } = options;
  const tracker = createHistoryInputTracker(runtime.facts.platform === 'linux', clock);
  const attached = new WeakSet<AppWindow>();

  const watchPage = (page: Pick<Page, 'onInput'>, emitThere: (direction: HistoryDirection) => void) => {
    page.onInput((input) => {
      const direction = directionOf(input);
      if (direction && input.kind === 'pointer' && tracker.consumeMouse(input.phase, direction))
        emitThere(direction);
    });
  };
  /** A guest doesn't tell which window it is in, but the user must be at that window. */
  const emitInFocus = (direction: HistoryDirection) => {
    const window = runtime.windows.all().find(({ state }) => state.isFocused) ?? mainWindows.current();
    if (window) emit(direction, window);
  };
  const watchWindow = (window: AppWindow | null) => {
    if (!window || attached.has(window)) return;
    attached.add(window);
    const emitWhere = (consume: HistoryInputTracker['consumeSwipe']) => (direction: HistoryDirection) => {
      if (mainWindows.current() === window && consume(direction)) emit(direction, window);
    };
    watchPage(window.page, (direction) => emit(direction, window));
    system?.onCommand(window, emitWhere(tracker.consumeCommand));
    system?.onSwipe(window, emitWhere(tracker.consumeSwipe));
  };

  watchWindow(mainWindows.current());
  mainWindows.onChanged(watchWindow);
  runtime.guests.onAttached((guest) => {
    watchPage(guest.page, emitInFocus);
    guest.onNote((channel, value) => {
      const direction = channel === GUEST_HISTORY_INPUT_CHANNEL ? readGuestInput(value) : null;
      if (direction && tracker.consumeGuest(direction)) emitInFocus(direction);
    });
  });
}

const directionOf = (input: PageInput): HistoryDirection | undefined =>
  input.kind === 'pointer' ? sideButtons[input.button] : undefined;

function readGuestInput(value: Value): HistoryDirection | null {
  const direction = isUnknownRecord(value) ? value.direction : null;
  return direction === -1 || direction === 1 ? direction : null;
}
