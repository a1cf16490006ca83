import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { BrowserProcess } from './browserProcess.ts';

/** The one browser of the app. One that dies is started again when a page needs it. */
export interface BrowserKeeper {
  /** Process id of the present browser, or of the last one. */
  readonly pid: number | null;
  running(): Promise<BrowserProcess>;
  /** For a browser that lives on and is of no more use. */
  giveUp(): void;
  /** One that dies from now on stays dead. */
  startNoMore(): void;
  end(): Promise<void>;
  onLost(fn: () => void): Stop;
}

type Keeping = { kind: 'none' } | { kind: 'running'; browser: Promise<BrowserProcess> } | { kind: 'ending' };

/** `start` may take several attempts, and makes no further one after the signal. */
export function createBrowserKeeper(start: (leaving: AbortSignal) => Promise<BrowserProcess>): BrowserKeeper {
  const lost = createListeners();
  const leaving = new AbortController();
  let keeping: Keeping = { kind: 'none' };
  let pid: number | null = null;

  const startKept = async () => {
    const browser = await start(leaving.signal);
    pid = browser.pid;
    browser.browser.onEnded(() => {
      if (keeping.kind !== 'running') return;
      keeping = { kind: 'none' };
      lost.tell();
    });
    return browser;
  };

  return {
    get pid() {
      return pid;
    },
    async running() {
      if (keeping.kind === 'ending') throw new Error('the browser is ending');
      if (keeping.kind === 'none') {
        leaving.signal.throwIfAborted();
        keeping = { kind: 'running', browser: startKept() };
        keeping.browser.catch(() => (keeping = { kind: 'none' }));
      }
      return keeping.browser;
    },
    giveUp() {
      if (keeping.kind === 'running') void keeping.browser.then((browser) => browser.kill());
    },
    startNoMore: () => leaving.abort(),
    async end() {
      const before = keeping;
      keeping = { kind: 'ending' };
      if (before.kind === 'running') await before.browser.then((browser) => browser.end());
    },
    onLost: lost.add,
  };
}
