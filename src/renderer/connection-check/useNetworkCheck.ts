import { useCallback, useEffect, useState } from 'react';
import { useClient } from '../client/useClient.tsx';
import { captureError } from '../platform/errorReports.ts';
import type { CheckState } from './verdict.ts';

const BEGUN: CheckState = { phase: 'running', steps: [] };

/** Checks the connection at once, and again whenever asked to. */
export function useNetworkCheck(): CheckState & { checkAgain(): void } {
  const { desktop } = useClient();
  const [state, setState] = useState(BEGUN);
  const check = useCallback(() => {
    const stop = desktop.subscribe({
      'network-diagnostics': ({ steps }) => setState({ phase: 'running', steps }),
    });
    desktop
      .runNetworkDiagnostics()
      .then(({ steps }) => setState({ phase: 'finished', steps }))
      .catch((error: unknown) => {
        captureError(error, { area: 'network-debugger' });
        setState(({ steps }) => ({ phase: 'broken', steps }));
      })
      .finally(stop);
  }, [desktop]);
  useEffect(check, [check]);
  const checkAgain = () => {
    setState(BEGUN);
    check();
  };
  return { ...state, checkAgain };
}
