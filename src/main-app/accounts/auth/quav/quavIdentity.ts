import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { backendDomainOf } from '../../../../main-core/environment/isolatedDeployment.ts';
import type { AuthStatus, SignedOutStatus } from '../../../../contracts/host/authStatus.ts';
import type { QuavIdentityResult } from '../../../../contracts/host/backendWire.ts';
import type { AuthContext } from '../authContext.ts';
import { TambQuavIdentitySessionError } from '../authErrors.ts';
import type { SelectedTeams } from '../credentials/selectedTeam.ts';
import { reportSessionEvent } from '../reports/sessionEvents.ts';

/** A session with the partner, which only an isolated deployment has. It keeps its own credentials. */
export interface QuavIdentitySession extends SelectedTeams {
  getStatus(): Promise<AuthStatus>;
  getValidAccessToken(options?: { backendUrl?: string }): Promise<string>;
  /** The access token as it is, without refreshing it. */
  peekAccessToken(): Promise<string | undefined>;
  /** Stores nothing once `isCurrent` says no. */
  acceptPollResult(result: QuavIdentityResult, isCurrent: () => boolean): Promise<AuthStatus>;
  logout(options?: { emitStatus?: boolean }): Promise<SignedOutStatus>;
  /** Settles once a refresh under way has stored what it got. */
  finishRefresh(): Promise<void>;
  subscribe(fn: (status: AuthStatus) => void): () => void;
}

export interface QuavIdentityOptions {
  quavIdentitySession?: QuavIdentitySession;
  quavIdentitySessionInitiallyActive?: boolean;
}

/** Decides whether the user is signed in with the partner's identity in place of a Mivren account. */
export interface QuavIdentity {
  active(): QuavIdentitySession | null;
  /** Null when a newer operation has begun. */
  accept(result: QuavIdentityResult, operation: number): Promise<AuthStatus | null>;
  /** Ends the partner's session, if it is the active one, before a Mivren account takes its place. */
  clear(): Promise<void>;
  logout(partner: QuavIdentitySession): Promise<SignedOutStatus>;
  /** Signs out somebody whom this computer doesn't admit. */
  refuse(partner: QuavIdentitySession, status: SignedOutStatus): Promise<void>;
  /** Only the box of the same tenant gets a token. */
  getTokenForBox(url: string): Promise<string | undefined>;
}

export function createQuavIdentity(
  context: AuthContext,
  options: QuavIdentityOptions & { clearProfiles: () => void },
): QuavIdentity {
  const { session, epoch, telemetry, environment } = context;
  const { quavIdentitySession: partner, quavIdentitySessionInitiallyActive = false } = options;
  let isActive = quavIdentitySessionInitiallyActive;

  const active = () => (partner && isActive ? partner : null);
  const setActive = (next: boolean) => {
    isActive = next;
    session.change(session.state);
  };
  partner?.subscribe(() => {
    if (isActive) context.publishSoon();
  });

  return {
    active,
    async accept(result, operation) {
      if (!partner)
        throw new TambQuavIdentitySessionError(
          'Quav identity was returned outside a supported tenant backend',
        );
      epoch.assertCurrent(operation);
      const isCurrent = () => epoch.isCurrent(operation);
      await context.mutateCredentials(() => partner.acceptPollResult(result, isCurrent));
      if (!isCurrent()) return null;
      // This user's sign-out comes back to this status, which mustn't keep the reason why the last user had to leave.
      if (session.state.kind === 'revoked')
        session.change({ kind: 'revoked', status: { kind: 'logged-out' } });
      setActive(true);
      session.isSignOutReported = false;
      return context.publishCurrent();
    },
    async clear() {
      const departing = active();
      if (!departing) return;
      try {
        await departing.logout({ emitStatus: false });
      } catch (error) {
        await context.publishCurrent();
        throw error;
      }
      setActive(false);
    },
    async logout(departing) {
      epoch.advance();
      options.clearProfiles();
      const accessToken = await departing.peekAccessToken().catch((error: unknown) => {
        reportDesktopEdgeFailure('mivren-auth', 'session-settlement', error);
        return undefined;
      });
      const report = (isDurable: boolean) => {
        if (accessToken === undefined) return;
        const event = { kind: 'signed_out', cause: 'user_action', isDurable } as const;
        reportSessionEvent(telemetry, event, accessToken);
      };
      try {
        const status = await departing.logout();
        setActive(false);
        report(true);
        return status;
      } catch (error) {
        report(false);
        throw error;
      }
    },
    async refuse(departing, status) {
      epoch.advance();
      isActive = false;
      session.change({ kind: 'revoked', status });
      options.clearProfiles();
      await departing.logout({ emitStatus: false });
    },
    async getTokenForBox(text) {
      const partnerSession = active();
      const { isolatedDeployment } = environment;
      const url = URL.parse(text);
      if (!partnerSession || !isolatedDeployment || !url) return undefined;
      const { backendUrl } = isolatedDeployment;
      const domain = backendDomainOf(backendUrl);
      const isBoxOfTenant =
        /^(?:https|wss):$/.test(url.protocol) &&
        url.username === '' &&
        url.password === '' &&
        domain !== null &&
        url.hostname.endsWith(`.${domain}`) &&
        url.hostname !== backendUrl.hostname;
      return isBoxOfTenant ? partnerSession.getValidAccessToken() : undefined;
    },
  };
}
