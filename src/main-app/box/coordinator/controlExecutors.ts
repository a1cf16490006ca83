import type { ControlExecutors, ServerTranscriptAccess } from '../../../contracts/coordinator/control.ts';
import { GATEWAY_PATH_DEMAND } from '../../../contracts/coordinator/methodTable.ts';
import type { ServerReadReply } from '../../../contracts/coordinator/serverReadReply.ts';
import type { CrashReporter } from '../../../main-core/crashReporter.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { AccountTracker, PresentAccount } from '../../accounts/accountTracker.ts';
import type { BoxConnector } from '../connection/connector.ts';
import type { LocalExecDaemons } from '../daemon/localExecDaemons.ts';
import type { BoxPresence } from '../presence/boxPresence.ts';
import { hostTracer } from '../../telemetry/tracing/hostTracer.ts';
import type { SecurityKeyWindow } from '../../desktop/security-key/securityKeyWindow.ts';

/** What the host knows of the Bots that live on the server. */
export interface ServerBots {
  /** Performs the request as the given account, or not at all if another has signed in. */
  perform(
    request: { method: string; args: unknown },
    as: { account: PresentAccount; signal: AbortSignal },
  ): Promise<ServerReadReply>;
  resolveTranscriptTail(as: { account: PresentAccount }): Promise<ServerTranscriptAccess>;
}

export interface ControlExecutorDeps {
  accounts: Pick<AccountTracker, 'current'>;
  connector: BoxConnector;
  presence: Pick<BoxPresence, 'noteBoxIntent'>;
  daemons: Pick<LocalExecDaemons, 'spawn' | 'terminate' | 'seal'>;
  securityKey(): Promise<SecurityKeyWindow>;
  crashReports: Pick<CrashReporter, 'captureException'>;
  /** Null when there are none. */
  serverBots: ServerBots | null;
}

/** Answers the coordinator that serves this account, for as long as the account is the one that is signed in. */
export function createControlExecutors(account: PresentAccount, deps: ControlExecutorDeps): ControlExecutors {
  const { accounts, connector, presence, daemons, serverBots } = deps;
  const requireAccount = () => {
    // An account that has left and come back has another coordinator.
    if (accounts.current() !== account) throw new AccountChangedFailure();
  };
  const askServer = (request: { method: string; args: unknown }, signal: AbortSignal) => {
    requireAccount();
    return (
      serverBots?.perform(request, { account, signal }) ??
      ({ status: 'unimplemented', scope: 'server' } as const)
    );
  };

  return {
    resolveGatewayConnection({ path, isStoredRefused }) {
      requireAccount();
      const wake = GATEWAY_PATH_DEMAND[path] === 'person';
      return connector.connect({ wake, supportsAsleepBox: true, isStoredRefused });
    },
    requestBoxIntent() {
      requireAccount();
      return presence.noteBoxIntent();
    },
    async mintLocalExecDaemonCredential(request) {
      requireAccount();
      return (await connector.issueLocalExecDaemonCredential?.(request)) ?? null;
    },
    spawnLocalExecDaemon(request) {
      requireAccount();
      return daemons.spawn(request);
    },
    sealLocalExecFile: ({ text }) => daemons.seal(text),
    async requestWebAuthnConsent(site, signal) {
      const window = await deps.securityKey();
      requireAccount();
      return window.requestWebAuthnConsent(site, signal);
    },
    requestWebAuthnPin: async (request) => (await deps.securityKey()).requestWebAuthnPin(request),
    showWebAuthnNotice: async (notice) => (await deps.securityKey()).showWebAuthnNotice(notice),
    endWebAuthnPrompt: async (prompt) => (await deps.securityKey()).endWebAuthnPrompt(prompt),
    terminateProcess: ({ pid }) => daemons.terminate(pid),
    performServerAgentAction: askServer,
    serverRead: askServer,
    resolveServerTranscriptTail() {
      requireAccount();
      return serverBots?.resolveTranscriptTail({ account }) ?? { enabled: false };
    },
    resolveTraceRoot: hostTracer.traceRoot,
    reportProcessCrash({ kind, errorName, errorMessage, errorStack }) {
      const error = Object.assign(new Error(errorMessage), { name: errorName });
      if (errorStack !== null) error.stack = errorStack;
      deps.crashReports.captureException(error, { tags: { process: 'coordinator', kind } });
    },
  };
}
