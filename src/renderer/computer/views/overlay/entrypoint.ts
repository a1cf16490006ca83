import { agentId, nonEmptyText } from '../../../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional } from '../../../../foundation/validate/rpcValidator.ts';
import type { Client } from '../../../client/client.ts';
import { declareEntrypoint } from '../../../platform/navigation/declareEntrypoint.ts';

export interface ComputerParams {
  agentId: string;
  /** Whose screen, if not the open Bot's own. */
  subagentId?: string | undefined;
}

export default declareEntrypoint<ComputerParams>({
  params: rpcObject({ agentId, subagentId: rpcOptional(nonEmptyText) }),
  availability: ({ auth, selection }: Client) =>
    auth.snapshots.get().status.kind === 'logged-in' && selection.readCurrentAgentId() !== null,
});
