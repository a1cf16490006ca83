import type { Texts } from '../../../../foundation/messages/texts.ts';
import { agentDisplayName } from '../../../../foundation/model/bots/agentDisplayName.ts';
import type { Client } from '../../../client/client.ts';
import type { ShowToast } from '../../../client/notices/Toasts.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import type { SidebarState } from '../sidebarState.ts';

export interface ActionDeps {
  client: Pick<
    Client,
    | 'launcher'
    | 'roster'
    | 'selection'
    | 'mainAgent'
    | 'accountScope'
    | 'alert'
    | 'desktop'
    | 'desktopWindow'
    | 'uiState'
    | 'sidebarSections'
    | 'reports'
  >;
  state: SidebarState;
  texts: Texts;
  showToast: ShowToast;
}

export const nameOf = (agent: AgentRow, { client, texts }: ActionDeps): string =>
  agentDisplayName(agent, client.roster.snapshots.get().agents.rows, texts).name;
