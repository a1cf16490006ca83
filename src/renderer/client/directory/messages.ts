import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  filesFailed: 'Couldn’t load the files',
  fileReplaced: 'Someone replaced this file in the meantime. It wasn’t removed.',
  memoriesFailed: 'Couldn’t load the memories',
  pluginSetUp: 'Someone set this plugin up in the meantime. Go back, and open it again.',
  secretNameTaken: 'The Bot already has a secret with this name.',
});
