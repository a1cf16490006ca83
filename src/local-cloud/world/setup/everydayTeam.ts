import type { CloudTeam } from '../teams.ts';
import type { StartingBot } from './startingBot.ts';
import { botIds } from './startingIds.ts';

export const rhys = { userId: 9001, displayName: 'Rhys Howell', email: 'rhys@harbour.example' };

export const everydayTeam: CloudTeam = {
  id: 7,
  name: 'Harbour Studio',
  people: [
    rhys,
    { userId: 9002, displayName: 'Ines Duarte', email: 'ines@harbour.example' },
    { userId: 9003, displayName: 'Tomas Lind', email: 'tomas@harbour.example' },
  ],
  groups: [{ id: 31, name: 'Design', userIds: [9002, 9003] }],
  organization: {
    name: 'Harbour Group',
    teams: [
      { id: 7, name: 'Harbour Studio' },
      { id: 8, name: 'Harbour Print' },
    ],
  },
};

/** Rhys has published it. It stays out of a teammate's sidebar until they write to it. */
export const teammatesBot: StartingBot = {
  id: botIds.ledger,
  name: 'Ledger',
  description: 'Knows the studio’s invoices and who has paid.',
  avatarShape: 'cloud',
  avatarColor: 'green',
  runsOn: 'server',
  team: { id: everydayTeam.id, publishedAtMs: Date.UTC(2026, 0, 12) },
  talk: [],
};

/** The user's own Bot, shared with the team: the one that they can manage. */
export const ownTeamBot: StartingBot = {
  id: botIds.atlas,
  name: 'Atlas',
  description: 'Knows how the studio works, and writes its briefs and quotes.',
  avatarShape: 'blob',
  avatarColor: 'blue',
  runsOn: 'server',
  team: { id: everydayTeam.id, publishedAtMs: Date.UTC(2026, 0, 5) },
  talk: [
    { from: 'user', text: 'How long are our quotes valid?', minutesAgo: 14_402 },
    {
      from: 'bot',
      text: 'Thirty days. The team taught me that; you’ll find it under “Manage Bot” in my details.',
      minutesAgo: 14_400,
    },
  ],
};
