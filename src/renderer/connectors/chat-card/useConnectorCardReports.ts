import { useEffect, useRef } from 'react';
import type { SignInHandoffEntry } from '../../client/integrations/mcp/signInHandoff.ts';
import { hashTelemetryId } from '../../client/telemetry/telemetryId.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportedConnectorOf } from '../reportedConnector.ts';
import type { AccountPillItem } from './accountPills.ts';

interface ShownCard {
  name: string;
  serverId: string | undefined;
  cardId: string;
  agentId: string;
  accounts: readonly AccountPillItem[];
  handoff: SignInHandoffEntry | undefined;
}

/** Tells how often offered connectors are connected. Conversations and servers stay unnamed. */
export function useConnectorCardReports({ name, serverId, cardId, agentId, accounts, handoff }: ShownCard) {
  const { reports } = useClient();
  const reported = reportedConnectorOf({ name, serverId });
  const card = {
    ...reported,
    entryPoint: 'chat_card',
    cardId: hashTelemetryId(cardId),
    cardSource: 'bot',
    cardOrigin: 'chat',
    agentId: hashTelemetryId(agentId),
  } as const;
  const latest = useRef(() => {});
  useEffect(() => {
    latest.current = () => {
      const isConnected = accounts.some((account) => account.isConnected);
      reports.reportClientFailure({ kind: 'connector_card_shown', ...card });
      reports.reportClientFailure({
        kind: 'connector_card_rendered',
        connector: reported.serverName,
        headerAction: isConnected ? 'none' : accounts.length > 1 ? 'choose_account' : 'connect',
        handoffRow: handoff !== undefined,
        labelInput: false,
        accountFooter: false,
        suggestions: false,
        accountRows: accounts.length > 1 ? 'several' : accounts.length === 1 ? 'one' : 'none',
      });
    };
  });
  useEffect(() => latest.current(), []);
  return {
    noteClick: () => reports.reportClientFailure({ kind: 'connector_card_clicked', ...card }),
  };
}
