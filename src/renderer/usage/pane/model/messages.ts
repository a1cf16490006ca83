import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  yourPlan: 'Your plan',
  includedWith: 'Weekly usage comes with {plan}',
  planIs: 'Plan: {plan}',
  moreUsage: 'More usage each week',
  manageBillingOnMivren: 'Manage billing on Mivren',
  manageOnDemandOnMivren: 'Manage on-demand billing on Mivren',
  yourBillingOnMivren: 'Manage your billing on Mivren',
  planAndInvoices: 'Plan, payment methods, and invoices on Mivren',
  onDemandOnMivren: 'On-demand spending on Mivren',

  weeklyLimit: 'Weekly usage limit',
  includedUsage: 'Included usage',
  includedWeekly: 'Included usage with your subscription. Resets weekly.',
  upgradeForMore: 'Usage resets on {date}. Upgrade for more usage.',
  resetsToday: 'Resets today',
  resetsInDays: '{days, plural, one {Resets in # day} other {Resets in # days}}',
  resetsInHours: '{hours, plural, one {Resets in # hour} other {Resets in # hours}}',
  resetsInMinutes: '{minutes, plural, one {Resets in # minute} other {Resets in # minutes}}',

  turnOnCredits: 'You’ve used this week’s included usage. Turn on credits below to keep going.',
  goesOnOnCredits:
    'You’ve used this week’s included usage. Your Bots keep going on credits, with {balance} left.',
  goesOnBelow: 'You’ve used this week’s included usage. Further usage draws from additional usage below.',
  limitUsedToo: 'You’ve used this week’s included usage, and this month’s additional usage too.',
  onDemandSpendLimit: 'On-demand spend limit',
  spendThisCycle: 'Spend this billing cycle',
  onDemandThisCycle: 'On-demand spend this billing cycle',
  leftOf: '{leftLabel} left of {limitLabel}',
});
