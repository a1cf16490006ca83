import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { DEFAULT_MCP_ACCOUNT_KEY } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { connectorKeyOf, identityOfKey } from '../../client/integrations/mcp/connectorKeys.ts';
import { tailnetChoiceOfSlot, tailnetSlotIdOf } from '../../client/integrations/tailnetSlots.ts';
import { clientRefusal } from '../../client/transport/failures.ts';
import { useClient } from '../../client/useClient.tsx';
import { PERSONAL_TAILNET, PERSONAL_TAILNET_PREFIX } from '../../platform/tailnetScopeKey.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** Rows of single accounts append the account to the server's own name. */
export function slotIdOf(slot: McpServerSummary): string {
  const { serverIdentifier, accountKey } = identityOfKey(connectorKeyOf(slot));
  return serverIdentifier === PERSONAL_TAILNET && accountKey !== DEFAULT_MCP_ACCOUNT_KEY
    ? PERSONAL_TAILNET_PREFIX + accountKey
    : serverIdentifier;
}

/** Which of the tailnets the box reaches by name, and how to change that. */
export function useTailnetDefaultSlot() {
  const { teamTailnets } = useClient();
  const tailnets = useStoreSelector(teamTailnets.snapshots, shownValue);
  const teams = tailnets?.teams ?? [];
  const { attempt, isPending, failure } = useAction(async (slot: McpServerSummary) => {
    const choice = tailnetChoiceOfSlot(slotIdOf(slot), teams);
    if (!choice) throw clientRefusal('unnamed_tailnet_slot', 'This row names no tailnet.');
    await teamTailnets.setActive(choice);
  });
  const defaultSlotId = tailnetSlotIdOf(tailnets?.active ?? null, teams);
  return {
    isDefaultSlot: (slot: McpServerSummary) => slotIdOf(slot) === defaultSlotId,
    /** Null for a slot that names no tailnet. */
    makeDefault: (slot: McpServerSummary) =>
      tailnetChoiceOfSlot(slotIdOf(slot), teams) && (() => void attempt(slot)),
    isPending,
    hasFailed: failure !== null,
  };
}
