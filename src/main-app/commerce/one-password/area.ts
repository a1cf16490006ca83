import { join } from 'node:path';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { CredentialConnectOutcome } from '../../../contracts/host/onePassword.ts';
import { isOnePasswordInstalled } from '../../../foundation/system/onePasswordApp.ts';
import { isLoopbackHostname } from '../../../foundation/validate/webUrl.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { fenceAccount } from '../../accounts/accountFence.ts';
import { TambAuthSignInRequiredError } from '../../accounts/auth/authErrors.ts';
import { websiteUrlOf } from '../../accounts/auth/authService.ts';
import { backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { createSignInReports } from '../../connectors/sign-in/signInReports.ts';
import type { HostArea } from '../../hostArea.ts';
import { reportWithoutMessage, withoutFailureMessages } from '../../main-edge/withoutMessages.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import { createOnePasswordBackend } from './backend.ts';
import { createBrowserApprovals } from './browserApproval.ts';
import { createCallbackRouter } from './callbackRouter.ts';
import { createFocusSync, followAppFocus } from './focusSync.ts';
import { createLocalProgram } from './localProgram.ts';
import type { OAuthBrowser } from './oauthBrowser.ts';
import { exchangeCallback, reportOutcome, type ReportPhase, runOAuthFlow } from './oauthFlow.ts';
import { createOAuthWindow } from './oauthWindow.ts';
import { createServiceAccounts } from './serviceAccounts.ts';
import { createOnePasswordOAuthStateFile } from './stateFile.ts';

type Core = Pick<
  HostCore,
  | 'clock'
  | 'emitToPages'
  | 'environment'
  | 'folders'
  | 'keepLinksOf'
  | 'mainWindows'
  | 'openOutside'
  | 'runtime'
  | 'settings'
  | 'texts'
>;

export interface OnePasswordDeps {
  core: Core;
  access: BackendAccess;
  telemetry: Pick<Telemetry, 'record'>;
}

export interface OnePasswordArea extends HostArea {
  noteAuthChanged(): void;
}

const WINDOW_SIZE = { width: 520, height: 720 };
const log = (line: string) => console.warn(line);

/** Logins that stay in the user's 1Password account: connecting it, and deciding what Bots may use of it. */
export function createOnePasswordArea({ core, access, telemetry }: OnePasswordDeps): OnePasswordArea {
  const { clock, runtime, settings, openOutside } = core;
  const websiteUrl = websiteUrlOf(core.environment);
  const mayBeLocal = !runtime.facts.isPackaged && isLoopbackHostname(new URL(websiteUrl).hostname);
  const backend = createOnePasswordBackend({ access });
  const requireAccount = () => {
    const account = fenceAccount(settings);
    const { scope } = account;
    if (scope === undefined) throw new TambAuthSignInRequiredError(core.texts.forPages);
    return {
      ...account,
      scope,
      backend: createOnePasswordBackend({ access: backendAccessForScope(access, scope) }),
    };
  };

  const tellPages = () => core.emitToPages('credentials-changed', {});
  /** Other windows show it too. */
  const changing = async <Result>(change: Promise<Result>): Promise<Result> => {
    const result = await change;
    tellPages();
    return result;
  };

  const reportStep = createSignInReports(telemetry);
  const report: ReportPhase = (step) => reportStep({ ...step, serverName: 'onepassword' });

  const router = createCallbackRouter({
    states: createOnePasswordOAuthStateFile(join(core.folders.userData, 'onepassword-oauth.json')),
    openOutside,
    accountScope: settings.getActiveAccountScope,
    exchangeAlone(callback) {
      report({ phase: 'callback_received', outcome: 'ok', via: 'callback' });
      void exchangeCallback(requireAccount().backend, callback).then((outcome) => {
        reportOutcome(report, outcome, { isAuthorizeOpened: true, isCallbackHit: true });
        tellPages();
      });
    },
  });
  const approvals = createBrowserApprovals({ websiteUrl, openBrowser: openOutside, clock, log });
  core.keepLinksOf('onepassword-oauth-callback', ({ state, code, error, integrationKey }) =>
    router.deliver({
      state,
      code: code ?? null,
      error: error ?? null,
      integrationKey: integrationKey ?? null,
    }),
  );
  core.keepLinksOf('onepassword-approval-callback', approvals.deliver);

  /**
   * A user with 1Password on this computer has it in their browser too, and logs in there at a press. Others get a
   * small window.
   */
  async function chooseBrowser(): Promise<OAuthBrowser> {
    const { siteWindows } = runtime;
    if (!siteWindows || (await isOnePasswordInstalled())) return router.browser;
    const over = core.mainWindows.current();
    return createOAuthWindow({
      openWindow: () => siteWindows.open({ content: WINDOW_SIZE, over, mayBeLocal }),
      clock,
      log,
    });
  }

  let running: AbortController | null = null;
  async function connect({
    connectionId,
  }: ArgsOf<'connectCredentialProviderOAuth'>): Promise<CredentialConnectOutcome> {
    const { scope, backend: ownBackend } = requireAccount();
    running?.abort();
    const own = (running = new AbortController());
    const browser = await chooseBrowser();
    const outcome = await runOAuthFlow({
      backend: ownBackend,
      browser,
      connectionId,
      locale: core.texts.locale,
      signal: own.signal,
      onStarted(state) {
        if (browser === router.browser) router.remember(state, scope);
      },
      report,
      clock,
      log,
    });
    if (running === own) running = null;
    tellPages();
    return outcome;
  }

  const serviceAccounts = createServiceAccounts({
    backendOfAccount: () => requireAccount().backend,
    program: createLocalProgram(core.environment.childProcessEnvironment),
  });

  const focusSync = createFocusSync({
    isSignedIn: () => settings.getActiveAccountScope() !== undefined,
    sync: () => backend.sync('focus'),
    onSynced: tellPages,
    reportFailure: (error) => reportWithoutMessage('onepassword', 'sync', error),
  });
  followAppFocus(runtime.windows, focusSync.noteWindowFocused);

  const endAll = () => {
    running?.abort();
    approvals.forget();
  };
  return {
    name: 'one-password',
    handlers: [
      withoutFailureMessages({
        getCredentialsState: backend.getState,
        syncCredentialProvider: () => changing(backend.sync('user')),
        disconnectCredentialProvider: ({ connectionId }) => changing(backend.disconnect(connectionId)),
        setOnePasswordPreviousIntegration: ({ usePreviousIntegration }) =>
          changing(backend.setPreviousIntegration(usePreviousIntegration)),
        connectCredentialProviderOAuth: connect,
        cancelCredentialProviderOAuth: async () => running?.abort(),
        detectCredentialMint: serviceAccounts.readiness,
        startCredentialMint: (wish) => changing(serviceAccounts.mint(wish)),
        previewCredentialVaultMove: ({ connectionId }) => serviceAccounts.previewMove(connectionId),
        moveCredentialVaultItem: serviceAccounts.moveItem,
        approveCredentialRequest: backend.approve,
        denyCredentialRequest: backend.deny,
        isOnePasswordAppInstalled: isOnePasswordInstalled,
        approveOnePasswordInBrowser: approvals.approve,
        nudgeOnePasswordAccessRequest: backend.nudge,
      }),
    ],
    noteAuthChanged: focusSync.noteAuthChanged,
    noteAccountDeparted: endAll,
    noteTeamChanged: null,
    dispose() {
      endAll();
      focusSync.dispose();
    },
  };
}
