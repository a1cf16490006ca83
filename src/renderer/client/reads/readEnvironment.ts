import { type ComponentType, createContext } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import type { ForcedRead } from './readSource.ts';

export type ReadSize = 'panel' | 'row' | 'inline';

export interface ReadRetry {
  owner: string;
  command: string;
  isPending: boolean;
  run(): void;
}

export type ReadStatusProps = { read: string; size: ReadSize } & (
  | { state: 'loading' /** Keeps room for the button that a failure would bring. */; reservesRetry: boolean }
  | { state: 'failed'; copy: { message: MessageId; detail: string | null }; retry: ReadRetry | null }
);

export interface ReadOverrides {
  forced: CellView<ReadonlyMap<string, ForcedRead>>;
  force(name: string, state: ForcedRead): void;
  clear(name: string): void;
}

export interface Rereading {
  /** Gives a `subscribe` for the cell that also repeats failed reads, as long as somebody follows it. */
  rereadSubscriber(cell: CellView<ReadState<unknown>>, reread: () => void): (fn: () => void) => () => void;
  /** The reads whose first failures aren't shown. */
  quietCold: CellView<{ isOffline: boolean; held: ReadonlySet<CellView<unknown>> }>;
}

/** What the window gives to every read in it. */
export interface ReadEnvironment {
  /** Draws what stands in place of a value. */
  ReadStatus: ComponentType<ReadStatusProps> | null;
  overrides: ReadOverrides | null;
  rereading: Rereading | null;
  isBoxParked: CellView<boolean> | null;
}

export const ReadEnvironmentContext = createContext<ReadEnvironment>({
  ReadStatus: null,
  overrides: null,
  rereading: null,
  isBoxParked: null,
});
