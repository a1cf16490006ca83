import type { AuthCompletion, SuiteMemberResult } from '../../../contracts/host/connectors.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { TambError } from '../../../foundation/errors/tambError.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import {
  DEFAULT_MCP_ACCOUNT_KEY,
  normalizeMcpAccountKey,
} from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../foundation/timing/pollingRun.ts';
import type { BackendMcpExec } from '../backendMcpExec.ts';
import type { McpDisplayServer } from '../registry/displayServer.ts';
import type { McpServerRegistry, RowScope } from '../registry/mcpServerRegistry.ts';
import { messages } from './loopback/messages.ts';
import type { SignInRejection } from './loopback/pendingSignIns.ts';
import type { ReportSignInStep, SignInOrigin } from './signInReports.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';

/** A sign-in that is under way in the browser. */
export interface PendingAuthWatch extends SignInOrigin {
  serverId: string;
  /** The registry finds the row again by this. */
  rowAddress: string;
  accountKey: string;
  serverName: string;
  serverIdentifier?: string;
  serverUrl: string;
  /** The product's own connectors are known by their identifier alone. */
  validateByIdentifier: boolean;
  /** A listing doesn't tell an old token from a new one. */
  wasListedSignedIn: boolean;
  /**
   * The old sign-in is still good, or this one is for several connectors: only the browser's return tells that it has
   * ended.
   */
  completesOnCallbackOnly: boolean;
  /** The old token may still be there for a moment, and would pass for the new sign-in. */
  suppressFirstPoll: boolean;
  /** The state in the address that the browser was sent to. */
  oauthStateId: string;
  requestingAgentId: string | null;
  rowScope: RowScope;
  lifetimeMs: number;
}

interface RunningWatch extends PendingAuthWatch {
  /** An earlier page of the same sign-in may still be open, and can end it too. */
  supersededOAuthStateIds: readonly string[];
  expiresAtMs: number;
  nextPollAtMs: number;
  isAuthorizeOpened: boolean;
  isCallbackHit: boolean;
  poll?: PollingRun;
}

/** What is known of a sign-in for which the browser has come back. */
export interface SignInCallback {
  stateId?: string | undefined;
  accountKey?: string | undefined;
  serverName?: string | undefined;
}

/** Waits for sign-ins to end, and tells each end once. Each account of a connector has one watch at most. */
export interface AuthWatches {
  begin(watch: PendingAuthWatch): void;
  isWaitingFor(stateId: string): boolean;
  /** Its page was opened in the browser. */
  noteOpened(stateId: string): void;
  noteCallback(stateId: string): RunningWatch | undefined;
  /** Goes on waiting when the sign-in has connected another account than the one that was asked for. */
  finish(callback: SignInCallback, suiteResult?: SuiteMemberResult[]): Promise<void>;
  /** Leaves a newer sign-in alone if it has taken this one's place. */
  cancel(stateId: string, rejection: SignInRejection): void;
  /** Nobody waits for its sign-ins any more. Pages are told only why one was refused. */
  clearPendingAuthWatchesForServer(serverId: string, rejection?: SignInRejection): void;
  dispose(): void;
}

export interface AuthWatchDeps {
  registry: Pick<McpServerRegistry, 'resolveDisplayServer' | 'settleSignedInServer' | 'reload'>;
  validateTokens: BackendMcpExec['validateTokens'];
  onSettled(completion: AuthCompletion): void;
  /** Browser pages that are still open for the sign-in lead nowhere now. */
  onEnded(stateIds: readonly string[]): void;
  report: ReportSignInStep;
  texts: Texts;
  clock: Clock;
}

export const hasAccountToken = (row: McpDisplayServer, accountKey: string): boolean =>
  row.accounts?.find((one) => one.accountKey === accountKey)?.hasToken ??
  (accountKey === DEFAULT_MCP_ACCOUNT_KEY && row.hasDefaultSlotToken === true);

const POLL_MS = 3000;
const SLOW_POLL_MS = 30_000;
/** As long as most people need. A sign-in that may take an hour is polled less often from then on. */
const USUAL_LIFETIME_MS = 15 * 60_000;
const LONG_LIFETIME_MS = 60 * 60_000;

/** How long it takes until a sign-in is given up. */
export const signInLifetimeMs = (isLong: boolean): number => (isLong ? LONG_LIFETIME_MS : USUAL_LIFETIME_MS);

export function createAuthWatches(deps: AuthWatchDeps): AuthWatches {
  const { registry, report, texts, clock } = deps;
  const polling = createPollingPolicy({
    name: 'mcp-auth-watch',
    intervalMs: POLL_MS,
    leading: false,
    clock,
  });
  const running = new Map<string, RunningWatch>();
  const keyOf = ({ serverId, accountKey }: PendingAuthWatch) => `${serverId}\n${accountKey}`;
  const isRunning = (watch: RunningWatch) => running.get(keyOf(watch)) === watch;
  const all = () => [...running.values()];

  const end = (watch: RunningWatch) => {
    running.delete(keyOf(watch));
    watch.poll?.dispose();
    deps.onEnded([watch.oauthStateId, ...watch.supersededOAuthStateIds]);
  };
  const noticeOf = ({
    serverId,
    accountKey,
    serverName,
    serverIdentifier,
    serverUrl,
    ...rest
  }: RunningWatch) => ({
    serverId,
    accountKey,
    serverName,
    ...(serverIdentifier && { serverIdentifier }),
    serverUrl,
    requestingAgentId: rest.requestingAgentId,
  });
  const stepOf = (watch: RunningWatch) => ({ ...watch, phase: 'token_stored' as const });

  const finish = async (
    watch: RunningWatch,
    via: 'callback' | 'token' | 'listing',
    suiteResult: SuiteMemberResult[] = [],
  ) => {
    end(watch);
    report({ ...stepOf(watch), outcome: 'ok', via });
    deps.onSettled({ ...noticeOf(watch), ...(suiteResult.length > 0 && { suiteResult }) });
    const plugins = suiteResult.map(({ pluginId }) => pluginId);
    await (registry.settleSignedInServer(watch, plugins) ?? registry.reload());
  };
  const cancel = (watch: RunningWatch, rejection: SignInRejection) => {
    end(watch);
    deps.onSettled({ ...noticeOf(watch), outcome: 'cancelled', ...rejection });
  };

  const hasTokenLanded = async (watch: RunningWatch) => {
    const { serverUrl: url, accountKey, serverIdentifier, validateByIdentifier } = watch;
    const serverUrl = validateByIdentifier ? '' : url;
    if (!serverUrl && !serverIdentifier) return false;
    const known = await deps.validateTokens([
      { serverUrl, accountKey, ...(serverIdentifier && { serverIdentifier }) },
    ]);
    const answer = serverUrl
      ? known.find((one) => one.serverUrl === serverUrl && one.accountKey === accountKey)
      : (known.find((one) => one.serverIdentifier === serverIdentifier) ??
        (known.length === 1 ? known[0] : undefined));
    return answer?.hasValidToken === true;
  };
  const isListedSignedIn = async ({ rowAddress, accountKey, rowScope, wasListedSignedIn }: RunningWatch) => {
    if (wasListedSignedIn) return false;
    const row = await registry.resolveDisplayServer(rowAddress, { ...rowScope, requireFreshRead: true });
    return row !== null && hasAccountToken(row, accountKey);
  };
  const look = async (watch: RunningWatch): Promise<'token' | 'listing' | null> => {
    // If this fails, the listing can still tell.
    if (await hasTokenLanded(watch).catch(() => false)) return 'token';
    return (await isListedSignedIn(watch)) ? 'listing' : null;
  };

  const poll = async (watch: RunningWatch) => {
    const now = clock.monotonicNow();
    if (watch.suppressFirstPoll) {
      watch.suppressFirstPoll = false;
      return;
    }
    if (now >= watch.expiresAtMs) {
      report({ ...stepOf(watch), outcome: 'timeout', error: TambError.connectorAuthAbandoned() });
      return cancel(watch, { failureDetail: texts.say(messages.expiredDetail) });
    }
    if (watch.completesOnCallbackOnly || now < watch.nextPollAtMs) return;
    const isSlow = now >= watch.expiresAtMs - watch.lifetimeMs + USUAL_LIFETIME_MS;
    watch.nextPollAtMs = now + (isSlow ? SLOW_POLL_MS : 0);
    const via = await look(watch).catch(() => null);
    if (via && isRunning(watch)) await finish(watch, via);
  };

  const hasState = (watch: RunningWatch, stateId: string) =>
    watch.oauthStateId === stateId || watch.supersededOAuthStateIds.includes(stateId);
  const withState = (stateId: string) => all().find((watch) => hasState(watch, stateId));

  /** Without a state, the name has to do, and only if it leaves no doubt. */
  function matchWatchesForCallback({ stateId = '', accountKey = '', serverName = '' }: SignInCallback) {
    const state = stateId.trim();
    const key = normalizeMcpAccountKey(accountKey);
    if (state === '' && serverName === '') return undefined;
    const [match, ...others] = all().filter(
      (watch) =>
        (state === '' || hasState(watch, state)) &&
        (serverName === '' || watch.serverName === serverName) &&
        (key === '' || watch.accountKey === key || watch.validateByIdentifier),
    );
    return others.length === 0 ? match : undefined;
  }

  return {
    begin(watch) {
      const replaced = running.get(keyOf(watch));
      replaced?.poll?.dispose();
      const earlier = replaced ? [replaced.oauthStateId, ...replaced.supersededOAuthStateIds] : [];
      const next: RunningWatch = {
        ...watch,
        requestingAgentId: watch.requestingAgentId ?? replaced?.requestingAgentId ?? null,
        supersededOAuthStateIds: earlier.filter((stateId) => stateId !== watch.oauthStateId),
        expiresAtMs: clock.monotonicNow() + watch.lifetimeMs,
        nextPollAtMs: 0,
        isAuthorizeOpened: false,
        isCallbackHit: false,
      };
      running.set(keyOf(watch), next);
      next.poll = polling.start(() =>
        poll(next).catch((error: unknown) => reportMcpFailure('auth-watch-poll', error)),
      );
    },
    isWaitingFor: (stateId) => withState(stateId) !== undefined,
    noteOpened(stateId) {
      const watch = withState(stateId);
      if (watch) watch.isAuthorizeOpened = true;
    },
    noteCallback(stateId) {
      const watch = withState(stateId);
      if (watch) watch.isCallbackHit = true;
      return watch;
    },
    async finish(callback, suiteResult) {
      const watch = matchWatchesForCallback(callback);
      if (watch) await finish(watch, 'callback', suiteResult);
      else await registry.reload();
    },
    cancel(stateId, rejection) {
      const watch = all().find((one) => one.oauthStateId === stateId);
      if (watch) cancel(watch, rejection);
    },
    clearPendingAuthWatchesForServer: (serverId, rejection) =>
      all()
        .filter((watch) => watch.serverId === serverId)
        .forEach((watch) => (rejection ? cancel(watch, rejection) : end(watch))),
    dispose: () => all().forEach(end),
  };
}
