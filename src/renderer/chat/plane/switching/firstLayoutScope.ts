import { createListeners, type Stop } from '../../../../foundation/ports/listeners.ts';

/** A plane commits one report, when it is fit to be shown or has been waited for long enough. */
export interface FirstLayoutReport {
  outcome: 'settled' | 'nothing-to-wait-for' | 'deadline';
  hasRows: boolean;
}

/** Where planes tell the view that covers them of their first layout. */
export interface FirstLayoutScope {
  reports: ReadonlyMap<string, FirstLayoutReport>;
  /** Null takes the report back: the next plane under that key is laid out anew. */
  report(planeKey: string, report: FirstLayoutReport | null): void;
  subscribe: (fn: () => void) => Stop;
}

export function createFirstLayoutScope(): FirstLayoutScope {
  const reports = new Map<string, FirstLayoutReport>();
  const listeners = createListeners();
  return {
    reports,
    report(planeKey, report) {
      if (report) reports.set(planeKey, report);
      else reports.delete(planeKey);
      listeners.tell();
    },
    subscribe: listeners.add,
  };
}
