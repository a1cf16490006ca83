import { SUITE_MEMBER_OUTCOMES, type SuiteMemberResult } from '../../../contracts/host/connectors.ts';
import { normalizeMcpAccountKey } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import {
  ConnectorSuiteMemberOutcome,
  type ConnectorSuiteMemberResult,
  ConnectorSuiteMemberResult_Coverage as Coverage,
} from '../../../proto/duzaziru/v1/connectors_pb.js';
import { type BotClientDeps, botClient, requireField } from '../../bot-services/clients/botClient.ts';
import { ConnectorsService } from '../backendMcpExec.ts';
import type { RowScope } from '../registry/mcpServerRegistry.ts';
import type { Completion } from './loopback/pendingSignIns.ts';
import {
  buildMcpStatusRequest,
  type McpStatusOptions,
  type McpStatusTarget,
  readSignInProbe,
  type SignInProbe,
} from './signInProbe.ts';

interface AccountOfServer extends RowScope {
  serverId: number;
  accountKey: string;
}

/** The backend keeps the sign-ins. It dials each server, and asks its provider. */
export interface SignInCalls {
  probe(target: McpStatusTarget, options: McpStatusOptions): Promise<SignInProbe>;
  completeOAuth(of: { stateId: string; code: string }): Promise<Completion>;
  renameAccount(of: AccountOfServer & { newAccountKey: string }): Promise<void>;
  deleteAccount(of: AccountOfServer & { serverUrl: string; serverIdentifier?: string }): Promise<void>;
}

export function createSignInCalls(deps: BotClientDeps): SignInCalls {
  const { service, callOptions } = botClient(ConnectorsService, deps);
  return {
    async probe(target, options) {
      const { statuses } = await service().checkHttpMcpStatus(
        buildMcpStatusRequest(target, options),
        callOptions,
      );
      const isMeant = ({ id, serverIdentifier }: (typeof statuses)[number]) =>
        target.kind === 'row' ? id === target.serverId : serverIdentifier === target.serverIdentifier;
      // A single answer may name the server by another of its identifiers.
      const status = statuses.length > 1 ? statuses.find(isMeant) : statuses[0];
      return readSignInProbe(requireField('CheckHttpMcpStatus', 'status', status));
    },
    async completeOAuth({ stateId, code }) {
      const reply = await service().completeMcpOAuth(
        { stateId, outcome: { case: 'code', value: code } },
        callOptions,
      );
      const { tailnetPendingDetail, continueAuthorizationUrl, connectorSuiteResult: members } = reply;
      const accountKey = normalizeMcpAccountKey(reply.accountKey);
      return {
        ...(accountKey && { accountKey }),
        ...(members.length > 0 && { suiteResult: members.map(memberResultOf) }),
        ...(tailnetPendingDetail && { devicePendingDetail: tailnetPendingDetail }),
        ...(continueAuthorizationUrl && { continueAuthorizationUrl }),
      };
    },
    async renameAccount(of) {
      await service().renameMcpOAuthAccount(of, callOptions);
    },
    async deleteAccount(of) {
      await service().deleteMcpOAuthAccount(of, callOptions);
    },
  };
}

function memberResultOf({ pluginId, outcome, coverage }: ConnectorSuiteMemberResult): SuiteMemberResult {
  const name = ConnectorSuiteMemberOutcome[outcome]?.toLowerCase();
  return {
    pluginId: String(pluginId),
    outcome: isOneOf(SUITE_MEMBER_OUTCOMES, name) ? name : 'unknown',
    ...(coverage !== Coverage.UNSPECIFIED && { coverage: Coverage[coverage]?.toLowerCase() }),
  };
}
