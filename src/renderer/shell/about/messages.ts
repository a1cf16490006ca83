import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  about: 'About Orvo Bot',
  appName: 'Orvo Bot',
  version: 'Version {version} for {system}',
});
