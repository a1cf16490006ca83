import type { CloudParts } from '../parts.ts';
import { type CallHandler, noteFor } from '../serving/desk.ts';
import { answerJson, bearerOf, readRecord, textOf } from '../serving/loopback.ts';
import type { createCodeHosts } from './codeHosts.ts';

/** Disconnects a code host, through a service that speaks only JSON. */
export const disconnectPath = (
  { sessions }: Pick<CloudParts, 'sessions'>,
  codeHosts: Pick<ReturnType<typeof createCodeHosts>, 'disconnect'>,
): Record<string, CallHandler> => ({
  async '/scmapi.v0.ScmService/DisconnectConnection'(request, response, note) {
    const account = await sessions.accountOf(bearerOf(request.headers.authorization));
    const body = await readRecord(request);
    noteFor(note, account)({ body });
    if (!account) return answerJson(response, 401, { code: 'unauthenticated' });
    codeHosts.disconnect(account, textOf(body.platform));
    answerJson(response, 200, {});
  },
});
