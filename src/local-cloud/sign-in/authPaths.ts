import { authPaths, backendHeaders } from '../../contracts/host/backendWire.ts';
import type { CallHandler } from '../serving/desk.ts';
import { answerJson, bearerOf, readRecord, textOf } from '../serving/loopback.ts';
import type { Accounts } from '../world/accounts.ts';
import type { Logins } from './logins.ts';
import type { Sessions } from './sessions.ts';
import { firstEmail } from './website.ts';

/** The backend's paths outside its schema. */
export function createAuthPaths(deps: {
  accounts: Accounts;
  logins: Logins;
  sessions: Sessions;
  controlKey: string;
}): Record<string, CallHandler> {
  const { accounts, logins, sessions } = deps;
  return {
    async [authPaths.poll](request, response, note) {
      const body = await readRecord(request);
      note({ body });
      const result = await logins.poll({ uuid: textOf(body.uuid), verifier: textOf(body.verifier) });
      if (result.kind === 'approved') return answerJson(response, 200, result.tokens);
      if (result.kind === 'waiting') return answerJson(response, 404, { error: 'not approved yet' });
      answerJson(response, 403, { error: 'the verifier does not belong to this login' });
    },
    async [authPaths.refresh](request, response, note) {
      const body = await readRecord(request);
      note({ body });
      const tokens = await sessions.refresh(textOf(body.refreshToken));
      if (tokens) return answerJson(response, 200, tokens);
      answerJson(response, 401, { error: 'the refresh token no longer holds' });
    },
    async [authPaths.logout](request, response, note) {
      note();
      await sessions.end(bearerOf(request.headers.authorization));
      answerJson(response, 200, {});
    },
    async [authPaths.devSession](request, response, note) {
      const email = new URL(request.url ?? '/', 'http://backend').searchParams.get('email');
      note({ body: { email } });
      if (request.headers[backendHeaders.devKey] !== deps.controlKey)
        return answerJson(response, 403, { error: 'the development sign-in needs the control key' });
      answerJson(response, 200, await sessions.begin(accounts.ofEmail(email || firstEmail)));
    },
  };
}
