import type { Texts } from '../../../../foundation/messages/texts.ts';
import { agentDisplayName } from '../../../../foundation/model/bots/agentDisplayName.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import type { Client } from '../../../client/client.ts';
import type { ShowToast } from '../../../client/notices/Toasts.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { isTransportFailure } from '../../../client/roster/writeFailures.ts';
import { failureCodes } from '../../../client/transport/failureCodes.ts';
import type { SidebarState } from '../sidebarState.ts';

export interface ActionDeps {
  client: Pick<
    Client,
    'roster' | 'selection' | 'mainAgent' | 'alert' | 'desktopWindow' | 'uiState' | 'sidebarSections'
  >;
  state: SidebarState;
  texts: Texts;
  showToast: ShowToast;
}

export const nameOf = (agent: AgentRow, { client, texts }: ActionDeps): string =>
  agentDisplayName(agent, client.roster.snapshots.get().agents.rows, texts).name;

/** A refusal is worded for people; the message of any other failure is for logs. */
export function reasonOf(error: unknown): { description?: string } {
  if (!(error instanceof ClientError) || isTransportFailure(error)) return {};
  const { code, transportKind } = error.failure;
  const isWorded = code !== failureCodes.transport && transportKind === undefined && error.message !== code;
  return isWorded ? { description: error.message } : {};
}
