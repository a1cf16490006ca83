import { useRef } from 'react';
import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

export type StopPhase = 'idle' | 'stopping' | 'failed';

export function useStopCloudAgent(bcId: string): { phase: StopPhase; stop(): void } {
  const { isPending, failure, attempt } = useAction(useClient().cloudAgents.stop);
  // Two presses can come before the first has rendered.
  const isRunning = useRef(false);
  return {
    phase: isPending ? 'stopping' : failure ? 'failed' : 'idle',
    stop() {
      if (isRunning.current) return;
      isRunning.current = true;
      void attempt(bcId).finally(() => (isRunning.current = false));
    },
  };
}
