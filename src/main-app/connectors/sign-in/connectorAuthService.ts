import type { McpAuthenticateResult, SignInRefusal } from '../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import {
  DEFAULT_MCP_ACCOUNT_KEY,
  normalizeMcpAccountKey,
} from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { McpDisplayServer } from '../registry/displayServer.ts';
import type { McpServerRegistry, RowScope } from '../registry/mcpServerRegistry.ts';
import { acceptAuthorizationUrl } from './authorizationUrl.ts';
import { type AuthWatchDeps, createAuthWatches, hasAccountToken, signInLifetimeMs } from './authWatches.ts';
import { displayText } from './displayText.ts';
import { type SignInFailureClass, signInFailureClassOf } from './failureClass.ts';
import { messages } from './loopback/messages.ts';
import type { OAuthLoopback, Reservation } from './loopback/oauthLoopback.ts';
import type { SignInOwner } from './loopback/pendingSignIns.ts';
import type { FetchProtectedResourceMetadata } from './protectedResource.ts';
import { originOf } from './signInReports.ts';
import type { SignInCalls } from './signInCalls.ts';
import type { McpStatusTarget, SignInProbe } from './signInProbe.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';

type SignInArgs = ArgsOf<'authenticateMcpServer'>;

/** Signs one account of the product in to connectors. What it has begun ends with it. */
export interface ConnectorAuthService {
  authenticate(args: SignInArgs): Promise<McpAuthenticateResult>;
  cancel(authorizationUrl: string): void;
  isPending(authorizationUrl: string): boolean;
  /** The browser has opened an address, which may be that of a sign-in. */
  noteOpened(url: string): void;
  clearPendingAuthWatchesForServer(serverId: string): void;
  dispose(): void;
}

export interface ConnectorAuthDeps extends Omit<AuthWatchDeps, 'onEnded'> {
  registry: McpServerRegistry;
  calls: SignInCalls;
  loopback: OAuthLoopback;
  fetchProtectedResourceMetadata: FetchProtectedResourceMetadata;
  /** Where the product's own connectors are. */
  backendUrl: string;
  gates: {
    /** Keeps waiting for somebody who takes an hour. */
    longSignInWait(): boolean;
    signInWaitsOnPluginSetup(): boolean;
    /** Reports the first sign-in of an account as such, also where the server has others. */
    newAccountSignInNotReauth(): boolean;
  };
  texts: Texts;
}

/** Pages stop offering the address this long before the sign-in expires: the user still needs time to sign in. */
const LAST_CALL_MS = 60_000;

/** What a sign-in knows of its row. */
interface ConnectorAuthContext {
  args: SignInArgs;
  row: McpDisplayServer;
  rowScope: RowScope;
  accountKey: string;
  /** Empty for what the product itself serves. */
  serverUrl: string;
}

export function createConnectorAuthService(deps: ConnectorAuthDeps): ConnectorAuthService {
  const { registry, calls, loopback, gates, report, texts } = deps;
  const watches = createAuthWatches({ ...deps, onEnded: (stateIds) => stateIds.forEach(loopback.drop) });
  let isDisposed = false;

  const owner: SignInOwner = {
    complete: calls.completeOAuth,
    onCallback(stateId, failure) {
      const watch = watches.noteCallback(stateId);
      const outcome = failure ? 'failed' : 'ok';
      if (watch) report({ ...watch, ...failure, phase: 'callback_received', outcome });
    },
    onAuthCompleted: (stateId, { accountKey, suiteResult }) =>
      void watches.finish({ stateId, accountKey }, suiteResult).catch(reportReload),
    onAuthRejected: watches.cancel,
  };

  const resolveRow = async (serverId: string, rowScope: RowScope) => {
    const row = await registry.resolveDisplayServer(serverId, rowScope);
    if (!row?.disabledByTeamAdminPolicy) return row;
    // The administrator may have relented since the row was read.
    return registry.resolveDisplayServer(serverId, { ...rowScope, requireFreshRead: true });
  };

  const refuse = (
    { row, args }: Pick<ConnectorAuthContext, 'row' | 'args'>,
    reason: SignInRefusal,
    probeError?: SignInFailureClass,
  ): McpAuthenticateResult => {
    const { id: serverId, name: serverName } = row;
    report({
      phase: 'flow_started',
      outcome: 'failed',
      serverId,
      serverName,
      ...originOf(args),
      reason: reason.kind === 'setup_required' ? 'not_configured' : reason.kind,
      probeError,
    });
    return { status: 'not-supported', serverName, reason };
  };

  const notConfigured = (
    args: SignInArgs,
    { id: serverId, name: serverName }: Pick<McpDisplayServer, 'id' | 'name'>,
  ): McpAuthenticateResult => {
    const step = { phase: 'flow_started', outcome: 'failed', reason: 'not_configured' } as const;
    report({ ...step, serverId, serverName, ...originOf(args) });
    return { status: 'not-configured', serverName };
  };

  async function authenticate(args: SignInArgs): Promise<McpAuthenticateResult> {
    const { orvoBotAgentId, orvoBotSessionId } = args;
    const rowScope = { ...withoutAbsent({ orvoBotAgentId, orvoBotSessionId }) };
    const serverId = args.serverId.trim();
    const row = await resolveRow(serverId, rowScope);
    if (!row) return notConfigured(args, { id: serverId, name: serverId });
    if (row.disabledByTeamAdminPolicy) {
      watches.clearPendingAuthWatchesForServer(row.id, {
        failureDetail: texts.say(messages.adminBlockedTitle, { serverName: row.name }),
      });
      return refuse({ row, args }, { kind: 'admin_blocked' });
    }
    if (row.config && isCommandServer(row.config))
      return { status: 'not-supported', serverName: row.name, reason: { kind: 'stdio_unsupported' } };
    const serverUrl = row.servedBy === 'orvo' ? '' : (row.config?.url ?? '');
    if (row.servedBy === 'orvo' ? !row.serverIdentifier : !serverUrl) return notConfigured(args, row);

    const accountKey = normalizeMcpAccountKey(args.accountKey ?? '') || DEFAULT_MCP_ACCOUNT_KEY;
    const context = { args, row, rowScope, accountKey, serverUrl };
    const reservation = await loopback.reserve();
    try {
      return await probeAndStart(context, reservation);
    } finally {
      reservation.dispose();
    }
  }

  async function probeAndStart(
    context: ConnectorAuthContext,
    reservation: Reservation,
  ): Promise<McpAuthenticateResult> {
    const { args, row, accountKey, serverUrl } = context;
    const serverName = row.name;
    const resource = serverUrl ? await deps.fetchProtectedResourceMetadata(serverUrl) : undefined;
    const probe = await calls.probe(targetOf(context), {
      ...args,
      accountKey,
      oauthRedirectUri: reservation.redirectUriOn(resource?.loopbackIpv4 ? '127.0.0.1' : 'localhost'),
    });
    const authorizationUrl =
      probe.authUrl && (await acceptAuthorizationUrl(probe.authUrl, serverUrl || deps.backendUrl));
    // Nobody would end a sign-in that is begun after `dispose`.
    if (isDisposed) throw new AccountChangedFailure();
    if (row.needsGrant && probe.hasValidToken && !probe.authUrl)
      return refuse(context, { kind: 'grant_required' });
    if (probe.isSignedIn || (!args.forceReauth && probe.hasValidToken)) {
      const signedIn = { rowAddress: rowAddressOf(row), accountKey };
      const settled = probe.isSignedIn ? registry.settleSignedInServer(signedIn) : null;
      await (settled ?? registry.reload()).catch(reportReload);
      return { status: 'already-authenticated', serverName, ...(probe.isSignedIn && { signedInNow: true }) };
    }
    if (!probe.authUrl) return refuseWithoutAuthLink(context, probe);
    return authorizationUrl
      ? startAuthFlow(context, probe, authorizationUrl, reservation)
      : refuse(context, { kind: 'invalid_auth_url' });
  }

  function startAuthFlow(
    context: ConnectorAuthContext,
    probe: SignInProbe,
    authorizationUrl: string,
    { refusal, portConflictDetail }: Reservation,
  ): McpAuthenticateResult {
    const { args, row, rowScope, accountKey, serverUrl } = context;
    const { id: serverId, name: serverName, serverIdentifier } = row;

    const isReauth = args.forceReauth === true;
    const isRetained = isReauth && probe.hasValidToken;
    const isLong = gates.longSignInWait();
    const lifetimeMs = signInLifetimeMs(isLong);
    const registration = loopback.registerPendingAuthFromUrl({
      authorizationUrl,
      serverName,
      slackThread: args.slackThread,
      isPersonalAccount: args.microsoftAccountType === 'personal',
      lifetimeMs,
      owner,
    });
    if (registration === 'port-unavailable') {
      console.warn(`[tamb:mcp] loopback OAuth refused a sign-in: ${refusal ?? 'its port is not held'}`);
      return refuse(context, { kind: 'no_auth_link', ...withoutAbsent({ technicalDetail: refusal }) });
    }

    const isServedByOrvo = row.servedBy === 'orvo';
    const returnsHere = registration === 'listening';
    // Without the browser's return, nothing tells the new sign-in from the old one.
    const isUnwatched = isRetained && (isServedByOrvo || !returnsHere);
    const isFirst = gates.newAccountSignInNotReauth() && !hasAccountToken(row, accountKey);
    const step = {
      serverId,
      serverName,
      ...originOf(args),
      isReauth: isReauth && !isFirst,
      outcome: 'ok',
    } as const;
    report({ ...step, phase: isRetained ? 'token_check' : 'flow_started' });
    if (!isUnwatched)
      watches.begin({
        serverId,
        rowAddress: rowAddressOf(row),
        accountKey,
        serverName,
        ...(serverIdentifier && { serverIdentifier }),
        serverUrl,
        validateByIdentifier: isServedByOrvo,
        wasListedSignedIn: hasAccountToken(row, accountKey),
        suppressFirstPoll: isReauth,
        completesOnCallbackOnly: isRetained || (returnsHere && args.connectorSuite?.kind === 'selection'),
        oauthStateId: stateOf(authorizationUrl),
        requestingAgentId: args.cardAgentId ?? args.orvoBotAgentId ?? null,
        rowScope,
        ...originOf(args),
        lifetimeMs,
      });
    const suiteOffer = args.connectorSuite?.kind === 'capable' ? probe.suiteOffer : undefined;
    return {
      status: 'started',
      serverName,
      authorizationUrl,
      ...(isUnwatched && { completionUnconfirmed: true }),
      ...(isRetained && !isUnwatched && { credentialRetained: true }),
      authorizationUrlLifetimeMs: lifetimeMs - LAST_CALL_MS,
      ...(isLong && !isUnwatched && { waitsLong: true }),
      ...(returnsHere && withoutAbsent({ portConflictDetail })),
      ...(suiteOffer && { suiteOffer }),
    };
  }

  function refuseWithoutAuthLink(context: ConnectorAuthContext, probe: SignInProbe): McpAuthenticateResult {
    const technicalDetail = displayText(probe.error) || undefined;
    const probeError = signInFailureClassOf(probe.error);
    if (probe.isSetupRequired && gates.signInWaitsOnPluginSetup())
      return refuse(context, { kind: 'setup_required' }, probeError);
    if (probe.isAvailable || probe.requiresAuth)
      return refuse(context, { kind: 'no_auth_link', ...withoutAbsent({ technicalDetail }) }, probeError);

    const { row, args } = context;
    report({
      phase: 'flow_started',
      outcome: 'failed',
      serverId: row.id,
      serverName: row.name,
      ...originOf(args),
      reason: 'unreachable',
      probeError,
    });
    return {
      status: 'unreachable',
      serverName: row.name,
      reason: {
        kind: 'unreachable',
        ...withoutAbsent({ technicalDetail }),
        ...(probeError === 'refresh_unavailable' && { refreshUnavailable: true }),
        ...(probe.isQuietReconnect && { quietReconnect: true }),
        ...(probe.isBackingOff && { signInBackoff: true }),
      },
    };
  }

  return {
    authenticate,
    cancel(authorizationUrl) {
      const stateId = stateOf(authorizationUrl);
      loopback.drop(stateId);
      watches.cancel(stateId, { failureDetail: texts.say(messages.cancelledDetail), isGivenUp: true });
    },
    noteOpened: (url) => watches.noteOpened(stateOf(url)),
    isPending: (authorizationUrl) => watches.isWaitingFor(stateOf(authorizationUrl)),
    clearPendingAuthWatchesForServer: (serverId) => watches.clearPendingAuthWatchesForServer(serverId),
    dispose() {
      isDisposed = true;
      watches.dispose();
    },
  };
}

const reportReload = (error: unknown) => reportMcpFailure('auth-watch-note', error);

/** A sign-in that doesn't lead back to the app may have no state, and is known by its address. */
const stateOf = (authorizationUrl: string) =>
  URL.parse(authorizationUrl)?.searchParams.get('state') || authorizationUrl;

const rowAddressOf = ({ id, servedBy, serverIdentifier }: McpDisplayServer) =>
  servedBy === 'orvo' ? id : serverIdentifier || id;

function targetOf({ row, rowScope }: ConnectorAuthContext): McpStatusTarget {
  const { id, servedBy, serverIdentifier } = row;
  // What the product itself serves is the user's, and no Bot's.
  if (servedBy === 'orvo') return { kind: 'identifier', serverIdentifier };
  const serverId = Number(id);
  return serverId > 0
    ? { kind: 'row', serverId, ...rowScope }
    : { kind: 'identifier', serverIdentifier, ...rowScope };
}
