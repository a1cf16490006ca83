import { Code, ConnectError } from '@connectrpc/connect';
import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { TambDomainError } from '../../foundation/errors/domainError.ts';
import { reportDesktopEdgeFailureClass } from '../../foundation/errors/edgeFailures.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';

// The message of an error from a backend, a parser or a native module may quote the input: a card number, a
// password, an address. So logs, reports and pages learn the error's class and code only.

const classOf = (error: unknown): string =>
  error instanceof ConnectError ? `ConnectError (${Code[error.code]})` : errorLogTag(error);

export const reportWithoutMessage = (area: string, leg: string, error: unknown): void =>
  reportDesktopEdgeFailureClass(area, leg, classOf(error));

function withoutMessage(error: unknown): unknown {
  // A refusal is meant for the user, and the texts of the app's own errors are fixed.
  if (error instanceof EdgeCallFailure || error instanceof TambDomainError) return error;
  return error instanceof ConnectError
    ? new ConnectError('The call failed.', error.code)
    : new Error(classOf(error));
}

/** For handlers that are given secrets. */
export function withoutFailureMessages(handlers: Partial<MainEdgeHandlers>): Partial<MainEdgeHandlers> {
  const entries = Object.entries<(...args: never[]) => Promise<unknown>>(handlers);
  return Object.fromEntries(
    entries.map(([method, handle]) => [
      method,
      (...args: never[]) =>
        Promise.try(handle, ...args).catch((error: unknown) => {
          throw withoutMessage(error);
        }),
    ]),
  );
}
