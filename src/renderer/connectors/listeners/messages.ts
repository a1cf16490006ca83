import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  connect: 'Connect',
  reopen: 'Open the page again',
  handoff: 'Finish connecting {displayName} in your browser. This card updates automatically.',
  wantsIt: 'Your Bot would like to listen there',
  wantsCode: 'Your Bot would like to work with your code',
  wantsRepo: 'Your Bot needs {repo}',
  connectedWithoutRepo: 'Connected, but {repo} isn’t shared with your Bots',
  shareRepo: 'Share {repo}',
  codeTitle: 'Where is your code?',
  refused: 'You didn’t allow it. Nothing was connected.',
  failed: 'Couldn’t connect {displayName}. Try again.',
  waitsForOwner: 'The organization’s owner has to agree. Connect again once they have.',
});
