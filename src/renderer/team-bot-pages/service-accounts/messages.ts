import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Service accounts',
  lead: 'With these, {botName} works for everyone, and nobody has to sign in.',
  none: 'No plugin of {botName} can work with one account for everyone.',
  server: 'Server',
  footnote: '{botName} signs in there for everyone who uses it.',
  connect: 'Connect a service account',
  edit: 'Change the service account',
  fieldsLead: 'The keys are stored with {botName}. Nobody can read them again.',
  noFields: 'This plugin has no settings for a service account.',
  cancel: 'Cancel',
  waiting: 'Sign in to {name} in your browser',
  saved: '{botName} now uses a service account for {name}',
});
