import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  everyone: { text: 'everyone', context: 'a mention of the whole room' },
  skill: 'Skill',
  openSkill: 'Open this skill',
  cloudAgent: 'Mivren cloud agent',
  openCloudAgent: 'Open this cloud agent in Mivren',
  thisBot: 'This Bot',

  statusUnavailable: 'Status unavailable',
  onGitHub: '{label} (GitHub)',
  onMivren: '{label} (Mivren)',
  open: { text: 'Open', context: 'the status of a pull request' },
  draft: { text: 'Draft', context: 'the status of a pull request' },
  merged: { text: 'Merged', context: 'the status of a pull request' },
  closed: { text: 'Closed', context: 'the status of a pull request' },
});
