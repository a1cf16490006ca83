import { create } from '@bufbuild/protobuf';
import { Code, ConnectError, type Interceptor } from '@connectrpc/connect';
import { isConnectError } from './connectErrors.ts';

const REMOVAL = /^(?:Delete|Remove|Revoke|Unlink)[A-Z]|^UninstallUserPlugin$/;
/** Its answer says whether this very call has removed anything. */
const TELLS_OF_ITSELF = 'UnlinkMicrosoftTeamsAccount';

/** The line broke before or during the answer. */
const isAnswerLost = (error: unknown) => error instanceof ConnectError && error.cause instanceof TypeError;

/**
 * Asks once more for a removal whose answer was lost: it may have worked, and the user would hear that it failed. To
 * remove something twice does no harm, and what isn't there any more has been removed.
 */
export const repeatLostRemovals: Interceptor = (next) => async (request) => {
  const { name } = request.method;
  if (request.stream || !REMOVAL.test(name) || name === TELLS_OF_ITSELF) return next(request);
  const { service, method } = request;
  try {
    return await next(request);
  } catch (error) {
    if (!isAnswerLost(error) || request.signal.aborted) throw error;
  }
  try {
    return await next(request);
  } catch (error) {
    // An answer that tells what is left can't be made up.
    if (!isConnectError(error, Code.NotFound) || method.output.fields.length > 0) throw error;
    const headers = { header: new Headers(), trailer: new Headers() };
    return { stream: false, service, method, ...headers, message: create(method.output) };
  }
};
