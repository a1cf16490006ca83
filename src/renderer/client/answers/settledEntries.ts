import { credentialResolutionOf } from '../../../card-formats/credentialRequest.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** Whether the transcript itself says by now how the entry's question was answered. */
export function isSettledEntry(entry: TranscriptEntry): boolean {
  if (entry.kind !== 'send-message') return false;
  const { respondedValue, widgetDismissed, widgetSkipped, secretProvided, formResolution, message } = entry;
  if (widgetDismissed || widgetSkipped || secretProvided) return true;
  if (credentialResolutionOf(entry.credentialResolution)) return true;
  if ((respondedValue ?? formResolution ?? null) !== null) return true;
  return [message.approval, message.ask].some(
    (request) =>
      isUnknownRecord(request) && typeof request.status === 'string' && request.status !== 'pending',
  );
}

/** What was answered didn't work out, and the user is asked once more. */
export const isAskedAgain = (entry: TranscriptEntry): boolean =>
  entry.kind === 'send-message' && entry.credentialResolution === 'retryable';
