import { invariant } from '../../../foundation/errors/invariant.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { ACCESS_TOKEN_SECRET } from '../../../main-core/secrets/secretNames.ts';
import type { AuthStatus, SignedOutStatus } from '../../../contracts/host/authStatus.ts';
import type { AuthContext } from './authContext.ts';
import type { ServerSessions } from './credentials/serverSession.ts';
import { type RevokeCause, reportSessionEvent, telemetryCauseOf } from './reports/sessionEvents.ts';
import { reportSignIn } from './reports/signInReports.ts';
import { type SignedOutCause, signedOutBecause } from './signedOutTexts.ts';

export interface RevokeOptions {
  emitStatus: boolean;
  cause: RevokeCause;
  loggedOutStatus?: SignedOutStatus;
}

/** Why the account may not be used on this computer. */
export type AccountRefusal = Extract<SignedOutCause, 'account-refused' | 'claim-needs-startup'>;

export type AccountRefusalResult =
  { kind: 'completed'; status: AuthStatus } | { kind: 'failed'; status: AuthStatus; error: unknown };

export interface SignOut {
  /** Fails when credentials are left, which then are never used. */
  revokeCredentials(options: RevokeOptions): Promise<SignedOutStatus>;
  revokeForAccountRefusal(refusal: AccountRefusal): Promise<AccountRefusalResult>;
  /** For another account than the active one. */
  removeSavedAccount(scope: AccountScope): Promise<void>;
}

export function createSignOut(
  context: AuthContext,
  deps: { serverSessions: Pick<ServerSessions, 'end'>; clearProfiles: () => void },
): SignOut {
  const { secrets, session, epoch, stored, texts, telemetry, mutateCredentials } = context;

  const removeCredentials = (cause: RevokeCause) =>
    mutateCredentials(async () => {
      const accessToken = await secrets.readSecret(ACCESS_TOKEN_SECRET);
      const failures = await stored.removeActive();
      const isNews = accessToken !== null && !session.isSignOutReported;
      if (isNews) session.isSignOutReported = true;
      const isDurable = failures.length === 0;
      const reported = Promise.withResolvers<void>();
      if (isNews)
        reportSessionEvent(
          telemetry,
          { kind: 'signed_out', cause, isDurable },
          accessToken,
          reported.resolve,
        );
      // This matters most when credentials are left on the disk: the next start would find them.
      if (accessToken !== null && cause !== 'refresh_refused')
        deps.serverSessions.end(accessToken, isNews ? reported.promise : undefined);
      return { failures, isNews };
    });

  const revokeCredentials = async ({ emitStatus, cause, loggedOutStatus }: RevokeOptions) => {
    const operation = epoch.advance();
    const wasRetained = session.state.kind === 'retained-after-failed-logout';
    const target = loggedOutStatus ?? { kind: 'logged-out' };
    if (!wasRetained) session.change({ kind: 'revoked', status: target });
    deps.clearProfiles();

    const { failures, isNews } = await removeCredentials(cause);
    const isDurable = failures.length === 0;
    const isCurrent = epoch.isCurrent(operation);
    const isRetained = isCurrent && (emitStatus ? wasRetained || !isDurable : wasRetained && !isDurable);
    const status = isRetained ? signedOutBecause('retained-after-failed-logout', texts) : target;
    if (isCurrent) session.change({ kind: isRetained ? 'retained-after-failed-logout' : 'revoked', status });

    if (isNews) {
      const signInCause = isDurable ? telemetryCauseOf(cause) : 'retained_after_failed_logout';
      reportSignIn(telemetry, { phase: 'signed_out', cause: signInCause });
    }
    if (isCurrent && emitStatus) context.publish(status);
    if (!isDurable)
      throw new AggregateError(
        failures,
        (isRetained && status.errorMessage) || 'Failed to remove Mivren credentials',
      );
    return status;
  };

  return {
    revokeCredentials,
    async revokeForAccountRefusal(refusal) {
      const revoked = signedOutBecause(refusal, texts);
      const revoking = revokeCredentials({
        emitStatus: false,
        cause: 'account_refused',
        loggedOutStatus: revoked,
      });
      const operation = epoch.current();
      try {
        await revoking;
      } catch (error) {
        const status = await context.getStatus();
        const isAnswered =
          !epoch.isCurrent(operation) || (status.kind === 'logged-out' && status.cause !== revoked.cause);
        if (isAnswered) return { kind: 'failed', status, error };
        const retained = signedOutBecause('refused-credentials-retained', texts);
        session.change({ kind: 'revoked', status: retained });
        return { kind: 'failed', status: retained, error };
      }
      const isCurrent = epoch.isCurrent(operation);
      return { kind: 'completed', status: isCurrent ? revoked : await context.getStatus() };
    },
    removeSavedAccount: (scope) =>
      mutateCredentials(async () => {
        const isActive = (await stored.readActiveScope()) === scope;
        invariant(!isActive, 'removeMivrenAccount cannot remove the active account.');
        const saved = await secrets.readMivrenAuthTokensForAccount(scope);
        if (saved) deps.serverSessions.end(saved.accessToken);
        await secrets.removeAccount(scope);
      }),
  };
}
