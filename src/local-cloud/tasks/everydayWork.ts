export interface StartingThread {
  id: string;
  name: string;
  hoursAgo: number;
  asked: string;
  answered: string;
  state?: 'pinned' | 'unread' | 'done';
}

/** By the id of an everyday Bot. */
export const STARTING_THREADS: Record<string, readonly StartingThread[]> = {
  'bot-wren': [
    {
      id: 'autumn-plan',
      name: 'Plan for the autumn',
      hoursAgo: 30,
      state: 'pinned',
      asked: 'Let’s keep the autumn plan here.',
      answered: 'Good. So far: the open studio in September, and the print fair in November.',
    },
    {
      id: 'paper-quotes',
      name: 'Quotes for paper',
      hoursAgo: 1,
      state: 'unread',
      asked: 'Get three quotes for 500 sheets.',
      answered: 'All three are in. The mill upriver is the cheapest, and delivers on Tuesday.',
    },
    {
      id: 'fair-form',
      name: 'Form for the print fair',
      hoursAgo: 5,
      state: 'done',
      asked: 'Fill in the form for the fair.',
      answered: 'Sent. They confirm the stand within a week.',
    },
    {
      id: 'old-invoices',
      name: 'Last year’s invoices',
      hoursAgo: 80,
      asked: 'Which invoices are still open?',
      answered: 'Two, both from March. Shall I write a reminder?',
    },
  ],
  'bot-marlow': [
    {
      id: 'coast-trains',
      name: 'Trains to the coast',
      hoursAgo: 3,
      state: 'unread',
      asked: 'Which trains go on Friday?',
      answered: 'Five do. The 16:10 needs no change.',
    },
    {
      id: 'railcard',
      name: 'Renew the railcard',
      hoursAgo: 60,
      state: 'done',
      asked: 'My card runs out this month.',
      answered: 'Renewed for another year.',
    },
  ],
};

export interface StartingRoutine {
  id: string;
  name: string;
  prompt: string;
  trigger: Record<string, unknown>;
  isEnabled?: boolean;
}

const cron = (schedule: string) => ({ type: 'cron', schedule });

export const STARTING_ROUTINES: Record<string, readonly StartingRoutine[]> = {
  'bot-wren': [
    {
      id: 'morning-brief',
      name: 'Morning brief',
      prompt: 'Tell me what is due today, in five lines.',
      trigger: cron('30 8 * * 1-5'),
    },
    {
      id: 'month-books',
      name: 'Close the books',
      prompt: 'List last month’s open invoices.',
      trigger: cron('CRON_TZ=Europe/Lisbon 0 9 1-7 * 1'),
    },
    {
      id: 'orders',
      name: 'Order questions',
      prompt: 'Draft an answer.',
      isEnabled: false,
      trigger: { type: 'slack', channel: '#orders', match: { kind: 'keyword', keyword: 'delivery' } },
    },
  ],
  'bot-marlow': [
    {
      id: 'weekend-fares',
      name: 'Weekend fares',
      prompt: 'Look for cheap fares to the coast.',
      trigger: cron('0 10 * * 6,0'),
    },
    {
      id: 'saved-links',
      name: 'Saved links',
      prompt: 'Sum up the link that was saved.',
      trigger: { type: 'webhook' },
    },
  ],
};
