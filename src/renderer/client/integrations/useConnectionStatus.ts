import type { McpListingState } from '../../../contracts/host/connectors.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

const notAsked: CellView<ReadState<McpListingState>> = createCell({ status: 'empty' });

/** Whether the user has connected a service, by its own name. For null, nothing is asked. */
export function useConnectionStatus(service: string | null): 'loading' | 'connected' | 'notConnected' {
  const { mcp } = useClient();
  return useStoreSelector(service === null ? notAsked : mcp.serverSnapshots, (state) => {
    const servers = shownValue(state)?.servers;
    if (!servers) return state.status === 'loading' ? 'loading' : 'notConnected';
    return servers.some((row) => row.status === 'connected' && row.name.toLowerCase() === service)
      ? 'connected'
      : 'notConnected';
  });
}
