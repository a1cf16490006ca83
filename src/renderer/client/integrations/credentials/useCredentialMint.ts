import { useEffect, useState } from 'react';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { createDebouncePolicy } from '../../../../foundation/timing/debounce.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { useClient } from '../../useClient.tsx';
import { createConnectStageHolder } from './connectStage.ts';

const connectedHold = createDebouncePolicy({ name: 'tamb-onepassword-connected-hold', delayMs: 1200 });

/** Connects a service account of 1Password. The token goes to the host and stays nowhere. */
export function useCredentialMint() {
  const { credentials } = useClient();
  const [holder] = useState(() => createConnectStageHolder(connectedHold));
  const stage = useStore(holder.stages);
  const readiness = useStore(credentials.readinessSnapshots);
  useEffect(() => void credentials.refreshReadiness(), [credentials]);
  useEffect(() => () => holder.set(null), [holder]);
  return {
    readiness,
    stage,
    /** Also while the success is on show. */
    isMinting: stage !== null,
    /** Fails when nothing was connected. */
    async start(wish: ArgsOf<'startCredentialMint'>): Promise<void> {
      holder.set('checking');
      try {
        await credentials.startMint(wish);
      } catch (error) {
        holder.set(null);
        void credentials.refresh();
        throw error;
      }
      holder.holdConnected(() => void credentials.refresh().finally(() => holder.set(null)));
    },
  };
}
