import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  botServersFailed: 'Couldn’t load the Bot’s connectors',
  toolsFailed: 'Couldn’t load its tools',
  noTools: 'It offers no tools',
  loading: 'Loading your connectors',
  connectNamed: 'Connect {name}',
  couldNotConnect: 'Couldn’t connect {name}',
  secretsFailed: 'Couldn’t load the stored values',
});
