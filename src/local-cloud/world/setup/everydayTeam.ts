import type { CloudTeam } from '../teams.ts';
import type { StartingBot } from './startingBot.ts';

const rhys = { userId: 9001, displayName: 'Rhys Howell', email: 'rhys@harbour.example' };

export const everydayTeam: CloudTeam = {
  id: 7,
  name: 'Harbour Studio',
  people: [
    rhys,
    { userId: 9002, displayName: 'Ines Duarte', email: 'ines@harbour.example' },
    { userId: 9003, displayName: 'Tomas Lind', email: 'tomas@harbour.example' },
  ],
};

/** It stays out of the sidebar until the user writes to it. */
export const teammatesBot: StartingBot = {
  id: 'bot-ledger',
  name: 'Ledger',
  description: 'Knows the studio’s invoices and who has paid.',
  avatarShape: 'cloud',
  avatarColor: 'green',
  runsOn: 'server',
  owner: { userId: rhys.userId, displayName: rhys.displayName },
  team: { id: everydayTeam.id, publishedAtMs: Date.UTC(2026, 0, 12) },
  isHidden: true,
  talk: [],
};
