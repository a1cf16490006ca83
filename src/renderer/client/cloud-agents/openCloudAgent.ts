import { reportOutcome } from '../../platform/errorReports.ts';
import type { Client } from '../client.ts';
import { useClient } from '../useClient.tsx';
import type { CloudAgentOpenTarget } from './openTarget.ts';

/** Opens a run outside of the app: in `target`, or else where the user last opened one. */
export function openCloudAgent(
  { desktop, cloudAgentOpenTarget }: Pick<Client, 'desktop' | 'cloudAgentOpenTarget'>,
  bcId: string,
  target: CloudAgentOpenTarget = cloudAgentOpenTarget.snapshots.get(),
): void {
  reportOutcome('open-cloud-agent', desktop.openCloudAgent({ ksId: bcId, target }));
}

export function useOpenCloudAgent() {
  const client = useClient();
  return (bcId: string, target?: CloudAgentOpenTarget) => openCloudAgent(client, bcId, target);
}
