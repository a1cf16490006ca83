import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  share: 'Share',
  templateActions: 'Template actions',
  templateOptions: 'Template options',
  create: 'Create Template',
  update: 'Update template',
  publishToTeam: 'Publish to team',
  shareLink: 'Share a template link',
  shareLinkHint: 'Create a copy',
  viewHint: 'See the shared copy',
  updateHint: 'Sync your latest changes',
  deleteHint: 'Turn off the public link',
  teamCopy: 'Share with your Team',
  teamCopyHint: 'Let others collaborate',
  readFailed: 'Couldn’t load the template',
  sendFailed: 'Couldn’t send that to {name}. Try again.',
});
