import type { ApprovalDescription } from '../../foundation/local-tools/approvals.ts';
import { messagesSendTarget } from '../../foundation/local-tools/sendTargets.ts';
import type { ExecServerMessage } from '../../proto/duzaziru/v1/exec_protocol_pb.js';
import type { MessagesOp } from './messagesOps.ts';

export function describeExecForApproval(
  { message }: ExecServerMessage,
  terminalsFolder: string,
  /** A command's approval also covers reading output, but only that of its own account. */
  isOwnOutput: (path: string) => boolean,
): ApprovalDescription | undefined {
  switch (message.case) {
    case 'shellStreamArgs':
    case 'backgroundShellSpawnArgs':
      return { action: 'run-command', target: message.value.command, resourcePath: terminalsFolder };
    case 'forceBackgroundShellArgs':
      return {
        action: 'run-command',
        target: 'a command already running',
        attachToResourcePath: terminalsFolder,
      };
    case 'writeShellStdinArgs':
      return { action: 'send-input', target: message.value.chars };
    case 'readArgs':
    case 'redactedReadArgs':
      return {
        action: 'read-file',
        target: message.value.path,
        ...(isOwnOutput(message.value.path) && { attachToResourcePath: terminalsFolder }),
      };
    case 'lsArgs':
      return { action: 'list-directory', target: message.value.path };
    case undefined:
      return undefined;
  }
}

export const describeMessagesOpForApproval = (op: MessagesOp): ApprovalDescription =>
  op.kind === 'send'
    ? { action: 'send-imessage', target: messagesSendTarget(op), recipient: op.chatId ?? op.to }
    : {
        action: 'read-messages',
        target: op.kind === 'find-contacts' ? 'your Contacts' : 'your Messages history',
      };
