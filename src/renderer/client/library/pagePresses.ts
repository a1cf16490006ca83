import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

export interface BegunPress {
  pressId: string;
  /** What the call is for, in the page's words. */
  instruction?: string;
}
export type PagePress = BegunPress &
  (
    | { phase: 'calling' }
    | { phase: 'unconfirmed'; outcome: string /** By the monotonic clock. */; sentAt: number }
  );

export interface PagePressesState {
  presses: ReadonlyMap<string, PagePress>;
}

/** The buttons of pages whose action is on its way, or went out without a clear answer. */
export function createPagePresses({ clock }: { clock: Clock }) {
  const cell = createCell<PagePressesState>({ presses: new Map() }, { name: 'pagePresses' });
  const snapshots: CellView<PagePressesState> = cell;
  const pressOf = ({ presses }: PagePressesState, key: string) => presses.get(key) ?? null;

  function put(key: string, press: PagePress | null): void {
    const presses = new Map(cell.get().presses);
    if (press) presses.set(key, press);
    else presses.delete(key);
    cell.set({ presses });
  }
  const reset = () => cell.set({ presses: new Map() });

  return {
    snapshots,
    pressOf,
    begin: (key: string, press: BegunPress) => put(key, { ...press, phase: 'calling' }),
    settle(key: string, pressId: string, outcome: string): void {
      const press = pressOf(cell.get(), key);
      if (press?.pressId !== pressId) return;
      const isOver = outcome === 'done' || outcome === 'failed';
      put(key, isOver ? null : { ...press, phase: 'unconfirmed', outcome, sentAt: clock.monotonicNow() });
    },
    dismiss(key: string, pressId: string): void {
      if (pressOf(cell.get(), key)?.pressId === pressId) put(key, null);
    },
    reset,
    dispose: reset,
  };
}
