import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  botServersFailed: 'Couldn’t load the Bot’s connectors',
  secretsFailed: 'Couldn’t load the stored values',
});
