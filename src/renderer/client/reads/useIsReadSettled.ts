import type { CellView } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

const empty = { status: 'empty' } as const;
const nothingRead: CellView<ReadState<unknown>> = { get: () => empty, subscribe: () => () => {} };

/** Whether the first read has ended, one way or another. Without a cell there is nothing to wait for. */
export const useIsReadSettled = (read: CellView<ReadState<unknown>> | null): boolean =>
  useStoreSelector(
    read ?? nothingRead,
    (state) => state.status !== 'loading' || state.previous !== undefined,
  );
