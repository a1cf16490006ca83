import { isDevSessionBackend } from '../../../../foundation/model/addresses/backendAddress.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { isNonEmptyText } from '../../../../foundation/validate/bounded.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { createDevSessionTokenUrl, TambDevLoginError } from './devSession.ts';
import type { AuthStatus } from '../../../../contracts/host/authStatus.ts';
import { backendHeaders } from '../../../../contracts/host/backendWire.ts';
import type { AuthContext } from '../authContext.ts';
import type { LoginAttempts } from './loginAttempts.ts';
import type { StoreLogin } from './storeLogin.ts';

/** Signs in without a browser, on a developer's own backend. */
export type DevLogin = (options: { email?: string }) => Promise<AuthStatus>;

const TIMEOUT_MS = 15_000;

export function createDevLogin(
  context: AuthContext,
  deps: { attempts: LoginAttempts; storeLogin: StoreLogin; fetch: typeof globalThis.fetch },
): DevLogin {
  const { clock, environment, epoch } = context;
  const deadline = createDeadlinePolicy({ name: 'mivren-auth-dev-login', timeoutMs: TIMEOUT_MS, clock });

  const requestSession = (url: URL) =>
    deadline.run(async (signal) => {
      const { key } = environment.devLogin;
      const headers = { accept: 'application/json', ...(key && { [backendHeaders.devKey]: key }) };
      const answer = await deps.fetch(url, { headers, signal });
      if (!answer.ok)
        throw new TambDevLoginError(
          `dev session token request failed: ${answer.status} ${answer.statusText}`,
        );
      const body = parseJsonOrUndefined(await answer.text());
      const { accessToken, refreshToken = accessToken } = isUnknownRecord(body) ? body : {};
      if (!isNonEmptyText(accessToken) || !isNonEmptyText(refreshToken))
        throw new TambDevLoginError('dev session response did not include an accessToken.');
      return { accessToken, refreshToken };
    });

  return async ({ email }) => {
    const { backendUrl } = environment.backend;
    if (!isDevSessionBackend(backendUrl))
      throw new TambDevLoginError(
        `No development sign-in at ${backendUrl}. Set TAMB_BACKEND_URL to a local backend.`,
      );
    return deps.attempts.run(async ({ epoch: operation }) => {
      await context.secureStorage.settle();
      const before = await context.getStatus();
      if (!epoch.isCurrent(operation)) return context.getStatus();
      if (before.kind !== 'logged-in') context.publish({ kind: 'logging-in' });
      try {
        const pair = await requestSession(createDevSessionTokenUrl(backendUrl, { ...(email && { email }) }));
        const result = {
          kind: 'mivren',
          credentials: { pair, selectedTeam: { teamId: undefined } },
        } as const;
        return (await deps.storeLogin(result, operation)) ?? (await context.getStatus());
      } catch (error) {
        if (!epoch.isCurrent(operation)) return context.getStatus();
        throw error;
      }
    });
  };
}
