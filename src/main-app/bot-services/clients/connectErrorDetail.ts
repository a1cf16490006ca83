import { ConnectError } from '@connectrpc/connect';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** The text of a server that has nothing to say. */
const PLACEHOLDER = 'Error';

/** What the backend wants the user to read about a failed call, if anything. */
export function connectErrorDetail(error: unknown): string | undefined {
  if (!(error instanceof ConnectError)) return undefined;
  const texts = error.details.map((entry: unknown) => {
    const debug = isUnknownRecord(entry) ? entry.debug : undefined;
    const details = isUnknownRecord(debug) ? debug.details : undefined;
    const detail = isUnknownRecord(details) ? details.detail : undefined;
    return typeof detail === 'string' ? detail.trim() : '';
  });
  const message = error.rawMessage.trim();
  return (
    texts.find((text) => text !== '') ?? (message === '' || message === PLACEHOLDER ? undefined : message)
  );
}
