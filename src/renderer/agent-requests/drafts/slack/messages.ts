import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  slack: 'Slack',
  workspace: 'Workspace',
  thread: 'Thread',
  edit: 'Edit',
  preview: 'Preview',
  sendMessage: 'Send message',
  interrupted: 'The send was interrupted — check Slack to see whether it went out',
});
