import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  companyOf: 'Company tailnet for {teamName}',
  company: 'Company tailnet',
  isOff: 'Your team’s company tailnet is off. Someone who manages the team can turn it on.',

  offText: 'With a company tailnet, the Bots of all members reach your team’s machines by name.',
  enable: 'Turn on',
  enabling: 'Waiting for the sign-in',
  openAgain: 'Open the page again',
  notFound: 'Couldn’t find your tailnet. Sign in there as someone who manages it, then try again.',
  addAnother: 'Add another tailnet',
  turnOff: 'Turn off',
  removeNamed: 'Remove {name}',
  remove: 'Remove',
  confirm: 'Confirm',
  cancel: 'Cancel',

  disableTitle: 'Turn off the company tailnet?',
  disableText: 'All members’ Bots lose access to its machines right away.',
  addNote: 'The Bots of all members will reach the machines of {name}.',
  removeNote: 'The Bots of all members will no longer reach the machines of {name}.',
  refused: 'Couldn’t change the company tailnet.',
  defaultFailed: 'Couldn’t change the default. Try again.',

  devices: '{count, plural, one {# member’s device is on it} other {# members’ devices are on it}}',
  devicePrefix: 'Their names begin with “{prefix}”.',
  deviceHelp: 'Allow that name in your tailnet’s access rules, so that Bots get no further than they should.',
});
