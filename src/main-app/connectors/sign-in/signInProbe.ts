import { create } from '@bufbuild/protobuf';
import type { SuiteOffer } from '../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import {
  DEFAULT_MCP_ACCOUNT_KEY,
  normalizeMcpAccountKey,
} from '../../../foundation/model/connectors/mcpAccountKey.ts';
import {
  type CheckHttpMcpStatusRequest,
  CheckHttpMcpStatusRequestSchema,
  type CheckHttpMcpStatusResponse_ServerStatus,
  ConnectorSuite,
  type ConnectorSuiteOffer,
  McpSignInRefusal_Kind as RefusalKind,
} from '../../../proto/duzaziru/v1/connectors_pb.js';

type SignIn = ArgsOf<'authenticateMcpServer'>;

/** With a Bot, the row is that Bot's and not the account's. */
export type McpStatusTarget = Pick<SignIn, 'orvoBotAgentId' | 'orvoBotSessionId'> &
  ({ kind: 'row'; serverId: number } | { kind: 'identifier'; serverIdentifier: string });

export interface McpStatusOptions
  extends Pick<
    SignIn,
    'accountKey' | 'forceReauth' | 'dataCenter' | 'shareWithBot' | 'microsoftAccountType' | 'connectorSuite'
  > {
  oauthRedirectUri: string;
}

/** Asks how the sign-in to one connector stands, and begins one where that is needed. */
export function buildMcpStatusRequest(
  target: McpStatusTarget,
  options: McpStatusOptions,
): CheckHttpMcpStatusRequest {
  const { oauthRedirectUri, accountKey = '', forceReauth, dataCenter, shareWithBot } = options;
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
    ...(options.microsoftAccountType && { microsoftAccountType: options.microsoftAccountType }),
    ...(shareWithBot && {
      shareWithBotAgentId: shareWithBot.agentId,
      shareWithBotPluginId: BigInt(shareWithBot.pluginId),
      shareAcknowledgedWarningVersion: shareWithBot.acknowledgedWarningVersion,
    }),
    ...(!forceReauth && suiteFieldsOf(options.connectorSuite)),
  });
}

const SUITES = {
  google_workspace: ConnectorSuite.GOOGLE_WORKSPACE,
  microsoft_365: ConnectorSuite.MICROSOFT_365,
} as const;

const PLUGIN_ID = /^\d{1,18}$/;

function suiteFieldsOf(suite: SignIn['connectorSuite']) {
  if (!suite) return {};
  if (suite.kind === 'capable') return { connectorSuiteCapable: true };
  const { suiteId, memberPluginIds } = suite.selection;
  const members = memberPluginIds.filter((id) => PLUGIN_ID.test(id)).map(BigInt);
  return members.length > 0 ? { connectorSuite: { suiteId: SUITES[suiteId], memberPluginIds: members } } : {};
}

/** How the sign-in to one connector stands. */
export interface SignInProbe {
  /** Signed in just now, without the user having to do anything. */
  isSignedIn: boolean;
  hasValidToken: boolean;
  authUrl?: string;
  isAvailable: boolean;
  requiresAuth: boolean;
  isSetupRequired: boolean;
  isQuietReconnect: boolean;
  isBackingOff: boolean;
  suiteOffer?: SuiteOffer;
  error: string;
}

export function readSignInProbe(wire: CheckHttpMcpStatusResponse_ServerStatus): SignInProbe {
  const { signInRefusal: refusal, connectorSuiteOffer: offer, authUrl } = wire;
  const suiteOffer = offer && suiteOfferOf(offer);
  return {
    isSignedIn: wire.signedIn,
    hasValidToken: wire.hasValidToken,
    ...(authUrl && { authUrl }),
    isAvailable: wire.isAvailable,
    requiresAuth: wire.requiresAuth,
    isSetupRequired: refusal?.kind === RefusalKind.SETUP_REQUIRED,
    isQuietReconnect: refusal?.quietReconnect ?? false,
    isBackingOff: refusal?.kind === RefusalKind.BACKOFF,
    ...(suiteOffer && { suiteOffer }),
    error: wire.error ?? '',
  };
}

function suiteOfferOf({
  suiteId,
  memberPluginIds,
  driveCoversEditors,
}: ConnectorSuiteOffer): SuiteOffer | null {
  const names = ['google_workspace', 'microsoft_365'] as const;
  const known = names.find((name) => SUITES[name] === suiteId);
  return known ? { suiteId: known, memberPluginIds: memberPluginIds.map(String), driveCoversEditors } : null;
}
