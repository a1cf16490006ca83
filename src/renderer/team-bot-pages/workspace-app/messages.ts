import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  requestFiled: 'Asked on {date}. The app is added once they agree.',

  removeTitle: 'Remove {agentName} from {service}?',
  removeDetail:
    'Nobody can write to {agentName} there any more. To bring it back, an admin may have to agree.',
  remove: { text: 'Remove', context: 'takes a Bot’s app out of another service' },
});
