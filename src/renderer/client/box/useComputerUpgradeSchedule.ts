import { useMemo } from 'react';
import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

export function useComputerUpgradeSchedule() {
  const store = useClient().computerUpgradeSchedule;
  const schedule = useAction(store.schedule);
  const reschedule = useAction(store.reschedule);
  const cancel = useAction(store.cancel);
  const dismissTerminal = useAction(store.dismissTerminal);
  return useMemo(() => {
    const all = [schedule, reschedule, cancel, dismissTerminal];
    return {
      schedule: schedule.run,
      reschedule: reschedule.run,
      cancel: cancel.run,
      dismissTerminal: dismissTerminal.run,
      isPending: all.some(({ isPending }) => isPending),
      failure: all.find(({ failure }) => failure !== null)?.failure ?? null,
    };
  }, [schedule, reschedule, cancel, dismissTerminal]);
}
