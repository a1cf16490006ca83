import { useMemo } from 'react';
import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import { useClient } from '../useClient.tsx';

const cellsOf = new WeakMap<AbortSignal, Map<string, Cell<unknown>>>();

/**
 * Keeps what a control shows of a call under way, or what was chosen for the call. `place` names what the call is
 * about. The cell outlives the control, which may leave the screen and come back before the answer, and ends with the
 * account.
 */
export function useLastingCell<Value>(place: string, initial: Value): Cell<Value> {
  const account = useClient().accountScope();
  return useMemo(() => {
    const cells = cellsOf.get(account) ?? new Map<string, Cell<unknown>>();
    cellsOf.set(account, cells);
    const cell = (cells.get(place) as Cell<Value> | undefined) ?? createCell(initial);
    cells.set(place, cell as Cell<unknown>);
    return cell;
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- as in `useState`, only the first one counts
  }, [account, place]);
}
