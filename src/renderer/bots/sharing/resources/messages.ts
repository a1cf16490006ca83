import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  thisBot: 'this Bot',
  title: 'Share {bot}?',
  titleWithAudience: 'Share {bot} with {audience}?',
  description: 'Whoever you share it with can use what it has. Your conversation stays private.',
  personDescription: '{audience} will be able to use what this Bot has. Your conversation stays private.',
  groupDescription:
    'Everyone in {audience} will be able to use what this Bot has. Your conversation stays private.',
  teamDescription:
    'Everyone on {audience} will be able to use what this Bot has. Your conversation stays private.',
  listDescription:
    'Only people on its list will be able to use what this Bot has. Your conversation stays private.',
  share: 'Share',
  notYetPrivate: 'Something couldn’t be made private, so nothing was shared.',

  files: 'Files',
  skills: 'Skills',
  credentials: 'Credentials',
  logins: 'Logins',
  connectors: 'Connectors',
  unread: 'Couldn’t load these. They’d be shared too.',
  nothingCarried: 'It has no files, skills, credentials or connectors yet.',
  moreActions: 'More actions',
  moreActionsFor: 'More actions for {title}',
  makePrivate: 'Make private',
  failed: 'Something went wrong. Try again.',
});
