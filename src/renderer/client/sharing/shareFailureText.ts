import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { isBackendUnreached, isTransportFailure } from '../roster/writeFailures.ts';
import { text } from './messages.ts';
import {
  AccessRefusedError,
  isSharingDisabled,
  type ShareRefusal,
  ShareRefusalError,
  ShareRunFailure,
} from './shareErrors.ts';

/** `otherwise` is the text for a failure that has none of its own. */
export function shareFailureText(
  say: (id: MessageId) => string,
  error: unknown,
  otherwise: MessageId = text.wentWrong,
): string {
  if (isSharingDisabled(error)) return say(text.sharingHeld);
  if (error instanceof AccessRefusedError) return error.message;
  if (error instanceof ClientError && error.failure.display) return error.failure.display.detail;
  if (isTransportFailure(error) || isBackendUnreached(error)) return say(text.offline);
  if (error instanceof ShareRunFailure && error.result === 'changed') return say(text.accessChanged);
  return say(error instanceof ShareRefusalError ? refusalTextOf(error.refusal) : otherwise);
}

function refusalTextOf({ mode, kind }: ShareRefusal): MessageId {
  switch (kind) {
    case 'no_team':
      return text.noTeam;
    case 'unsupported':
      return mode === 'copy' ? text.cannotCopy : text.sharingUnavailable;
    case 'ineligible':
      return text.sharingUnavailable;
    case 'unknown':
      return text.needsNewerApp;
    case 'failed':
      return text.wentWrong;
  }
}
