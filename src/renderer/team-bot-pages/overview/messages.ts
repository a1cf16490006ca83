import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  onlyYou: 'Only you',
  youAndOne: 'You and {name}',
  youAndOthers: '{count, plural, one {You, {name} and # other} other {You, {name} and # others}}',
  youAndMore: 'You, {name} and others',
  onlyYouAndMore: 'You and others',
  someone: 'Someone',

  draft: 'Only you can see {name}. Try it out, then publish it for {team}.',
  draftNoTeam: 'Only you can see {name}. Try it out, then publish it for your team.',
  unfinished: 'Only you can see {name}. Finish its setup in the chat, then you can publish it here.',
  inSetup: 'Your team can’t see this Bot yet. Give it a name and say what it’s for.',

  works: 'What it works with',
  setUp: 'Set up',
  setUpNamed: 'Set up {name}',
  details: 'Details',
  detailsNamed: 'Details of what {name} works with',
  serviceAccounts: 'Service accounts',
  noServiceAccounts: 'None yet',

  nextSteps: 'Next steps',
  hide: 'Hide',
  hideLabel: 'Hide next steps',
  notNow: 'Not now: {step}',
  review: '{count, plural, one {Review # thing it has learned} other {Review # things it has learned}}',
  connectSlack: 'Bring it to Slack',
  connectTeams: 'Bring it to Microsoft Teams',
  giveRoutine: 'Give it a routine',
  takeToMeeting: 'Bring it to a meeting',
  meetingPrompt: 'Join my next meeting and take notes. The link is ',
  routinePrompt: 'Let’s set up a routine for you. Ask me what you should do, and when.',

  managers: 'Managers',
  managersFailed: 'Couldn’t load the managers',
  addManager: 'Add a manager',
  searchPeople: 'Search people',
  removeManager: 'Remove as manager',
  you: '{name} (you)',
});
