import { botIds, seededId } from '../world/setup/startingIds.ts';
export interface StartingThread {
  id: string;
  name: string;
  hoursAgo: number;
  asked: string;
  answered: string;
  state?: 'pinned' | 'unread' | 'done';
  /** Id of the routine that began it. */
  automationId?: string;
}

/** By the id of an everyday Bot. */
export const STARTING_THREADS: Record<string, readonly StartingThread[]> = {
  [botIds.wren]: [
    {
      id: seededId('autumn-plan'),
      name: 'Plan for the autumn',
      hoursAgo: 30,
      state: 'pinned',
      asked: 'Let’s keep the autumn plan here.',
      answered: 'Good. So far: the open studio in September, and the print fair in November.',
    },
    {
      id: seededId('paper-quotes'),
      name: 'Quotes for paper',
      hoursAgo: 1,
      state: 'unread',
      asked: 'Get three quotes for 500 sheets.',
      answered: 'All three are in. The mill upriver is the cheapest, and delivers on Tuesday.',
    },
    {
      id: seededId('fair-form'),
      name: 'Form for the print fair',
      hoursAgo: 5,
      state: 'done',
      asked: 'Fill in the form for the fair.',
      answered: 'Sent. They confirm the stand within a week.',
    },
    {
      id: seededId('old-invoices'),
      name: 'Last year’s invoices',
      hoursAgo: 80,
      asked: 'Which invoices are still open?',
      answered: 'Two, both from March. Shall I write a reminder?',
    },
    {
      id: seededId('brief-of-today'),
      name: 'Today’s brief',
      hoursAgo: 9,
      automationId: seededId('morning-brief'),
      asked: 'Tell me what is due today, in five lines.',
      answered: 'Only one thing: the deposit for the stand at the print fair.',
    },
  ],
  [botIds.marlow]: [
    {
      id: seededId('coast-trains'),
      name: 'Trains to the coast',
      hoursAgo: 3,
      asked: 'Which trains go on Friday?',
      answered: 'Five do. The 16:10 needs no change.',
    },
    {
      id: seededId('railcard'),
      name: 'Renew the railcard',
      hoursAgo: 60,
      state: 'done',
      asked: 'My card runs out this month.',
      answered: 'Renewed for another year.',
    },
  ],
};
