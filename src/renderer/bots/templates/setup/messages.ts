import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  greeting: 'Hello {name}, please introduce yourself.',
  setUp: 'Hello {name}, please set yourself up with the {contents} of your template.',
  routines: 'routines',
  plugins: 'plugins',
  memories: 'memories',
  skills: 'skills',
});
