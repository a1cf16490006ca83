import { SERVER_REFUSED } from '../../../contracts/coordinator/serverReadReply.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { failureCodes } from '../../client/transport/failureCodes.ts';
import { text } from '../messages.ts';

const OWN_TEXTS: Readonly<Record<string, MessageId>> = {
  [failureCodes.messageTooLong]: text.sendTooLong,
  [failureCodes.agentUnavailable]: text.sendAgentUnavailable,
  [failureCodes.attachmentMissing]: text.sendFileMissing,
  [failureCodes.attachmentStoreFull]: text.sendStoreFull,
  [failureCodes.attachmentTooLarge]: text.sendFilesTooLarge,
  [failureCodes.attachmentUploadFailed]: text.sendUploadFailed,
  [failureCodes.taskUnavailable]: text.sendTaskUnavailable,
  [failureCodes.writeFailed]: text.sendNotSaved,
  [SERVER_REFUSED]: text.sendRefused,
};

/**
 * Why a prompt didn't go out. The texts take the Bot's `name`, the attachments' names as `files`, and the
 * refusal's own words as `reason`.
 */
export function sendFailureTextOf(failureCode: string, after: 'send' | 'resend'): MessageId | null {
  // A lost access has a notice of its own, and a resend has its failed row.
  const isToldElsewhere = after === 'resend' || failureCode === failureCodes.agentWithoutAccess;
  if (after === 'resend' && failureCode === failureCodes.attachmentTooLarge) return text.sendFileTooLarge;
  return OWN_TEXTS[failureCode] ?? (isToldElsewhere ? null : text.sendFailed);
}
