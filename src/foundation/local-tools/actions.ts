import { isOneOf } from '../validate/records.ts';

/** What a Bot can do on the user's own computer or phone. */
export const LOCAL_TOOL_ACTIONS = [
  'run-command',
  'send-input',
  'read-file',
  'read-ai-tool-setup',
  'list-directory',
  'write-file',
  'read-messages',
  'send-imessage',
  'use-app',
  'run-phone-tool',
  'send-mail',
] as const;

export type LocalToolAction = (typeof LOCAL_TOOL_ACTIONS)[number];

export const isTambLocalToolAction = (value: unknown): value is LocalToolAction =>
  isOneOf(LOCAL_TOOL_ACTIONS, value);
