import { type ReactNode, use, useEffect, useMemo, useState } from 'react';
import type { ConnectorOffer } from '../../../card-formats/connectorOffers.ts';
import type { McpServerSummary, PluginListing } from '../../../contracts/host/connectors.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useAccessFlag } from '../../client/account/access.ts';
import type { AccountNames } from '../../client/integrations/accountNames.ts';
import { mcpStatusText } from '../../client/integrations/mcp/connectorTexts.ts';
import type { EffectivePlugins } from '../../client/integrations/mcp/mcpStore.ts';
import { signInLine, signInText } from '../../client/integrations/mcp/signInTexts.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { markUnavailableEntries } from '../catalog/isOffered.ts';
import { catalogOf } from '../catalog/mergeCatalog.ts';
import { catalogIn } from '../catalog/useCatalog.ts';
import { BanksCard } from '../finance/BanksCard.tsx';
import { FINANCE_PLUGIN } from '../finance/financePlugin.ts';
import { ChangesWithoutApprovalNote } from '../plugin-detail/ChangesWithoutApprovalNote.tsx';
import { useSignOutOfBot } from '../signingOut.ts';
import { type AccountPillItem, accountLabelOf, accountPillsOf } from './accountPills.ts';
import { useCardServers, useCardSource } from './cardSource.ts';
import { catalogEntryNamed, preferredCardTarget, resolveConnectorTarget } from './cardTarget.ts';
import { ConnectorCardFace } from './ConnectorCardFace.tsx';
import { text } from './messages.ts';
import { AdminHelpNote, connectorFailureCopyText, FailurePill } from './pills.tsx';
import { SeveralAccounts } from './SeveralAccounts.tsx';
import { SignInActions } from './SignInActions.tsx';
import { useConnectFromCard } from './useConnectFromCard.ts';
import { useConnectionChoices } from './useConnectionChoices.ts';
import { useConnectorCardReports } from './useConnectorCardReports.ts';

/** News comes by itself; this catches what was missed. */
const POLL_MS = 60_000;

export interface ChatConnectorCardProps {
  offer: ConnectorOffer;
  cardId: string;
  agentId: string;
  sessionId?: string | undefined;
  /** The viewer can only read the conversation, and so connects nothing. */
  isReadOnly?: boolean;
}

/** A connector that a Bot asks for. The card stays the same from the question to the connection. */
export function ChatConnectorCard(props: ChatConnectorCardProps) {
  const { offer, cardId, agentId, sessionId, isReadOnly = false } = props;
  const texts = useTexts();
  const { say } = texts;
  const { mcp, connectorSignIns, accountNames } = useClient();
  const names = useStore(accountNames.snapshots);
  useEffect(() => mcp.retainServers({ pollIntervalMs: POLL_MS }), [mcp]);

  const source = useCardSource(agentId, sessionId);
  const servers = useCardServers(source);
  const named = useMemo(() => preferredCardTarget(servers ?? [], offer), [servers, offer]);
  const target = useMemo(() => servers && resolveConnectorTarget(servers, named), [servers, named]);
  const row = target?.kind === 'ambiguous' ? target.preferredTarget : target?.target;
  const choices = useConnectionChoices({
    servers: servers ?? [],
    named: row,
    namesOneRow: named.serverId !== undefined && named.serverId === row?.serverIdentifier,
  });
  const listed = !target ? [] : target.kind === 'resolved' ? [target.target] : target.targets;
  const rows = choices?.map(({ server }) => server) ?? listed;
  const isMissing = servers != null && !row;
  const catalog = useCardCatalog(isMissing);
  const entry = catalog && catalogEntryNamed(catalog, named);

  const handoffs = useStore(connectorSignIns.snapshots);
  const accounts = accountPillsOf(rows, handoffs, say, names);
  const handoff = accounts.find((account) => account.row === row)?.handoff;
  const signIns = accounts.flatMap((account) => account.handoff ?? []);
  const signingIn = signIns.find(({ status }) => status === 'waiting') ?? signIns[0];
  const isStarting = row?.status === 'initializing';
  const connect = useConnectFromCard({ row, entry, connector: named.connector, source, cardId, agentId });
  const name = row?.name ?? entry?.displayName ?? named.connector;
  const isConnected = accounts.length > 0 && accounts.every((account) => account.isConnected);
  const reports = useConnectorCardReports({ name, serverId: row?.id, cardId, agentId, accounts, handoff });

  const [hasConnectedHere, noteConnectedHere] = useState(false);
  const start = (account: AccountPillItem | undefined) => {
    reports.noteClick();
    noteConnectedHere(true);
    connect.authorizeFromCard({
      ...(account && { row: account.row }),
      ...(account?.handoff?.microsoftAccountType && {
        microsoftAccountType: account.handoff.microsoftAccountType,
      }),
    });
  };
  const own = accounts.find((account) => account.row === row);
  const reopen = () => row && connectorSignIns.reopen(row, () => start(own));
  const cancel = () => row && void connectorSignIns.cancel(row);
  const bot = useAgentRow(agentId)?.name ?? say(text.yourBot);
  const signOut = useSignOutOfBot(
    { agentId, botName: bot, sessionId: source.kind === 'own' ? '' : (source.sessionId ?? '') },
    source.kind === 'own' || !row ? [] : [row],
  );
  const reason = offer.reason ?? say(text.wantsIt);
  const reachesBanks = useReachesBanks(isConnected ? row?.pluginId : undefined);
  const isTurnedOff = row?.status === 'disabledByTeamAdminPolicy';
  const isPending = servers === undefined || (isMissing && !catalog);
  const openReference = use(ShellActionsContext)?.openReference;
  const face = {
    name,
    icon: { iconId: entry?.iconId, iconUrl: row?.logoUrl ?? entry?.iconUrl },
    // A connector of a team's Bot may be any server that its managers have described.
    provenance: source.kind === 'own' && isOfficial(row, entry) ? ('official' as const) : undefined,
  };

  // The tools of a team's Bot are its manager's to set.
  const news = hasConnectedHere && source.kind === 'own' && row && (
    <span className="tamb-connector-card__news">
      <ChangesWithoutApprovalNote
        server={row}
        onOpenTools={openReference && (() => openReference({ kind: 'mcp-server', id: row.id }, row.name))}
      />
    </span>
  );

  let shown: ReactNode;
  if (servers === null)
    shown = (
      <ConnectorCardFace
        {...face}
        subtitle={say(text.unread)}
        actions={
          <Button variant="secondary" onClick={mcp.refreshServers}>
            {say(text.retry)}
          </Button>
        }
      />
    );
  else if (isPending) shown = <ConnectorCardFace {...face} subtitle={reason} isPending />;
  else if (accounts.length > 1)
    shown = (
      <SeveralAccounts
        {...{ face, bot, accounts, choices, isReadOnly, connect, start }}
        subtitle={
          <>
            {connect.problem ?? (signingIn && signInLine(signingIn, texts)) ?? say(text.usesFirst, { bot })}
            {news}
          </>
        }
      />
    );
  else if (isConnected && reachesBanks)
    shown = <BanksCard {...{ face, reason, isReadOnly }} onLink={connect.linkBank} />;
  else if (isConnected && row)
    shown = (
      <ConnectorCardFace
        {...face}
        isConnected
        subtitle={
          <>
            {accountSubtitle(row, say, names) ?? reason}
            {news}
          </>
        }
        actions={
          signOut &&
          !isReadOnly && (
            <Button variant="ghost" size="sm" onClick={signOut}>
              {say(text.disconnectOwn)}
            </Button>
          )
        }
      />
    );
  else if (isTurnedOff) shown = <ConnectorCardFace {...face} subtitle={say(text.turnedOff)} />;
  else
    shown = (
      <ConnectorCardFace
        {...face}
        isBusy={connect.isBusy || isStarting}
        subtitle={
          connect.problem ??
          (handoff && signInText(handoff, texts)) ??
          (row && hasFailed(row) ? mcpStatusText(row.statusDetail, texts) : null) ??
          reason
        }
        accounts={
          handoff?.failureDetail &&
          !handoff.adminBlock && (
            <FailurePill
              failure={handoff.failureDetail}
              copyText={connectorFailureCopyText(handoff, name, texts)}
            />
          )
        }
        note={
          handoff?.adminBlock ? (
            <AdminHelpNote reason={say(text.adminHelp)} />
          ) : (
            handoff?.status === 'waiting' &&
            handoff.portConflictDetail && (
              <p className="tamb-connector-card__note">{handoff.portConflictDetail}</p>
            )
          )
        }
        actions={
          !isReadOnly && (
            <SignInActions
              {...{ offer, handoff, reopen, cancel }}
              isBusy={connect.isBusy || isStarting}
              isRetry={connect.problem !== null || (row?.transport === 'stdio' && !row.disabledByUser)}
              copyText={handoff?.adminBlock && connectorFailureCopyText(handoff, name, texts)}
              onConnect={() => start(own)}
            />
          )
        }
      />
    );
  return shown;
}

/** A server that runs as a command fails along with the Bot's computer. */
const hasFailed = ({ status }: McpServerSummary) => status === 'error' || status === 'disconnected';

type Say = ReturnType<typeof useTexts>['say'];

/** Whether it is from the marketplace that is open to all. */
const isOfficial = (row: McpServerSummary | undefined, entry: CatalogEntry | undefined): boolean =>
  row
    ? row.pluginId !== undefined && row.pluginTeam === undefined && !row.isTeamServer
    : entry?.isPublicListed === true;

/** Null for an account without a name or an address: nothing more is known of it. */
function accountSubtitle(row: McpServerSummary, say: Say, names: AccountNames): string | null {
  const { label } = accountLabelOf(row, say, names);
  return label === say(text.defaultAccount) ? null : label;
}

const noPlugins: CellView<ReadState<EffectivePlugins>> = createCell({ status: 'loading' });
const notAsked: CellView<ReadState<{ plugins: PluginListing[]; includesPrivateMarketplaces: boolean }>> =
  createCell({ status: 'loading' });

function useReachesBanks(pluginId: string | undefined): boolean {
  const { mcp } = useClient();
  return useStoreSelector(
    pluginId === undefined ? noPlugins : mcp.effectivePluginsSnapshots,
    (state) => shownValue(state)?.byId.get(pluginId ?? '')?.name === FINANCE_PLUGIN,
  );
}

/** The catalogue, which is read only where the user doesn't have the connector yet. */
function useCardCatalog(isWanted: boolean): readonly CatalogEntry[] | undefined {
  const { mcp } = useClient();
  const { say } = useTexts();
  const listed = useStoreSelector(isWanted ? mcp.catalogSnapshots : notAsked, (state) =>
    state.status === 'failed' && !state.previous ? WITHOUT_CATALOG : catalogIn(state),
  );
  const servers = useStoreSelector(mcp.serverSnapshots, shownValue);
  const isOrvoConnectorsOnly = useAccessFlag('orvoConnectorsOnly');
  return useMemo(() => {
    const catalog = listed && catalogOf(say, listed, []);
    if (!catalog || !isOrvoConnectorsOnly) return catalog;
    return markUnavailableEntries(catalog, [
      ...(servers?.servers ?? []),
      ...(servers?.catalogOnlyServers ?? []),
    ]);
  }, [say, listed, servers, isOrvoConnectorsOnly]);
}

/** Stands in for a catalogue that couldn't be read: the user can still look in the marketplace. */
const WITHOUT_CATALOG = { plugins: [], includesPrivateMarketplaces: false };
