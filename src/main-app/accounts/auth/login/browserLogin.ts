import { createHash, randomBytes, randomUUID } from 'node:crypto';
import type { Clock } from '../../../../foundation/clock.ts';
import type { CredentialPair } from '../../../../main-core/secrets/secretStorage.ts';
import { authPaths, type LoginPoll, loginPagePath } from '../../../../contracts/host/backendWire.ts';
import { AuthNetworkError, SignInPolicyViolationError } from '../authErrors.ts';
import { isPolicyRefusal, parseCredentialPair, postAuth } from '../authRequest.ts';
import { type PollGiveUp, pollLogin } from './loginPoll.ts';

export interface BrowserLoginOptions<Result> {
  /** App that the page sends the user back to. */
  redirectTarget?: string;
  /** Whether the page may let the user choose a team. */
  supportsSelectedTeamLogin?: boolean;
  apiUrl: string;
  websiteUrl: string;
  fetch: typeof globalThis.fetch;
  /** The proxy that the environment names. A network error mentions it. */
  proxy?: string | undefined;
  clock: Clock;
  /** The headers that every request has. */
  signInHeaders(): Promise<Record<string, string>>;
  /** Undefined for an answer of another form. */
  parseResult(answer: unknown): Result | undefined;
  onPollGiveUp?(giveUp: PollGiveUp): void;
}

/** Signs the user in through the website, in a browser outside the app. */
export interface BrowserLoginManager<Result> {
  startLogin(): { metadata: LoginPoll; loginUrl: string };
  /** Undefined when it gave up. Only a refusal by policy fails. */
  waitForResult(metadata: LoginPoll, signal: AbortSignal): Promise<Result | undefined>;
  checkResult(metadata: LoginPoll, signal: AbortSignal): Promise<Result | undefined>;
  loginWithApiKey(apiKey: string, options?: { endpoint?: string }): Promise<CredentialPair | undefined>;
}

const API_KEY_PATH = '/auth/exchange_user_api_key';

export function createBrowserLogin<Result extends object>(
  options: BrowserLoginOptions<Result>,
): BrowserLoginManager<Result> {
  const { apiUrl, fetch, clock } = options;

  const preparePoll = async (metadata: LoginPoll, signal: AbortSignal) => {
    const headers = await options.signInHeaders();
    return async () => {
      const request = { backendUrl: apiUrl, path: authPaths.poll, body: metadata, headers, signal };
      const answer = await postAuth(fetch, request);
      if (isPolicyRefusal(answer)) throw new SignInPolicyViolationError();
      const result = answer.isOk ? options.parseResult(answer.body) : undefined;
      return { status: answer.status, result };
    };
  };

  return {
    startLogin() {
      const verifier = randomBytes(32).toString('base64url');
      const uuid = randomUUID();
      const query = new URLSearchParams({
        challenge: createHash('sha256').update(verifier).digest('base64url'),
        uuid,
        mode: 'login',
        redirectTarget: options.redirectTarget ?? 'cli',
        ...(options.supportsSelectedTeamLogin && { supportsSelectedTeamLogin: 'true' }),
      });
      const loginUrl = new URL(`${loginPagePath}?${query}`, options.websiteUrl).href;
      return { metadata: { uuid, verifier }, loginUrl };
    },
    async waitForResult(metadata, signal) {
      const ask = await preparePoll(metadata, signal);
      const onGiveUp = (giveUp: PollGiveUp) => options.onPollGiveUp?.(giveUp);
      return pollLogin({ uuid: metadata.uuid, ask, signal, clock, onGiveUp });
    },
    async checkResult(metadata, signal) {
      const ask = await preparePoll(metadata, signal);
      return (await ask()).result;
    },
    async loginWithApiKey(apiKey, { endpoint = apiUrl } = {}) {
      const headers = { ...(await options.signInHeaders()), authorization: `Bearer ${apiKey}` };
      try {
        const answer = await postAuth(fetch, { backendUrl: endpoint, path: API_KEY_PATH, headers });
        if (isPolicyRefusal(answer)) throw new SignInPolicyViolationError();
        if (answer.status >= 500) throw new Error(`exchange_user_api_key returned HTTP ${answer.status}`);
        return answer.isOk ? parseCredentialPair(answer.body) : undefined;
      } catch (error) {
        if (error instanceof SignInPolicyViolationError) throw error;
        throw new AuthNetworkError(error, options.proxy);
      }
    },
  };
}
