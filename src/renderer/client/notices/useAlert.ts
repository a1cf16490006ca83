import { useMemo } from 'react';
import { useClient } from '../useClient.tsx';
import type { AlertRequest, AlertStore } from './alert.ts';

export interface Alerts {
  raise: AlertStore['alert'];
  raiseWhenFree: AlertStore['alertWhenFree'];
  /** Whether one that was raised through this hook is still unanswered. */
  isPending(): boolean;
  cancel(): void;
}

export function useAlert(): Alerts {
  const { alert } = useClient();
  return useMemo(() => countingAlerts(alert), [alert]);
}

function countingAlerts(store: AlertStore): Alerts {
  let pending = 0;
  const counted = (raise: AlertStore['alert']) => (request: AlertRequest) => {
    pending++;
    return raise(request).finally(() => pending--);
  };
  return {
    raise: counted(store.alert),
    raiseWhenFree: counted(store.alertWhenFree),
    isPending: () => pending > 0,
    cancel: store.cancel,
  };
}
