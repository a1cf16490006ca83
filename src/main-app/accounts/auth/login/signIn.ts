import type { AuthStatus, LoginFlight } from '../../../../contracts/host/authStatus.ts';
import type { AuthContext } from '../authContext.ts';
import {
  SignInPolicyViolationError,
  TambAuthLoginTimedOutError,
  TambAuthLoginUnreachableError,
} from '../authErrors.ts';
import type { LoginOperation } from '../operationEpochs.ts';
import { type LoginFailureCause, reportSignIn } from '../reports/signInReports.ts';
import { type SignedOutCause, signedOutBecause } from '../signedOutTexts.ts';
import type { BrowserLoginManager } from './browserLogin.ts';
import { type LoginAttempts, reportedFlow } from './loginAttempts.ts';
import type { LoginResult } from './loginResult.ts';
import type { BrowserWait, StartedLogin } from './loginWait.ts';
import type { KeepMissedLogin } from './missedLogin.ts';
import type { StoreLogin } from './storeLogin.ts';

export interface SignIn {
  /** Answers with a signed-out status when it fails and nobody else is signed in. */
  loginMivren(): Promise<AuthStatus>;
  /** Fails without touching the account that is signed in. */
  addMivrenAccount(): Promise<AuthStatus>;
}

interface LoginFailure {
  cause: LoginFailureCause;
  error: unknown;
  outcome: SignedOutCause;
  /** Given while the browser may still finish the sign-in. */
  missed?: StartedLogin;
}

export function createSignIn(
  context: AuthContext,
  deps: {
    attempts: LoginAttempts;
    createLoginManager: () => BrowserLoginManager<LoginResult>;
    waitForBrowserLogin: (login: StartedLogin, signal: AbortSignal) => Promise<BrowserWait>;
    storeLogin: StoreLogin;
    keepMissedLogin: KeepMissedLogin;
  },
): SignIn {
  const { epoch, texts, telemetry } = context;
  const { attempts } = deps;
  const isOver = ({ signal, epoch: operation }: LoginOperation) =>
    signal.aborted || !epoch.isCurrent(operation);

  const failureOf = (error: unknown): LoginFailure =>
    error instanceof SignInPolicyViolationError
      ? { cause: 'policy_refused', error, outcome: 'policy-violation' }
      : { cause: 'error', error, outcome: 'login-failed' };

  const failureOfWait = (kind: 'stopped-waiting' | 'unreachable', missed: StartedLogin): LoginFailure =>
    kind === 'unreachable'
      ? {
          cause: 'timeout',
          error: new TambAuthLoginUnreachableError(texts),
          outcome: 'login-unreachable',
          missed,
        }
      : {
          cause: 'timeout',
          error: new TambAuthLoginTimedOutError(texts),
          outcome: 'login-did-not-finish',
          missed,
        };

  const signInWithBrowser = async (
    flow: LoginFlight['flow'],
    operation: LoginOperation,
  ): Promise<AuthStatus | { failure: LoginFailure }> => {
    // The user may answer the keyring's question meanwhile. Storing the login waits for it, and reports a failure.
    context.secureStorage.settle().catch(() => {});
    const manager = deps.createLoginManager();
    const login = { manager, ...manager.startLogin() };
    attempts.showFlight({ kind: 'waiting-for-browser', flow, loginUrl: login.loginUrl });
    reportSignIn(telemetry, { phase: 'login_started', flow: reportedFlow(flow) });
    try {
      const wait = await deps.waitForBrowserLogin(login, operation.signal);
      if (isOver(operation)) return context.getStatus();
      attempts.showFlight(null);
      if (wait.kind !== 'delivered') return { failure: failureOfWait(wait.kind, login) };
      const status = await deps.storeLogin(wait.result, operation.epoch);
      if (!status) return context.getStatus();
      reportSignIn(telemetry, { phase: 'login_completed', flow: reportedFlow(flow) });
      return status;
    } catch (error) {
      return isOver(operation) ? context.getStatus() : { failure: failureOf(error) };
    }
  };

  const answerFailedLogin = async (operation: LoginOperation, failure: LoginFailure) => {
    const status = await context.getStatus();
    if (isOver(operation)) return context.getStatus();
    reportSignIn(telemetry, { phase: 'login_failed', cause: failure.cause });
    // While the keyring is still silent nobody is signed in either; its answer publishes the status again.
    if (status.kind === 'logged-in') {
      await context.publishCurrent();
      throw failure.error;
    }
    if (failure.missed) deps.keepMissedLogin(failure.missed, operation.epoch);
    const outcome = signedOutBecause(failure.outcome, texts);
    context.publish(outcome);
    return outcome;
  };

  return {
    loginMivren: () =>
      attempts.run(async (operation) => {
        const before = await context.getStatus();
        if (isOver(operation)) return context.getStatus();
        if (before.kind !== 'logged-in') context.publish({ kind: 'logging-in' });
        const end = await signInWithBrowser('sign-in', operation);
        return 'failure' in end ? answerFailedLogin(operation, end.failure) : end;
      }),
    addMivrenAccount: () =>
      attempts.run(async (operation) => {
        const end = await signInWithBrowser('add-account', operation);
        if (!('failure' in end)) return end;
        const { cause, error } = end.failure;
        reportSignIn(telemetry, { phase: 'login_failed', cause, flow: 'add-account' });
        throw error;
      }),
  };
}
