import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  requestFiled: 'Requested on {date}. The app is added once they approve it.',

  removeTitle: 'Remove {agentName} from {service}?',
  removeDetail:
    'Nobody can write to {agentName} there anymore. To bring it back, you may need an admin’s approval.',
  remove: { text: 'Remove', context: 'takes a Bot’s app out of another service' },
});
