import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  actionFailed: 'Couldn’t complete the upgrade action — try again',

  resetReady: 'Using it now brings your weekly usage back to 0%',
  resetReadyToday:
    'Using it now brings your weekly usage back to 0%. Your regular reset still happens today.',
  resetReadyInDays:
    '{count, plural, one {Using it now brings your weekly usage back to 0%. Your regular reset still happens in # day.} other {Using it now brings your weekly usage back to 0%. Your regular reset still happens in # days.}}',
  resetReadyExpires: 'Using it now brings your weekly usage back to 0%. This reset expires {date}.',
  resetReadyTodayExpires:
    'Using it now brings your weekly usage back to 0%. Your regular reset still happens today. This reset expires {date}.',
  resetReadyInDaysExpires:
    '{count, plural, one {Using it now brings your weekly usage back to 0%. Your regular reset still happens in # day. This reset expires {date}.} other {Using it now brings your weekly usage back to 0%. Your regular reset still happens in # days. This reset expires {date}.}}',
  signInToReset: 'Sign in to Mivren to continue',
  alreadyReset: 'Your usage was already reset',
  resetTooRecent: 'Your usage reset recently. You can use a reset after {when}',
  resetFailed: 'Couldn’t use the reset. Try again.',
  resetUsed: 'Your weekly usage is back at 0%',
  resetWait: 'You can use a reset after {when}',
  useResetTitle: 'Use a usage reset?',
  useReset: 'Use reset',
  keepReset: { text: 'Keep it', context: 'a usage reset that the user has saved up' },
});
