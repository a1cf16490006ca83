import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

/** Null goes back to the zone that was detected. */
export function useTimeZoneOverride() {
  const { dispatch, isPending, pendingArgs, failure } = useAction(useClient().timeZone.setOverride);
  return { setOverride: dispatch, isPending, pendingArgs, failure };
}
