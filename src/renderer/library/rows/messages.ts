import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  moreActions: 'More actions',
  moreActionsFor: 'More actions for {name}',
  pin: 'Pin',
  unpin: 'Unpin',
  pinNamed: 'Pin {name}',
  notPinned: 'Couldn’t change what is pinned. Try again.',
  download: 'Download',
  remove: 'Remove',
  removeTitle: 'Remove {0}?',
  removeDetail: 'This Bot can no longer read this file. You can upload it again at any time.',
  removeSharedDetail: 'The Bot can no longer read this file for anyone. This can’t be undone.',

  sharedBy: 'Shared by {name}',
  sharedWithTeam: 'Shared with your team',
  anyoneWithLink: 'Anyone with the link',
});
