import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  needed: 'Orvo Bot needs an update',
  neededDetail: 'This version can no longer connect. Your Bots and their work are safe.',
  coverReady: 'Ready when you are',
  coverReadyDetail: 'Restart to install Orvo Bot {0}.',
  runCommand: 'Your system installs it. Run this in a terminal, then start Orvo Bot again.',
  repositoryBehind:
    'Your system installs it, but its package manager doesn’t offer the new version yet. That can take a day.',
  tryCommand: 'Try this in a terminal from time to time:',
  repositoryMissing: 'Download the new package and install it over this version, then start Orvo Bot again.',
  installFile: 'Run this in the folder that it was saved to:',
  downloadFileInstead: 'Download the {extension} file instead',
  copyCommand: 'Copy command',
});
