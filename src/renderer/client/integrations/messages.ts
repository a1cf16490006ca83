import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  enablement: 'Couldn’t check whether Messages is on',
  capabilities: 'Couldn’t load what Bots may do in Messages',
  permissions: 'Couldn’t check the permissions for Messages',
  sendStanding: 'Couldn’t check whether texts are sent without asking',
  macMailSendEnabled: 'Couldn’t check whether Mail may send',
  allowedRecipients: 'Couldn’t load the allowed recipients',
});
