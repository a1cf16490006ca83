import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Use your sign-ins from Chrome?',
  description:
    "Copies cookies from Chrome on your computer so the Bot can use sites you're already signed into",
  viewSites: 'View the sites',
  allowOnce: 'Allow once',
  alwaysAllow: 'Always allow',
  deny: 'Deny',
  siteCount: '{count, plural, one {Cookies of # site} other {Cookies of # sites}}',
});
