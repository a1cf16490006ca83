import type {
  CredentialConnectFailure,
  CredentialConnectOutcome,
  CredentialsState,
} from '../../../contracts/host/onePassword.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { TambError } from '../../../foundation/errors/tambError.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { SignInStep } from '../../connectors/sign-in/signInReports.ts';
import type { OnePasswordBackend } from './backend.ts';
import type { OAuthBrowser } from './oauthBrowser.ts';
import type { OAuthCallback } from './oauthCallback.ts';

/** Getting a password out of a drawer takes a while. */
export const CONSENT_WAIT_MS = 10 * MINUTE_MS;

type OAuthBackend = Pick<OnePasswordBackend, 'startOAuth' | 'storeIntegrationKey' | 'completeOAuth'>;
export type ReportPhase = (
  step: Pick<
    SignInStep,
    'phase' | 'outcome' | 'isAuthorizeOpened' | 'isCallbackHit' | 'via' | 'error' | 'isReauth'
  >,
) => void;

/** A refusal is written for the user. Any other failure may quote what was sent. */
const failed = (
  code: 'oauth-error' | 'unavailable' | 'denied',
  error?: unknown,
): CredentialConnectOutcome => ({
  ok: false,
  code,
  ...(error instanceof EdgeCallFailure && error.detail && { detail: error.detail }),
});

const outcomeOf = ({ connections }: CredentialsState): CredentialConnectOutcome =>
  connections.some(({ needsReconnect }) => !needsReconnect) ? { ok: true } : failed('oauth-error');

/** Hands the backend what came back from 1Password. Never rejects. */
export async function exchangeCallback(
  backend: OAuthBackend,
  { state, code, error, errorDescription, integrationKey }: OAuthCallback,
): Promise<CredentialConnectOutcome> {
  try {
    if (integrationKey !== null) await backend.storeIntegrationKey({ state, integrationKey });
    if (error !== null) {
      const refusal = await backend
        .completeOAuth({ state, error, ...(errorDescription && { errorDescription }) })
        .then(
          () => undefined,
          (cause: unknown) => cause,
        );
      return failed(error === 'access_denied' ? 'denied' : 'oauth-error', refusal);
    }
    return code === null ? failed('oauth-error') : outcomeOf(await backend.completeOAuth({ state, code }));
  } catch (cause) {
    return failed('oauth-error', cause);
  }
}

/** How far the user has come. */
type Progress = Required<Pick<SignInStep, 'isAuthorizeOpened' | 'isCallbackHit'>>;

/** A user who refuses at 1Password, or closes its page, has changed their mind, and nothing has failed. */
const ENDINGS: Record<CredentialConnectFailure, SignInStep['outcome']> = {
  cancelled: 'cancelled',
  denied: 'cancelled',
  timeout: 'timeout',
  'oauth-error': 'failed',
  unavailable: 'failed',
};

export function reportOutcome(
  report: ReportPhase,
  outcome: CredentialConnectOutcome,
  progress: Progress,
): void {
  const phase = progress.isCallbackHit ? 'token_stored' : 'callback_received';
  if (outcome.ok) return report({ phase, outcome: 'ok' });
  const { code } = outcome;
  const ending = ENDINGS[code];
  report({
    phase,
    outcome: ending,
    ...(ending !== 'failed' && progress),
    error: TambError.credentialProviderSetupFailed({ reason: code }),
  });
}

export interface OAuthFlowParts {
  backend: OAuthBackend;
  browser: OAuthBrowser;
  /** The connection to log in to again. */
  connectionId?: string | undefined;
  locale: string;
  signal: AbortSignal;
  /** Called before the user can come back. */
  onStarted(state: string): void;
  report: ReportPhase;
  clock: Clock;
  log(line: string): void;
}

/** Logs in at 1Password, from the first call to the last. Never rejects. */
export async function runOAuthFlow(parts: OAuthFlowParts): Promise<CredentialConnectOutcome> {
  const { backend, browser, connectionId, locale, signal, onStarted, clock, log } = parts;
  const report: ReportPhase = (step) => parts.report({ ...step, isReauth: connectionId !== undefined });
  /** The callback may also come from a page that an earlier try has left open. It is as good. */
  const arrival = Promise.withResolvers<OAuthCallback>();
  let arrived: OAuthCallback | null = null;
  const stopListening = browser.onCallback((callback) => {
    arrived ??= callback;
    arrival.resolve(callback);
  });

  const end = (outcome: CredentialConnectOutcome, progress: Progress) => {
    reportOutcome(report, outcome, progress);
    return outcome;
  };
  const exchange = async (callback: OAuthCallback, startedState?: string) => {
    const isOwn = callback.state === startedState;
    report({ phase: 'callback_received', outcome: 'ok', ...(!isOwn && { via: 'callback' }) });
    return end(await exchangeCallback(backend, callback), {
      isAuthorizeOpened: startedState !== undefined,
      isCallbackHit: true,
    });
  };

  const awaitConsent = async (login: {
    authorizeUrl: string;
    state: string;
  }): Promise<OAuthCallback | 'cancelled' | 'timeout' | 'unavailable'> => {
    const dismissal = Promise.withResolvers<'cancelled'>();
    const stopDismissal = browser.onDismissed?.(() => dismissal.resolve('cancelled'));
    const consent = createDeadlinePolicy({
      name: 'tamb-onepassword-consent',
      timeoutMs: CONSENT_WAIT_MS,
      clock,
    });
    const opening = Promise.withResolvers<'unavailable'>();
    try {
      return await consent.run(() => {
        Promise.try(browser.open, login).catch((error: unknown) => {
          // Loading also fails once the page has led back, or was closed.
          if (arrived || signal.aborted) return;
          log(`onepassword: browser failed to open (${errorLogTag(error)})`);
          opening.resolve('unavailable');
        });
        return Promise.race([arrival.promise, dismissal.promise, opening.promise]);
      }, signal);
    } catch (error) {
      if (signal.aborted) return 'cancelled';
      log(`onepassword: consent wait ended early (${errorLogTag(error)})`);
      return 'timeout';
    } finally {
      stopDismissal?.();
    }
  };

  try {
    const started = await backend
      .startOAuth({ connectionId, locale }, signal)
      .catch((error: unknown) => ({ error }));
    if ('error' in started) {
      if (arrived) return await exchange(arrived);
      return end(signal.aborted ? { ok: false, code: 'cancelled' } : failed('unavailable', started.error), {
        isAuthorizeOpened: false,
        isCallbackHit: false,
      });
    }
    onStarted(started.state);
    report({ phase: 'flow_started', outcome: 'ok' });
    const answer = arrived ?? (await awaitConsent(started));
    return typeof answer === 'string'
      ? end(
          { ok: false, code: answer },
          { isAuthorizeOpened: answer !== 'unavailable', isCallbackHit: false },
        )
      : await exchange(answer, started.state);
  } finally {
    stopListening();
    browser.close?.();
  }
}
