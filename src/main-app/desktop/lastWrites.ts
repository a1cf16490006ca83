import type { Clock } from '../../foundation/clock.ts';

/** A page that hangs must not keep the app alive. */
const LONGEST_WAIT_MS = 3_000;

export interface LastWritesDeps<Window> {
  clock: Clock;
  windows(): readonly Window[];
  tellPages(): void;
}

/** A quit waits until each window has stored what was typed a moment ago: once it closes, nobody waits for that. */
export function createLastWrites<Window>({ clock, windows, tellPages }: LastWritesDeps<Window>) {
  const awaited = new Map<Window | null, () => void>();
  return {
    async collect(): Promise<void> {
      const answers = windows().map((window) => new Promise<void>((done) => awaited.set(window, done)));
      const limit = clock.schedule(LONGEST_WAIT_MS, () => awaited.forEach((done) => done()));
      tellPages();
      await Promise.all(answers);
      limit.dispose();
    },
    noteDone: (window: Window | null): void => awaited.get(window)?.(),
  };
}
