import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  teamBot: 'Team Bot',
  belongsToTeam: 'This Bot belongs to a team',
  draft: 'Draft: only you can see it until you publish',
  inSetup: 'Hidden from your team until it is set up',
  published: 'Published to your team',
  byOwner: 'by {ownerName}',
  publish: 'Publish to team',
  publishing: 'Publishing…',
  notPublished: "Couldn't publish. Try again",
  copyLinkTitle: 'Copy the share link',
  open: 'Open',
  openNamed: 'Open {name}',
  details: 'Details',
});
