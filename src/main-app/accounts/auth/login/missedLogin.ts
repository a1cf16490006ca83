import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import type { AuthContext } from '../authContext.ts';
import { SignInPolicyViolationError } from '../authErrors.ts';
import { signedOutBecause } from '../signedOutTexts.ts';
import type { LoginAttempts } from './loginAttempts.ts';
import type { LoginResult } from './loginResult.ts';
import type { StartedLogin } from './loginWait.ts';
import type { StoreLogin } from './storeLogin.ts';

export type KeepMissedLogin = (login: StartedLogin, operation: number) => void;

/** Remembers a sign-in that the app stopped waiting for, since the user may finish it in the browser all the same. */
export interface MissedLogin {
  keep: KeepMissedLogin;
  /** Does nothing when no sign-in was missed. */
  recheckMissedLogin(): Promise<void>;
}

interface Missed {
  login: StartedLogin;
  operation: number;
  missedAtMs: number;
}

const WINDOW_MS = 1_800_000;
const CHECK_TIMEOUT_MS = 15_000;

export function createMissedLogin(
  context: AuthContext,
  deps: { attempts: LoginAttempts; storeLogin: StoreLogin },
): MissedLogin {
  const { clock, epoch, texts } = context;
  const deadline = createDeadlinePolicy({
    name: 'mivren-auth-missed-login',
    timeoutMs: CHECK_TIMEOUT_MS,
    clock,
  });
  let missed: Missed | null = null;
  let check: Promise<void> | null = null;

  const resume = async (asked: Missed) => {
    const isWanted = () => missed === asked && epoch.isCurrent(asked.operation);
    const { manager, metadata } = asked.login;
    let result: LoginResult | undefined;
    try {
      result = await deadline.run((signal) => manager.checkResult(metadata, signal));
    } catch (error) {
      if (!(error instanceof SignInPolicyViolationError)) throw error;
      if (!isWanted()) return;
      missed = null;
      context.publish(signedOutBecause('policy-violation', texts));
    }
    if (!result || !isWanted()) return;
    missed = null;
    const found = result;
    await deps.attempts.run(async (operation) => {
      try {
        return (await deps.storeLogin(found, operation.epoch)) ?? (await context.getStatus());
      } catch (error) {
        reportDesktopEdgeFailure('mivren-auth', 'missed-login-store', error);
        if (epoch.isCurrent(operation.epoch)) missed = { ...asked, operation: operation.epoch };
        return context.getStatus();
      }
    });
  };

  return {
    keep(login, operation) {
      missed = { login, operation, missedAtMs: clock.now() };
    },
    async recheckMissedLogin() {
      if (check) return check;
      const isInTime =
        missed && epoch.isCurrent(missed.operation) && clock.now() - missed.missedAtMs <= WINDOW_MS;
      if (!isInTime) missed = null;
      if (!missed) return;
      check = resume(missed)
        .catch((error: unknown) => reportDesktopEdgeFailure('mivren-auth', 'missed-login-check', error))
        .finally(() => {
          check = null;
        });
      await check;
    },
  };
}
