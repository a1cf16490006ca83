import { type ReactNode, useEffect, useMemo } from 'react';
import type { ConnectorOffer } from '../../../card-formats/connectorOffers.ts';
import type { McpServerSummary, PluginListing } from '../../../contracts/host/connectors.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { mcpStatusText } from '../../client/integrations/mcp/connectorTexts.ts';
import type { SignInHandoffEntry } from '../../client/integrations/mcp/signInHandoff.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { catalogOf } from '../catalog/mergeCatalog.ts';
import { catalogIn } from '../catalog/useCatalog.ts';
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
  /** Who only reads the conversation connects nothing. */
  isReadOnly?: boolean;
}

/** A connector that a Bot asks for. The card stays the same from the question to the connection. */
export function ChatConnectorCard(props: ChatConnectorCardProps) {
  const { offer, cardId, agentId, sessionId, isReadOnly = false } = props;
  const texts = useTexts();
  const { say } = texts;
  const { mcp, connectorSignIns } = useClient();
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
  const accounts = accountPillsOf(rows, handoffs, say);
  const handoff = accounts.find((account) => account.row === row)?.handoff;
  const signingIn = accounts.find((account) => account.handoff)?.handoff;
  const isStarting = row?.status === 'initializing';
  const connect = useConnectFromCard({ row, entry, connector: named.connector, source, cardId, agentId });
  const name = row?.name ?? entry?.displayName ?? named.connector;
  const isConnected = accounts.length > 0 && accounts.every((account) => account.isConnected);
  const reports = useConnectorCardReports({ name, serverId: row?.id, cardId, agentId, accounts, handoff });

  const start = (account: AccountPillItem | undefined) => {
    reports.noteClick();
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
  const reason = offer.reason ?? say(text.wantsIt);
  const isTurnedOff = row?.status === 'disabledByTeamAdminPolicy';
  const isPending = servers === undefined || (isMissing && !catalog);
  const face = {
    name,
    icon: { iconId: entry?.iconId, iconUrl: row?.logoUrl ?? entry?.iconUrl },
    provenance: isOfficial(row, entry) ? ('official' as const) : undefined,
  };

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
          connect.problem ??
          signingIn?.failureDetail ??
          sentenceOf(signingIn, say) ??
          say(text.usesFirst, { bot })
        }
      />
    );
  else if (isConnected && row)
    shown = <ConnectorCardFace {...face} isConnected subtitle={accountSubtitle(row, say) ?? reason} />;
  else if (isTurnedOff) shown = <ConnectorCardFace {...face} subtitle={say(text.turnedOff)} />;
  else
    shown = (
      <ConnectorCardFace
        {...face}
        isBusy={connect.isBusy || isStarting}
        subtitle={
          connect.problem ??
          sentenceOf(handoff, say) ??
          (row?.status === 'error' ? mcpStatusText(row.statusDetail, texts) : null) ??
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
            handoff?.portConflictDetail && (
              <p className="tamb-connector-card__note">{handoff.portConflictDetail}</p>
            )
          )
        }
        actions={
          !isReadOnly && (
            <SignInActions
              {...{ handoff, reopen, cancel }}
              isBusy={connect.isBusy || isStarting}
              isRetry={connect.problem !== null}
              copyText={handoff?.adminBlock && connectorFailureCopyText(handoff, name, texts)}
              onConnect={() => start(own)}
            />
          )
        }
      />
    );
  return shown;
}

type Say = ReturnType<typeof useTexts>['say'];

/** From the marketplace that is open to all. */
const isOfficial = (row: McpServerSummary | undefined, entry: CatalogEntry | undefined): boolean =>
  row
    ? row.pluginId !== undefined && row.pluginTeam === undefined && !row.isTeamServer
    : entry?.isPublicListed === true;

/** Nothing more is known of an account without a name or an address. */
function accountSubtitle(row: Parameters<typeof accountLabelOf>[0], say: Say): string | null {
  const { label } = accountLabelOf(row, say);
  return label === say(text.defaultAccount) ? null : label;
}

/** How a sign-in stands, which also says what is left of it. */
function sentenceOf(handoff: SignInHandoffEntry | undefined, say: Say): string | null {
  if (!handoff) return null;
  switch (handoff.status) {
    case 'waiting':
      return say(handoff.stillSigningIn ? text.stillWaiting : text.waiting);
    case 'failed':
      return say(handoff.adminBlock ? text.blocked : text.failed);
    default:
      return say(text[handoff.status]);
  }
}

const notAsked: CellView<ReadState<{ plugins: PluginListing[]; includesPrivateMarketplaces: boolean }>> =
  createCell({ status: 'loading' });

/** Read only where the user doesn't have the connector yet. */
function useCardCatalog(isWanted: boolean): readonly CatalogEntry[] | undefined {
  const { mcp } = useClient();
  const { say } = useTexts();
  const listed = useStoreSelector(isWanted ? mcp.catalogSnapshots : notAsked, (state) =>
    state.status === 'failed' && !state.previous ? WITHOUT_CATALOG : catalogIn(state),
  );
  return useMemo(() => listed && catalogOf(say, listed, []), [say, listed]);
}

/** It can still be looked for in the marketplace. */
const WITHOUT_CATALOG = { plugins: [], includesPrivateMarketplaces: false };
