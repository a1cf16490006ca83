import { useState } from 'react';

export interface ListState {
  isSettled: boolean;
  isVisible: boolean;
  /** Where new rows come. With `start`, rows after a known one are an older page and don't count. */
  placement: 'start' | 'anywhere';
}

export interface Arrivals {
  scope: string;
  signature: string;
  isBaselined: boolean;
  known: ReadonlySet<string>;
  entering: ReadonlySet<string>;
}

const none: ReadonlySet<string> = new Set();

/** Returns the same record while nothing has changed. */
export function nextArrivals(
  before: Arrivals | null,
  ids: readonly string[],
  list: ListState,
  scope: string,
): Arrivals {
  const signature = JSON.stringify(ids);
  const baseline = (isBaselined: boolean) => ({
    scope,
    signature,
    isBaselined,
    known: new Set(ids),
    entering: none,
  });
  if (before?.scope !== scope) return baseline(list.isSettled);
  if (!before.isBaselined)
    return before.signature === signature && !list.isSettled ? before : baseline(list.isSettled);
  if (before.signature === signature) return before;

  const firstKnown = ids.findIndex((id) => before.known.has(id));
  if (before.known.size > 0 && firstKnown < 0) return baseline(true);
  const hasArrived = (id: string, at: number) =>
    list.isVisible &&
    !before.known.has(id) &&
    (list.placement === 'anywhere' || firstKnown < 0 || at < firstKnown);
  const entering = ids.filter((id, at) => before.entering.has(id) || hasArrived(id, at));
  return { ...baseline(true), entering: entering.length > 0 ? new Set(entering) : none };
}

/** The rows that play their entry animation. `scope` names whose list it is. */
export function useInfoPaneArrivals(
  ids: readonly string[],
  list: ListState,
  scope = '',
): ReadonlySet<string> {
  const [stored, store] = useState(() => nextArrivals(null, ids, list, scope));
  const record = nextArrivals(stored, ids, list, scope);
  if (record !== stored) store(record);
  return record.entering;
}
