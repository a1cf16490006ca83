import { Code, ConnectError } from '@connectrpc/connect';
import {
  DOCUMENT_EDIT_REFUSED,
  DOCUMENT_INVALID,
  DOCUMENT_NOT_FOUND,
} from '../../../contracts/host/library.ts';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { isHidden } from '../isHidden.ts';

const refusal = (code: string, detail: string, cause: unknown) =>
  Object.assign(new EdgeCallFailure({ code, detail }), { cause });

const notFound = ({ documentId }: DocumentLocator, cause: unknown) =>
  refusal(DOCUMENT_NOT_FOUND, `Document ${documentId} was not found.`, cause);

/** Tells the page a document that is gone from one out of reach. Always fails. */
export function throwDocumentReadFailure(error: unknown, locator: DocumentLocator): never {
  throw isHidden(error) ? notFound(locator, error) : error;
}

/** Why the backend refused to change a document, in words for its reader. Always fails. */
export function mapDocumentWriteFailure(error: unknown, locator: DocumentLocator): never {
  if (!(error instanceof ConnectError)) throw error;
  switch (error.code) {
    case Code.PermissionDenied:
    case Code.Unauthenticated:
      throw refusal(DOCUMENT_EDIT_REFUSED, 'Only the document’s owner can edit it.', error);
    case Code.NotFound:
      throw notFound(locator, error);
    case Code.InvalidArgument:
      throw refusal(DOCUMENT_INVALID, error.rawMessage, error);
    default:
      throw error;
  }
}
