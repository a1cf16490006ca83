import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  cancel: 'Cancel',
  saving: 'Saving…',
  pastMeetingsTitle: 'Share past meetings too?',
  pastMeetingsDescription:
    'Notes, summaries, and transcripts from this Bot’s past meetings will be visible to everyone who can chat with it',
  sharePastMeetings: 'Share Past Meetings',

  makePrivateTitle: 'Limit this Bot to people you add?',
  makePrivateDescription: 'People in {teamName} who aren’t on the list will lose access.',
  endTeamManagingDescription:
    'People in {teamName} will no longer be able to edit this Bot or decide who can use it. Those who aren’t on the list will lose access.',
  limitAccess: 'Limit access',
  onlyYouTitle: 'Make this Bot private?',
  onlyYouDescription: 'Everyone but its owner will lose access.',
  makePrivate: 'Make private',
  unpublishTitle: 'Unpublish this Bot?',
  unpublishDescription: 'People in {teamName} won’t be able to find it or chat with it.',
  unpublish: 'Unpublish',
  removeTitle: 'Remove {name}?',
  removePersonDescription:
    'They will lose access to this Bot, unless they also have it through a team or group.',
  removeGroupDescription:
    'Its members will lose access to this Bot, unless they also have it in another way.',
  remove: 'Remove',
  addManagerTitle: 'Make {name} a manager?',
  everyoneInManagerTitle: 'Make everyone in {name} a manager?',
  managerDescription: 'Managers can edit this Bot and decide who else can use it.',
  makeManager: 'Make manager',
  makeManagers: 'Make managers',
  removeManagerTitle: 'Remove {name} as a manager?',
  removeManagerDescription: 'They will no longer be able to edit this Bot or decide who can use it.',
  removeManager: 'Remove manager',
  removeSelfTitle: 'Remove yourself?',
  removeSelfDescription: 'You will lose access to this Bot, unless you also have it through a team or group.',
  stopManagingTitle: 'Stop managing this Bot?',
  stopManagingDescription: 'You will no longer be able to edit this Bot or decide who can use it.',
  stopManaging: 'Stop managing',
  theOrganization: 'your organization',

  unsettledTitle: 'This change may not have been saved',
  unsettledDescription: 'The server couldn’t confirm it. Sending it again is safe.',
  sendAgain: 'Send again',
  notNow: 'Not now',
  stillUnsettled: 'The server still couldn’t confirm this change.',
});
