import { Code, ConnectError } from '@connectrpc/connect';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';

/** Why the backend refused to change a document, in words for its reader. Always fails. */
export function mapDocumentWriteFailure(error: unknown, { documentId }: DocumentLocator): never {
  if (!(error instanceof ConnectError)) throw error;
  const refuse = (reason: string, detail: string): never => {
    const failure = new EdgeCallFailure({ code: `document/${reason}`, detail });
    failure.cause = error;
    throw failure;
  };
  switch (error.code) {
    case Code.PermissionDenied:
    case Code.Unauthenticated:
      return refuse('edit-refused', 'Only the document’s owner can edit it.');
    case Code.NotFound:
      return refuse('not-found', `Document ${documentId} was not found.`);
    case Code.InvalidArgument:
      return refuse('invalid', error.rawMessage);
    default:
      throw error;
  }
}
