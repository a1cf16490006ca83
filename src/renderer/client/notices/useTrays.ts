import { useMemo } from 'react';
import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

type TrayCommand = { kind: 'dismiss'; trayId: string } | { kind: 'clear' };

export function useTrays() {
  const { trays } = useClient();
  const { dispatch, isPending, failure } = useAction((command: TrayCommand) =>
    command.kind === 'dismiss' ? trays.dismiss(command.trayId) : trays.clear(),
  );
  return useMemo(
    () => ({
      dismiss: (trayId: string) => dispatch({ kind: 'dismiss', trayId }),
      clear: () => dispatch({ kind: 'clear' }),
      isPending,
      failure,
    }),
    [dispatch, isPending, failure],
  );
}
