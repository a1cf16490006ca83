import { create } from '@bufbuild/protobuf';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import {
  DEFAULT_MCP_ACCOUNT_KEY,
  normalizeMcpAccountKey,
} from '../../../../foundation/model/connectors/mcpAccountKey.ts';
import {
  type CheckHttpMcpStatusRequest,
  CheckHttpMcpStatusRequestSchema,
} from '../../../../proto/duzaziru/v1/connectors_pb.js';

type SignIn = ArgsOf<'authenticateMcpServer'>;

/** With a Bot, the row is that Bot's and not the account's. */
export type McpStatusTarget = Pick<SignIn, 'orvoBotAgentId' | 'orvoBotSessionId'> &
  ({ kind: 'row'; serverId: number } | { kind: 'identifier'; serverIdentifier: string });

export interface McpStatusOptions
  extends Pick<SignIn, 'accountKey' | 'forceReauth' | 'dataCenter' | 'shareWithBot'> {
  oauthRedirectUri: string;
}

// LATER(connectors): the probe of a sign-in sends this, with the fields of a connector suite.
/** Asks how the sign-in to one connector stands, and begins one where that is needed. */
export function buildMcpStatusRequest(
  target: McpStatusTarget,
  { oauthRedirectUri, accountKey = '', forceReauth, dataCenter, shareWithBot }: McpStatusOptions,
): CheckHttpMcpStatusRequest {
  return create(CheckHttpMcpStatusRequestSchema, {
    ...(target.kind === 'row'
      ? { serverIds: [target.serverId] }
      : { serverIdentifiers: [target.serverIdentifier] }),
    orvoBotAgentId: target.orvoBotAgentId,
    orvoBotSessionId: target.orvoBotSessionId,
    oauthRedirectUri,
    accountKey: normalizeMcpAccountKey(accountKey) || DEFAULT_MCP_ACCOUNT_KEY,
    forceReauth: forceReauth === true,
    userInitiated: true,
    ...(dataCenter && { dataCenter }),
    ...(shareWithBot && {
      shareWithBotAgentId: shareWithBot.agentId,
      shareWithBotPluginId: BigInt(shareWithBot.pluginId),
      shareAcknowledgedWarningVersion: shareWithBot.acknowledgedWarningVersion,
    }),
  });
}
