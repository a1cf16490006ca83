import type { ApprovalDescription } from '../../foundation/local-tools/approvals.ts';
import { messagesSendTarget } from '../../foundation/local-tools/sendTargets.ts';
import { type SandboxPolicy, SandboxPolicy_Type } from '../../proto/duzaziru/v1/agent_tools_pb.js';
import type { ExecServerMessage } from '../../proto/duzaziru/v1/exec_protocol_pb.js';
import type { MessagesOp } from './messagesOps.ts';

const isConfinedToFolder = (policy: SandboxPolicy | undefined): boolean =>
  policy !== undefined &&
  [SandboxPolicy_Type.WORKSPACE_READWRITE, SandboxPolicy_Type.WORKSPACE_READONLY].includes(policy.type) &&
  policy.additionalReadwritePaths.length === 0;

export function describeExecForApproval(
  { message }: ExecServerMessage,
  terminalsFolder: string,
  /** A command's approval also covers reading output, but only that of its own account. */
  isOwnOutput: (path: string) => boolean,
): ApprovalDescription | undefined {
  const describeCommand = (
    { command, workingDirectory }: { command: string; workingDirectory: string },
    policy: SandboxPolicy | undefined,
  ): ApprovalDescription => ({
    action: 'run-command',
    target: command,
    workingDirectory,
    isConfined: isConfinedToFolder(policy),
    resourcePath: terminalsFolder,
  });
  switch (message.case) {
    case 'shellStreamArgs':
      return {
        ...describeCommand(message.value, message.value.requestedSandboxPolicy),
        ...(message.value.isBackground && { outlivesScope: true }),
      };
    case 'backgroundShellSpawnArgs':
      return { ...describeCommand(message.value, message.value.sandboxPolicy), outlivesScope: true };
    case 'forceBackgroundShellArgs':
      return {
        action: 'run-command',
        target: 'a command already running',
        targetKind: 'command_already_running',
        attachToResourcePath: terminalsFolder,
        outlivesScope: true,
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

const READINGS: Record<Exclude<MessagesOp['kind'], 'send'>, string> = {
  'find-chats': 'Find conversations in Messages',
  items: 'Read messages',
  search: 'Search messages',
  activity: 'See when people have written',
  'check-permissions': 'Check what Messages allows',
  'fetch-attachment': 'Open a file from a message',
  'find-contacts': 'Look people up in Contacts',
};

export const describeMessagesOpForApproval = (op: MessagesOp): ApprovalDescription =>
  op.kind === 'send'
    ? {
        action: 'send-imessage',
        description: 'Send a message',
        target: messagesSendTarget(op),
        recipient: op.chatId ?? op.to,
      }
    : {
        action: 'read-messages',
        description: READINGS[op.kind],
        target: op.kind === 'find-contacts' ? 'your Contacts' : 'your Messages history',
      };
