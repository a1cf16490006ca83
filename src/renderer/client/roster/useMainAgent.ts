import { useEffect } from 'react';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import type { MainAgentPointer } from './mainAgent.ts';

export function useMainAgent(): MainAgentPointer {
  const { mainAgent } = useClient();
  useEffect(() => mainAgent.load(), [mainAgent]);
  return useStore(mainAgent.snapshots);
}
