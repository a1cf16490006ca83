import type { AuthStatus, SignedOutStatus } from '../../../../contracts/host/authStatus.ts';
import { identityTokenPath, type QuavIdentityResult } from '../../../../contracts/host/backendWire.ts';
import { type Clock, realClock } from '../../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import {
  accountScopeOfPrincipal,
  shouldRefreshAccessToken,
} from '../../../../foundation/model/accounts/accountScope.ts';
import { isTeamId, parseTeamId } from '../../../../foundation/model/accounts/teamId.ts';
import { createListeners } from '../../../../foundation/ports/listeners.ts';
import { createTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../../foundation/timing/timerSlot.ts';
import type { SecretStorage } from '../../../../main-core/secrets/secretStorage.ts';
import {
  TambAuthOperationSupersededError,
  TambAuthSelectedTeamStateError,
  TambAuthSignInExpiredError,
  TambAuthSignInRequiredError,
  TambQuavIdentityRefreshError,
  TambQuavIdentitySessionError,
} from '../authErrors.ts';
import { signedOutBecause } from '../signedOutTexts.ts';
import { identityIssuerOf } from './identityIssuer.ts';
import { verifyIdentityJwt } from './identityToken.ts';
import { BUILT_IN_KEYS, readPinnedKeys } from './pinnedKeys.ts';
import type { QuavIdentitySession } from './quavIdentity.ts';
import { createSessionRecords, type SessionRecord } from './sessionRecords.ts';
import { requestTokens } from './tokenEndpoint.ts';

export interface RefreshedIdentity {
  accessToken: string;
  refreshToken?: string;
}

export type RefreshQuavIdentitySession = (
  request: Pick<SessionRecord, 'issuer' | 'clientId' | 'refreshToken'> & { signal: AbortSignal },
) => Promise<RefreshedIdentity>;

export interface QuavIdentitySessionOptions {
  /** The tenant's backend. No other ever gets the token. */
  backendUrl: URL;
  secrets: Pick<SecretStorage, 'readSecret' | 'writeSecret' | 'deleteSecret' | 'waitForEncryptedStorage'>;
  texts: Texts;
  fetch: typeof globalThis.fetch;
  clock?: Clock;
  refreshQuavIdentitySession?: RefreshQuavIdentitySession;
  /** These replace the issuer that belongs to the backend, and the keys that the app was built with. */
  issuer?: string;
  pinnedJwks?: unknown;
}

export interface TambQuavIdentityAuthService extends QuavIdentitySession {
  /** Whether a usable session is stored. */
  isActive(): Promise<boolean>;
  verifyPolledAccessToken(
    result: QuavIdentityResult,
  ): Promise<Omit<SessionRecord, 'accessToken' | 'refreshToken'>>;
}

/** Long, since a lost answer may lose the session: the old refresh token can be dead by then. */
const TOKEN_TIMEOUT_MS = 60_000;
const FIRST_RETRY_MS = 5_000;
const LONGEST_RETRY_MS = 5 * 60_000;

const report = (leg: string) => (error: unknown) => reportDesktopEdgeFailure('mivren-auth', leg, error);
const isNoNews = (error: unknown) =>
  error instanceof TambAuthOperationSupersededError || error instanceof TambAuthSignInExpiredError;

export function createQuavIdentitySession(options: QuavIdentitySessionOptions): TambQuavIdentityAuthService {
  const { backendUrl, secrets, texts, fetch, clock = realClock } = options;
  const issuer = options.issuer ?? identityIssuerOf(backendUrl);
  const jwks = readPinnedKeys(options.pinnedJwks ?? BUILT_IN_KEYS);
  const refreshTokens = options.refreshQuavIdentitySession ?? refreshOver(fetch);
  const tokenDeadline = createDeadlinePolicy({
    name: 'tamb-quav-identity-token',
    timeoutMs: TOKEN_TIMEOUT_MS,
    clock,
  });
  const isAccepted = (named: string) => issuer !== null && named === issuer;
  const verify = (accessToken: string, of: { issuer: string; clientId?: string }) =>
    verifyIdentityJwt(accessToken, {
      jwks,
      issuer: of.issuer,
      ...(of.clientId !== undefined && { audience: of.clientId }),
      nowUnixSeconds: clock.now() / 1000,
    });
  const records = createSessionRecords({ secrets, isAccepted, verify });

  const { run: mutate } = createTaskQueue();
  const listeners = createListeners<[AuthStatus]>();
  let session: SessionRecord | null = null;
  let signedOut: SignedOutStatus = { kind: 'logged-out' };
  let isRefreshDue = false;
  /** Advanced by whatever ends the session. */
  let epoch = 0;
  let flight: { of: SessionRecord; token: Promise<string>; stop(): void } | null = null;
  let failures = 0;
  let isRetryScheduled = false;
  const retry = createTimerSlot();

  const status = (): AuthStatus =>
    session ? { kind: 'logged-in', authId: session.userId, profileReady: false } : signedOut;
  const resetRetry = () => {
    failures = 0;
    isRetryScheduled = false;
    retry.clear();
  };
  const adopt = (next: SessionRecord) => {
    session = next;
    isRefreshDue = false;
    resetRetry();
    listeners.tell(status());
  };
  const drop = (why: SignedOutStatus) => {
    session = null;
    signedOut = why;
    isRefreshDue = false;
    resetRetry();
  };

  let loading: Promise<void> | null = null;
  const restore = () =>
    (loading ??= (async () => {
      await secrets.waitForEncryptedStorage();
      session = await records.restore();
      isRefreshDue = session !== null;
    })());

  /** The token stays good until it expires, and nobody is signed out for a bad network. */
  const keepAfter = (error: unknown, current: SessionRecord): string => {
    const leftMs = current.expiresAtMs - clock.now();
    const backoffMs = Math.min(LONGEST_RETRY_MS, FIRST_RETRY_MS * 2 ** failures++);
    isRetryScheduled = true;
    retry.arm(
      createDelayPolicy({
        name: 'quav-identity-refresh',
        delayMs: leftMs > 0 ? Math.min(backoffMs, leftMs) : backoffMs,
        clock,
      }).arm(() => {
        retry.fired();
        isRetryScheduled = false;
        // A failure has been reported where it happened.
        if (session === current) refresh(current).catch(() => {});
      }),
    );
    report('refresh')(error);
    if (leftMs > 0) return current.accessToken;
    throw error;
  };

  const renewed = async (current: SessionRecord, stopped: AbortSignal): Promise<SessionRecord> => {
    const { issuer: named, clientId, userId, refreshToken } = current;
    if (!isAccepted(named) || clientId === '')
      throw new TambQuavIdentitySessionError('Quav identity session has an unexpected issuer');
    const tokens = await tokenDeadline.run(
      (signal) => refreshTokens({ issuer: named, clientId, refreshToken, signal }),
      stopped,
    );
    const verdict = await verify(tokens.accessToken, { issuer: named, clientId });
    if (!verdict.verified || verdict.identity.clientId !== clientId || verdict.identity.userId !== userId)
      throw new TambQuavIdentitySessionError('Quav identity refresh token was rejected');
    return {
      ...current,
      accessToken: tokens.accessToken,
      refreshToken: tokens.refreshToken ?? refreshToken,
      expiresAtMs: verdict.identity.expiresAtUnixSeconds * 1000,
    };
  };

  const runRefresh = async (current: SessionRecord, stopped: AbortSignal): Promise<string> => {
    const begunIn = epoch;
    const requireCurrent = () => {
      if (session !== current || epoch !== begunIn) throw new TambAuthOperationSupersededError();
    };
    try {
      const next = await renewed(current, stopped);
      return await mutate(async () => {
        requireCurrent();
        // The old refresh token may be dead, so this run goes on with the new one even if the disk is full.
        await records.write(next).catch(report('refresh'));
        requireCurrent();
        adopt(next);
        return next.accessToken;
      });
    } catch (error) {
      requireCurrent();
      if (!(error instanceof TambQuavIdentityRefreshError && error.oauthError === 'invalid_grant'))
        return keepAfter(error, current);
      await mutate(async () => {
        requireCurrent();
        await records.markSignedOut().catch(report('session-settlement'));
        requireCurrent();
        epoch++;
        drop(signedOutBecause('sign-in-expired', texts));
        await records.remove().catch(report('session-settlement'));
        listeners.tell(status());
      });
      throw new TambAuthSignInExpiredError(texts);
    }
  };

  function refresh(current: SessionRecord): Promise<string> {
    if (flight?.of === current) return flight.token;
    const stop = new AbortController();
    const own = {
      of: current,
      stop: () => stop.abort(),
      token: runRefresh(current, stop.signal).finally(() => {
        if (flight === own) flight = null;
      }),
    };
    flight = own;
    return own.token;
  }

  const verifyPolledAccessToken: TambQuavIdentityAuthService['verifyPolledAccessToken'] = async (result) => {
    if (!isAccepted(result.quavIssuer))
      throw new TambQuavIdentitySessionError('Quav identity poll returned an unexpected issuer');
    const verdict = await verify(result.quavAccessToken, { issuer: result.quavIssuer });
    const { clientId, expiresAtUnixSeconds, userId } = verdict.verified ? verdict.identity : {};
    if (!userId || !clientId || expiresAtUnixSeconds !== result.quavAccessTokenExpiresAt)
      throw new TambQuavIdentitySessionError('Quav identity access token was rejected');
    return { issuer: result.quavIssuer, clientId, userId, expiresAtMs: expiresAtUnixSeconds * 1000 };
  };

  const scopeOf = ({ userId }: SessionRecord) => accountScopeOfPrincipal({ principal: userId });
  const readTeam = async () => {
    const text = session && (await records.readTeam());
    const teamId = text === null ? undefined : parseTeamId(text);
    if (text !== null && teamId === undefined)
      throw new TambAuthSelectedTeamStateError('Stored selected team id is invalid');
    return teamId;
  };

  return {
    subscribe: listeners.add,
    verifyPolledAccessToken,
    async isActive() {
      await restore();
      return session !== null;
    },
    async getStatus() {
      await restore();
      return status();
    },
    async acceptPollResult(result, isCurrent) {
      const identity = await verifyPolledAccessToken(result);
      await restore();
      return mutate(async () => {
        if (!isCurrent()) return status();
        const next: SessionRecord = {
          ...identity,
          accessToken: result.quavAccessToken,
          refreshToken: result.quavRefreshToken,
        };
        // The next user isn't in the last one's team.
        if (session?.userId !== next.userId) await records.removeTeam();
        await records.write(next);
        await records.unmarkSignedOut();
        signedOut = { kind: 'logged-out' };
        adopt(next);
        return status();
      });
    },

    async getValidAccessToken({ backendUrl: asked } = {}) {
      if (asked !== undefined && URL.parse(asked)?.origin !== backendUrl.origin)
        throw new TambQuavIdentitySessionError('Quav identity tokens are for the tenant backend only');
      await restore();
      if (!session) throw new TambAuthSignInRequiredError(texts);
      const { accessToken, expiresAtMs } = session;
      if (!isRefreshDue && !shouldRefreshAccessToken(accessToken, clock.now())) return accessToken;
      if (!isRetryScheduled) return refresh(session);
      if (expiresAtMs > clock.now()) return accessToken;
      throw new TambQuavIdentityRefreshError(undefined, 'Quav identity refresh is waiting for retry');
    },
    async peekAccessToken() {
      await restore();
      return session?.accessToken;
    },
    async finishRefresh() {
      await flight?.token.catch(() => {});
    },

    async getSelectedTeamId() {
      await restore();
      return mutate(readTeam);
    },
    async getSelectedTeamIdForAccountScope(scope) {
      await restore();
      return mutate(async () => (session && scopeOf(session) === scope ? readTeam() : undefined));
    },
    async getSelectedTeamSnapshot() {
      await restore();
      return mutate(async () => {
        const text = session && (await records.readTeam());
        if (!session || text === null) return { kind: 'clear' };
        const teamId = parseTeamId(text);
        return teamId === undefined
          ? { kind: 'keep' }
          : { kind: 'replace', teamId, accountScope: scopeOf(session) };
      });
    },
    async setSelectedTeamId(teamId, scope) {
      if (teamId !== undefined && !isTeamId(teamId))
        throw new TambAuthSelectedTeamStateError('Selected team id is invalid');
      await restore();
      return mutate(async () => {
        if (!session) throw new TambAuthSignInRequiredError(texts);
        if (scopeOf(session) !== scope) return { kind: 'superseded' };
        await (teamId === undefined ? records.removeTeam() : records.writeTeam(teamId));
        return { kind: 'updated' };
      });
    },

    async logout({ emitStatus = true } = {}) {
      await restore();
      epoch++;
      // Nobody needs its answer now, and without a network it would hold the sign-out up for a minute.
      flight?.stop();
      // Waits outside the queue, which the refresh itself needs in order to end.
      await flight?.token.catch((error: unknown) => {
        if (!isNoNews(error)) report('session-settlement')(error);
      });
      return mutate(async () => {
        // The mark only matters if what is stored can't be removed, and that fails the sign-out by itself.
        await records.markSignedOut().catch(report('session-settlement'));
        const plain: SignedOutStatus = { kind: 'logged-out' };
        drop(plain);
        try {
          await records.remove();
        } finally {
          if (emitStatus) listeners.tell(plain);
        }
        return plain;
      });
    },
  };
}

const refreshOver =
  (fetch: typeof globalThis.fetch): RefreshQuavIdentitySession =>
  async ({ issuer, clientId, refreshToken, signal }) => {
    const form = { grant_type: 'refresh_token', refresh_token: refreshToken, client_id: clientId };
    const answer = await requestTokens(fetch, `${issuer}${identityTokenPath}`, { form, signal });
    if (!answer.ok) throw new TambQuavIdentityRefreshError(answer.failure.oauthError, answer.failure.message);
    return answer.tokens;
  };
