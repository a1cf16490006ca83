import { useEffect, useMemo, useSyncExternalStore } from 'react';
import type { PrepaidWallet, ReadObserver, ReadSnapshot } from '../../client/credits/prepaid.ts';
import { usePrepaidClient } from '../CommerceRoot.tsx';

/** What a read shows, for as long as the view is there. */
export function useReadObserver<T>(observer: ReadObserver<T>): ReadSnapshot<T> {
  useEffect(() => observer.dispose, [observer]);
  return useSyncExternalStore(observer.subscribe, observer.getSnapshot);
}

/** The wallet stays while it is read again, and after that has failed. */
export function usePrepaidWallet(): {
  status: ReadSnapshot<PrepaidWallet>['status'];
  wallet: PrepaidWallet | undefined;
  /** It may be an old one that is just being read again. */
  isRevalidating: boolean;
  refresh: ReadObserver<PrepaidWallet>['refresh'];
} {
  const { client } = usePrepaidClient();
  const observer = useMemo(() => client.observeWallet(), [client]);
  const { status, data, isRevalidating } = useReadObserver(observer);
  return { status, wallet: data, isRevalidating, refresh: observer.refresh };
}
