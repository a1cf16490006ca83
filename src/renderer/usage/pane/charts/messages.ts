import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  ofWeeklyLimit: 'of your weekly limit · {periodLabel}',
  shareOfUsage: 'Share of Orvo Bot usage · {periodLabel}',
  spentOnBots: 'spent on Orvo Bot · {periodLabel}',
  period: '{firstDay} – {lastDay}',
  otherUsage: 'The other {percent} of your weekly limit went to Mivren and Orvo apps',
  yourChats: { text: 'Your chats', context: 'what usage went to' },
  routines: { text: 'Routines', context: 'what usage went to' },
  betweenBots: { text: 'Between Bots', context: 'what usage went to' },
  groupChats: { text: 'Group chats', context: 'what usage went to' },
  otherSources: { text: 'Other', context: 'what usage went to' },
  numberedBot: 'Bot {number}',
  deletedBot: 'Deleted Bot',
  otherBots: 'Other Bots',
  day: 'Day',
  total: { text: 'Total', context: 'of a day’s usage' },

  cumulativeSpend: 'Cumulative Spend',
  cumulativeSpendDetail:
    'Orvo Bot and Mivren spend this billing cycle. Data refreshes on open and may be cached for five minutes.',
  beforeCharts: 'Daily usage charts are only available for billing periods starting on or after Nov 20, 2025',
  creditedExcluded: 'Credited usage is excluded from dollar totals',
  onDemandOnly: 'This chart shows on-demand usage only. Included usage is not shown.',
  combinedLimit: 'Your spend limit applies to your combined Orvo Bot and Mivren spend',
  thisCycle: { text: 'This cycle', context: 'all spending since the billing cycle began' },
  orvoBotShare: { text: 'Orvo Bot', context: 'its share of this cycle’s spending' },
  lastCycle: { text: 'Last cycle', context: 'the spending of the billing cycle before' },

  breakDown: 'Break down Orvo Bot usage',
  bySource: 'By source',
  byBot: 'By Bot',
  noUsageThisWeek: 'No Orvo Bot usage this week',
  noUsageThisPeriod: 'No Orvo Bot usage this billing period',
  noUsageData: 'No usage data found for this billing period',
});
