import { isOneOf } from '../validate/records.ts';

/** What a Bot can do on the user's own computer or phone. */
const LOCAL_TOOL_ACTIONS = [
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

/**
 * What lets an action go ahead unasked. `global`: the computer's permission. `subject`: a grant for a recipient or
 * an app. `setting`: the Messages switch. `call`: nothing.
 */
export type LocalToolStanding = 'global' | 'subject' | 'setting' | 'call';

const STANDINGS: Readonly<Record<LocalToolAction, LocalToolStanding>> = {
  'run-command': 'global',
  'send-input': 'global',
  'read-file': 'global',
  'read-ai-tool-setup': 'global',
  'list-directory': 'global',
  'write-file': 'global',
  'read-messages': 'setting',
  'send-imessage': 'subject',
  'use-app': 'subject',
  'run-phone-tool': 'call',
  'send-mail': 'call',
};

export const localToolActionStanding = (action: LocalToolAction): LocalToolStanding => STANDINGS[action];
