import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  slack: 'Slack',
  workspace: 'Workspace',
  thread: 'Thread',
  edit: 'Edit',
  preview: 'Preview',
  interrupted: 'The send was interrupted — check Slack to see whether it went out',
});
