import type { Clock } from '../../../../foundation/clock.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../../foundation/timing/deadline.ts';
import type { LoginPoll } from '../../../../contracts/host/backendWire.ts';
import type { BrowserLoginManager } from './browserLogin.ts';
import type { LoginResult } from './loginResult.ts';

export type BrowserWait =
  { kind: 'stopped-waiting' } | { kind: 'unreachable' } | { kind: 'delivered'; result: LoginResult };

export interface StartedLogin {
  manager: BrowserLoginManager<LoginResult>;
  metadata: LoginPoll;
  loginUrl: string;
}

const BROWSER_WAIT_MS = 600_000;

/** Sends the user to the browser, and waits for them for a limited time. */
export function createBrowserWait(deps: {
  clock: Clock;
  openExternal: (url: string) => Promise<void>;
  /** How long to wait for the browser, in place of the usual time. */
  loginBrowserWaitMs: number | undefined;
}): (login: StartedLogin, signal: AbortSignal) => Promise<BrowserWait> {
  const { clock, openExternal, loginBrowserWaitMs: given = Number.NaN } = deps;
  const timeoutMs = given > 0 ? given : BROWSER_WAIT_MS;
  const deadline = createDeadlinePolicy({ name: 'mivren-auth-login-browser', timeoutMs, clock });

  return async ({ manager, metadata, loginUrl }, callerSignal) => {
    try {
      return await deadline.run(async (signal): Promise<BrowserWait> => {
        await openExternal(loginUrl);
        const result = await manager.waitForResult(metadata, signal);
        return result ? { kind: 'delivered', result } : { kind: 'unreachable' };
      }, callerSignal);
    } catch (error) {
      if (callerSignal.aborted || error instanceof DeadlineExceededError) return { kind: 'stopped-waiting' };
      throw error;
    }
  };
}
