import type { SkillSpec } from '../../contracts/coordinator/skill.ts';
import type { Loan } from './pluginCredentials.ts';
import { ownTeamBot, teammatesBot } from '../world/setup/everydayTeam.ts';

export type Proposal = { itemId: string; summary: string; hoursAgo: number; byUserId?: number } & (
  | { kind: 'memory'; action: 'write' | 'forget'; text: string }
  | { kind: 'skill'; skill: SkillSpec }
);

interface StartingContents {
  skills: SkillSpec[];
  files: { name: string; sizeBytes: number; daysAgo: number }[];
  memories: { text: string; daysAgo: number }[];
  /** By their ids in the catalogue. */
  plugins: { id: number; variableNames?: string[]; lentBy?: Loan }[];
  proposals: Proposal[];
}

const [RHYS, INES] = [9001, 9002];

export const librarySkills: SkillSpec[] = [
  {
    name: 'weekly-review',
    description: 'Looks back on the week, and picks three things for the next',
    body: '## Weekly review\n\n1. List what was **finished**.\n2. List what is stuck, and on whom.\n3. Pick three things for next week.',
  },
  {
    name: 'plain-words',
    description: 'Rewrites a text so that anybody can follow it',
    body: 'Use short sentences and everyday words. Keep every fact, and drop every flourish.',
  },
  {
    name: 'packing-list',
    description: 'Makes a list from the place, the days and the weather',
    body: 'Ask where, for how long and with whom. Look up the weather, then list what to wear and what to carry.',
  },
];

const anyBots: StartingContents = {
  skills: [],
  files: [],
  memories: [],
  plugins: [],
  proposals: [
    {
      itemId: 'review-memory',
      summary: 'Remember when the team plans its week',
      hoursAgo: 2,
      kind: 'memory',
      action: 'write',
      text: 'The team plans its week on Monday mornings.',
    },
    {
      itemId: 'review-skill',
      summary: 'Add the skill “weekly-report”',
      hoursAgo: 2,
      kind: 'skill',
      skill: {
        name: 'weekly-report',
        description: 'Sums up the week for the whole team',
        body: 'List what was finished, then what is stuck.',
      },
    },
  ],
};

const OLD_PRINTER = 'Proofs are printed by Quay Street Press.';

const ownTeamBots: StartingContents = {
  skills: [
    {
      name: 'client-brief',
      description: 'Turns the notes of a first call into a brief of one page',
      body: '## Client brief\n\nFrom the notes, write:\n\n- **Who** the client is, in a sentence\n- **What** they need, and by when\n- **Budget**, if it was named\n\nEnd with the questions that are still open.',
    },
    {
      name: 'quote-a-job',
      description: 'Prices a job by the rate card',
      body: 'Take the rates from `Rate card 2026.xlsx`. Add a tenth for changes, and round to fifty.',
    },
  ],
  files: [
    { name: 'Studio handbook.pdf', sizeBytes: 2_480_000, daysAgo: 41 },
    { name: 'Rate card 2026.xlsx', sizeBytes: 38_200, daysAgo: 12 },
    { name: 'Tone of voice.md', sizeBytes: 6_100, daysAgo: 3 },
  ],
  memories: [
    { text: 'Quotes are valid for thirty days.', daysAgo: 35 },
    { text: OLD_PRINTER, daysAgo: 22 },
    { text: 'The studio is closed on Friday afternoons.', daysAgo: 6 },
  ],
  plugins: [
    { id: 4100 },
    { id: 4101 },
    { id: 4102, lentBy: { userId: INES, name: 'Ines Duarte', isStale: true } },
    { id: 4116, variableNames: ['serviceKey'] },
  ],
  proposals: [
    ...anyBots.proposals.map((proposal) => ({ ...proposal, byUserId: INES })),
    {
      itemId: 'review-forget',
      summary: 'Forget the old printer',
      hoursAgo: 75,
      byUserId: RHYS,
      kind: 'memory',
      action: 'forget',
      text: OLD_PRINTER,
    },
  ],
};

const teammatesBots: StartingContents = {
  skills: [
    {
      name: 'chase-an-invoice',
      description: 'Writes a friendly reminder',
      body: 'Name the invoice, its sum and its day. Assume that it was overlooked.',
    },
  ],
  files: [{ name: 'Invoices 2026.csv', sizeBytes: 91_000, daysAgo: 1 }],
  memories: [{ text: 'Invoices are due after fourteen days.', daysAgo: 50 }],
  plugins: [{ id: 4116 }],
  proposals: [],
};

/** What a Bot has before anybody changes it. */
export function startingContentsOf(botId: string): StartingContents {
  if (botId === ownTeamBot.id) return ownTeamBots;
  return botId === teammatesBot.id ? teammatesBots : anyBots;
}
