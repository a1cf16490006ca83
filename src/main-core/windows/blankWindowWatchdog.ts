import { RENDERER_ALIVE_CHANNEL } from '../../contracts/bridges/pageChannels.ts';
import type { Channels } from '../../desktop-runtime/contract/channels.ts';
import type { Life } from '../../desktop-runtime/contract/life.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { Power } from '../../desktop-runtime/contract/system.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { type Clock, type Handle, realClock } from '../../foundation/clock.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { ABORTED_LOAD } from './netErrors.ts';

const BLANK_WINDOW_MS = 20_000;

type WatchState =
  | { kind: 'idle'; aliveSinceLoad: boolean }
  | { kind: 'waiting'; timer: Handle }
  | { kind: 'asleep' }
  | { kind: 'settled' };

interface PageWatch {
  readonly state: WatchState;
  arm(): void;
  enter(next: WatchState): void;
}

export interface BlankWindowOptions {
  life: Pick<Life, 'onQuitBegan'>;
  power: Pick<Power, 'on'>;
  channels: Pick<Channels, 'onNote'>;
  report(signal: { kind: 'blank_window' }, page: Page): void;
  clock?: Clock;
}

/** Reports a page that has loaded and never said that it is alive: the user looks at an empty window. */
export interface BlankWindowWatchdog {
  watch(window: AppWindow): void;
}

export function createBlankWindowWatchdog(options: BlankWindowOptions): BlankWindowWatchdog {
  const { life, power, channels, report, clock = realClock } = options;
  const patience = createDelayPolicy({ name: 'tamb-blank-window', delayMs: BLANK_WINDOW_MS, clock });
  const watches = new Map<Page, PageWatch>();
  let mode: 'awake' | 'asleep' | 'quitting' = 'awake';

  const startWatch = (page: Page): PageWatch => {
    let state: WatchState = { kind: 'idle', aliveSinceLoad: false };
    const enter = (next: WatchState) => {
      if (state.kind === 'waiting') state.timer.dispose();
      state = next;
    };
    const expire = () => {
      enter({ kind: 'settled' });
      report({ kind: 'blank_window' }, page);
    };
    return {
      get state() {
        return state;
      },
      enter,
      arm: () =>
        enter(mode === 'awake' ? { kind: 'waiting', timer: patience.arm(expire) } : { kind: 'asleep' }),
    };
  };

  life.onQuitBegan(() => {
    mode = 'quitting';
    for (const watch of watches.values()) watch.enter({ kind: 'settled' });
  });
  power.on('suspend', () => {
    if (mode !== 'awake') return;
    mode = 'asleep';
    for (const watch of watches.values()) if (watch.state.kind === 'waiting') watch.enter({ kind: 'asleep' });
  });
  power.on('resume', () => {
    if (mode !== 'asleep') return;
    mode = 'awake';
    for (const watch of watches.values()) if (watch.state.kind === 'asleep') watch.arm();
  });
  channels.onNote(RENDERER_ALIVE_CHANNEL, ({ page }) => {
    const watch = watches.get(page);
    if (!watch || watch.state.kind === 'settled') return;
    watch.enter({ kind: 'idle', aliveSinceLoad: watch.state.kind === 'idle' });
  });

  return {
    watch(window) {
      if (mode === 'quitting') return;
      const { page } = window;
      const watch = startWatch(page);
      let hasFailed = false;
      watches.set(page, watch);
      page.onLoadFailed(({ isMainFrame, code }) => {
        if (isMainFrame && code !== ABORTED_LOAD) hasFailed = true;
      });
      page.onLoaded(() => {
        // What has loaded is the browser's own page about the failure.
        const isErrorPage = hasFailed;
        hasFailed = false;
        if (isErrorPage || watch.state.kind !== 'idle') return;
        if (watch.state.aliveSinceLoad) watch.enter({ kind: 'idle', aliveSinceLoad: false });
        else watch.arm();
      });
      page.onProcessGone(() => {
        hasFailed = false;
        if (watch.state.kind !== 'settled') watch.enter({ kind: 'idle', aliveSinceLoad: false });
      });
      window.on('closed', () => {
        watch.enter({ kind: 'settled' });
        watches.delete(page);
      });
    },
  };
}
