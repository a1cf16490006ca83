import { type Clock, realClock } from '../../../foundation/clock.ts';
import { namedProxyOf } from '../../../foundation/network/proxyMode.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { SecretStorage } from '../../../main-core/secrets/secretStorage.ts';
import type { AuthStatus, LoginFlight, SignedOutStatus } from '../../../contracts/host/authStatus.ts';
import { backendHeaders } from '../../../contracts/host/backendWire.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { AuthContext, AuthEnvironment } from './authContext.ts';
import { createAccessTokens } from './credentials/accessTokens.ts';
import { createCredentialSession } from './credentials/credentialSession.ts';
import { createRefreshRequest } from './credentials/refreshRequest.ts';
import { createRefreshStreak } from './credentials/refreshStreak.ts';
import { watchSecureStorage } from './credentials/secureStorage.ts';
import { createSelectedTeams, type SelectedTeams } from './credentials/selectedTeam.ts';
import { createServerSessions } from './credentials/serverSession.ts';
import { createStoredCredentials } from './credentials/storedCredentials.ts';
import { createTokenRefresh } from './credentials/tokenRefresh.ts';
import { createBrowserLogin } from './login/browserLogin.ts';
import { createDevLogin, type DevLogin } from './login/devLogin.ts';
import { createLoginAttempts } from './login/loginAttempts.ts';
import { parseLoginResult } from './login/loginResult.ts';
import { createBrowserWait } from './login/loginWait.ts';
import { readManagedSignInPolicy } from './login/managedSignInPolicy.ts';
import { createMissedLogin, type MissedLogin } from './login/missedLogin.ts';
import { createSignIn, type SignIn } from './login/signIn.ts';
import { createStoreLogin } from './login/storeLogin.ts';
import { createOperationEpochs } from './operationEpochs.ts';
import { createProfileEdits, type ProfileEdits, type ProfileWriters } from './profiles/profileEdits.ts';
import { createProfiles, type FetchProfile, type Profiles } from './profiles/profiles.ts';
import { createQuavIdentity, type QuavIdentityOptions } from './quav/quavIdentity.ts';
import { reportLoginPollGiveUp } from './reports/signInReports.ts';
import { signedOutBecause } from './signedOutTexts.ts';
import { createSignOut, type SignOut } from './signOut.ts';
import { createStatusFeed } from './statusFeed.ts';
import { createStatusReader } from './statusReader.ts';
import { createSwitchAccount, type SwitchToSavedAccount } from './switchAccount.ts';

export interface AuthServiceOptions extends ProfileWriters, QuavIdentityOptions {
  environment: AuthEnvironment;
  secrets: SecretStorage;
  texts: Texts;
  telemetry: AuthContext['telemetry'];
  fetch: typeof globalThis.fetch;
  /** Opens the login page in the user's browser. */
  openExternal(url: string): Promise<void>;
  fetchProfile?: FetchProfile;
  clock?: Clock;
}

/** Who is signed in, and the tokens to act as them. One for the whole host. */
export interface TambMivrenAuthService
  extends SelectedTeams,
    SignIn,
    ProfileEdits,
    Pick<SignOut, 'revokeForAccountRefusal' | 'removeSavedAccount'>,
    Pick<MissedLogin, 'recheckMissedLogin'> {
  getStatus(): Promise<AuthStatus>;
  subscribe(fn: (status: AuthStatus) => void): () => void;
  /** The token is that of the account signed in at the time of the call. Fails when that changes on the way. */
  getValidAccessToken(options?: { backendUrl?: string }): Promise<string>;
  getValidQuavIdentityAccessTokenForBox(url: string): Promise<string | undefined>;
  /** For a token that the backend has refused although it seemed valid. Callers needn't wait. */
  noteUnauthenticatedResponse(refused: { accessToken: string }): Promise<void>;
  /** For a quit. A refresh spends the stored token, so a process that ends before the answer signs the user out. */
  finishRefreshes(): Promise<void>;
  /** Fails when credentials are left on the disk. The user is signed out all the same. */
  logout(): Promise<SignedOutStatus>;
  switchToSavedAccount: SwitchToSavedAccount;
  devLogin: DevLogin;
  getLoginFlight(): LoginFlight | null;
  subscribeLoginFlight(fn: (flight: LoginFlight | null) => void): () => void;
  cancelLoginFlight(): void;
  reopenLoginLink(): Promise<void>;
}

export const DEFAULT_WEBSITE_URL = 'https://www.mivren.invalid';

export const websiteUrlOf = ({ websiteUrl }: Pick<AuthServiceOptions['environment'], 'websiteUrl'>): string =>
  websiteUrl.tamb ?? websiteUrl.mivren ?? DEFAULT_WEBSITE_URL;

export function createAuthService(options: AuthServiceOptions): TambMivrenAuthService {
  const { environment, secrets, texts, telemetry, fetch, openExternal, clock = realClock } = options;
  const { backend, childProcessEnvironment } = environment;
  const backendUrl = () => backend.backendUrl;
  const proxy = namedProxyOf(childProcessEnvironment);
  const signInHeaders = async (): Promise<Record<string, string>> => {
    const policy = await readManagedSignInPolicy();
    return {
      [backendHeaders.authClientId]: backend.authClientId,
      ...(policy && { [backendHeaders.signInPolicy]: policy }),
    };
  };

  const session = createCredentialSession();
  const getStatus = async (): Promise<AuthStatus> => {
    const partner = quav.active();
    if (!partner) return readStatus();
    const status = await partner.getStatus();
    if (status.kind === 'logged-in' && status.authId !== undefined) profiles.settle(status.authId);
    return profiles.withProfile(status);
  };
  const feed = createStatusFeed({ session, getStatus });
  const context: AuthContext = {
    secrets,
    secureStorage: watchSecureStorage(secrets),
    clock,
    texts,
    environment,
    telemetry,
    epoch: createOperationEpochs(),
    session,
    stored: createStoredCredentials({ secrets, session }),
    mutateCredentials: createTaskQueue().run,
    getStatus,
    ...feed,
  };

  const clearProfiles = () => profiles.clear();
  const quav = createQuavIdentity(context, { ...options, clearProfiles });
  const ownTeams = createSelectedTeams(context);
  const teams = () => quav.active() ?? ownTeams;
  const serverSessions = createServerSessions({ backendUrl, fetch, clock });
  const signOut = createSignOut(context, { serverSessions, clearProfiles });
  const { refresh, finish: finishRefreshes } = createTokenRefresh(context, {
    request: createRefreshRequest({ backendUrl, fetch, signInHeaders, clock }),
    streak: createRefreshStreak(context),
    expire: () =>
      signOut.revokeCredentials({
        emitStatus: true,
        cause: 'refresh_refused',
        loggedOutStatus: signedOutBecause('sign-in-expired', texts),
      }),
    proxy,
  });
  const ownTokens = createAccessTokens(context, refresh);
  const getValidAccessToken: TambMivrenAuthService['getValidAccessToken'] = (request) =>
    quav.active()?.getValidAccessToken(request) ?? ownTokens.getValidMivrenAccessToken();

  const profiles: Profiles = createProfiles(context, {
    getAccessToken: getValidAccessToken,
    getTeamId: (scope) => teams().getSelectedTeamIdForAccountScope(scope),
    fetchProfile: options.fetchProfile,
  });
  const readStatus = createStatusReader(context, profiles);

  const attempts = createLoginAttempts(context);
  const storeLogin = createStoreLogin(context, quav);
  const missedLogin = createMissedLogin(context, { attempts, storeLogin });
  const createLoginManager = () =>
    createBrowserLogin({
      redirectTarget: 'orvo-bot-desktop',
      supportsSelectedTeamLogin: true,
      apiUrl: backendUrl(),
      websiteUrl: websiteUrlOf(environment),
      fetch,
      proxy,
      clock,
      signInHeaders,
      parseResult: parseLoginResult,
      onPollGiveUp: (giveUp) => reportLoginPollGiveUp(telemetry, giveUp),
    });

  return {
    getStatus,
    subscribe: feed.subscribe,
    getValidAccessToken,
    getValidQuavIdentityAccessTokenForBox: quav.getTokenForBox,
    async noteUnauthenticatedResponse(refused) {
      if (!quav.active()) await ownTokens.noteUnauthenticatedResponse(refused);
    },
    async finishRefreshes() {
      await Promise.all([
        finishRefreshes(),
        serverSessions.finish(),
        options.quavIdentitySession?.finishRefresh(),
      ]);
    },
    getSelectedTeamId: () => teams().getSelectedTeamId(),
    getSelectedTeamIdForAccountScope: (scope) => teams().getSelectedTeamIdForAccountScope(scope),
    getSelectedTeamSnapshot: () => teams().getSelectedTeamSnapshot(),
    setSelectedTeamId: (teamId, scope) => teams().setSelectedTeamId(teamId, scope),

    ...createSignIn(context, {
      attempts,
      createLoginManager,
      waitForBrowserLogin: createBrowserWait({
        clock,
        openExternal,
        loginBrowserWaitMs: environment.loginBrowserWaitOverrideMs,
      }),
      storeLogin,
      keepMissedLogin: missedLogin.keep,
    }),
    recheckMissedLogin: missedLogin.recheckMissedLogin,
    switchToSavedAccount: createSwitchAccount(context, { attempts, refresh, quav }),
    devLogin: createDevLogin(context, { attempts, storeLogin, fetch }),
    getLoginFlight: () => attempts.flight,
    subscribeLoginFlight: attempts.subscribeLoginFlight,
    cancelLoginFlight: attempts.cancel,
    async reopenLoginLink() {
      if (attempts.flight) await openExternal(attempts.flight.loginUrl);
    },

    async logout() {
      const partner = quav.active();
      return partner
        ? quav.logout(partner)
        : signOut.revokeCredentials({ emitStatus: true, cause: 'user_action' });
    },
    async revokeForAccountRefusal(refusal) {
      const partner = quav.active();
      if (!partner) return signOut.revokeForAccountRefusal(refusal);
      const status = signedOutBecause(refusal, texts);
      await quav.refuse(partner, status);
      return { kind: 'completed', status };
    },
    removeSavedAccount: signOut.removeSavedAccount,
    ...createProfileEdits(context, { ...options, profiles }),
  };
}
