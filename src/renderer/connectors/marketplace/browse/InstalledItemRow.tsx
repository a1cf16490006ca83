import type { ReactNode } from 'react';
import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { accountKeyOf } from '../../../client/integrations/mcp/connectorKeys.ts';
import { mcpStatusText } from '../../../client/integrations/mcp/connectorTexts.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { ConnectorIcon } from '../../card/ConnectorIcon.tsx';
import { PluginTeamLabel } from '../grid/chips.tsx';
import { PluginStatusChip } from '../grid/PluginStatusChip.tsx';
import { ReconnectButton, ServerSignInAction } from '../../plugin-detail/signIn.tsx';
import { useSignInState } from '../../sign-in/useSignInState.ts';
import { useMarketplace } from '../marketplaceContext.ts';
import { text } from './messages.ts';
import { text as statusText } from '../grid/messages.ts';
import { type GridRow, nameOfGridRow } from '../model/gridRows.ts';
import { PluginsRow, ROW_ICON_PX } from './PluginsRow.tsx';

/** The most urgent first: that one says how a plugin stands as a whole. */
const URGENCY: readonly McpServerSummary['status'][] = [
  'needsAuth',
  'error',
  'needsGrant',
  'initializing',
  'disconnected',
  'connected',
  'disabledByTeamAdminPolicy',
];

/** A server that is off says nothing about the others. */
const urgencyOf = ({ status, disabledByUser }: McpServerSummary): number =>
  disabledByUser ? URGENCY.length : URGENCY.indexOf(status);

/** The server that says how a row stands: the most urgent one. */
const leadingServerOf = (row: GridRow): McpServerSummary | undefined =>
  row.kind === 'connector'
    ? row.server
    : row.connectors.toSorted((one, other) => urgencyOf(one) - urgencyOf(other))[0];

/** It was signed in to before, and its service refuses that now. */
const callsForReconnect = ({ status, statusDetail }: McpServerSummary): boolean =>
  status === 'error' && statusDetail?.kind === 'failed_to_load' && statusDetail.reason === 'token_expired';

/** All accounts of a server have the same tools. */
function toolsOf(rows: readonly McpServerSummary[]): number {
  const byServer = new Map<string, number>();
  for (const { id, toolCount } of rows) byServer.set(id, Math.max(toolCount, byServer.get(id) ?? 0));
  return [...byServer.values()].reduce((sum, count) => sum + count, 0);
}

function subtitleOf(row: GridRow, lead: McpServerSummary | undefined, texts: Texts): string {
  const { say } = texts;
  const description = row.kind === 'plugin' ? row.entry.description : '';
  if (!lead) return description;
  const problem = lead.status === 'connected' ? null : mcpStatusText(lead.statusDetail, texts);
  if (problem) return problem;
  const servers = row.kind === 'plugin' ? row.connectors : [lead];
  const tools = toolsOf(servers);
  const accounts = lead.accounts?.filter(({ hasToken }) => hasToken).length ?? 0;
  if (tools === 0) return description;
  return accounts > 0 ? say(text.accountsAndTools, { accounts, tools }) : say(text.tools, { count: tools });
}

const showInView = (item: HTMLLIElement | null) => item?.scrollIntoView({ block: 'center' });

/** Something that the user has, with its status and what helps. */
export function InstalledItemRow({ row }: { row: GridRow }) {
  const texts = useTexts();
  const { open, actions, addedName } = useMarketplace();
  const lead = leadingServerOf(row);
  const signIn = useSignInState(lead);
  const isBusy = lead !== undefined && actions.busyServerIds.has(lead.id);
  const name = nameOfGridRow(row);
  const icon =
    row.kind === 'plugin'
      ? { iconId: row.entry.iconId, iconUrl: lead?.logoUrl ?? row.entry.iconUrl }
      : { iconUrl: row.server.logoUrl, address: row.server.url };

  let end: { status?: ReactNode; action?: ReactNode } = {};
  if (lead?.needsPluginSetup && row.kind === 'plugin') end = { status: <PluginStatusChip server={lead} /> };
  else if (lead?.status === 'needsAuth')
    end = {
      action: (
        <ServerSignInAction
          isListed
          server={lead}
          isBusy={isBusy}
          onSignIn={(serverId) =>
            void actions.signInServer(serverId, { accountKey: accountKeyOf(lead), entryPoint: 'yours_tab' })
          }
        />
      ),
    };
  else if (lead && callsForReconnect(lead))
    end = {
      action: (
        <ReconnectButton server={lead} isBusy={isBusy} onReconnect={actions.accountActionsFor().reconnect} />
      ),
    };
  else if (lead) end = { status: <PluginStatusChip server={lead} /> };
  else if (row.kind === 'plugin' && row.entry.native)
    end = {
      status: (
        <span className="tamb-plugins__status" data-tone="connected">
          {texts.say(statusText.connected)}
        </span>
      ),
    };

  return (
    <PluginsRow
      ref={row.kind === 'connector' && name === addedName ? showInView : undefined}
      icon={<ConnectorIcon name={name} {...icon} size={ROW_ICON_PX} />}
      name={name}
      badge={row.installMode !== 'user' && row.installMode !== 'unknown' && <PluginTeamLabel />}
      subtitle={signIn?.text ?? subtitleOf(row, lead, texts)}
      {...end}
      onOpen={() => {
        if (row.kind === 'connector') open({ kind: 'installed', serverId: row.server.id });
        else open({ kind: lead?.needsPluginSetup ? 'setup' : 'plugin', entryId: row.entry.id });
      }}
    />
  );
}
