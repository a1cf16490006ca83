import { DAY_MS } from '../../foundation/timing/durations.ts';
import { savedWithOwner } from '../sharing/botAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { startingContentsOf } from './startingContents.ts';

export interface Fact {
  factId: string;
  text: string;
  learnedAtMs: number;
}

/** What a Bot remembers for all its users. */
export const teamMemoriesOf = (account: CloudAccount, botId: string): Fact[] =>
  savedWithOwner(account, botId, 'team memories', (id) =>
    startingContentsOf(id).memories.map(({ text, daysAgo }, index) => ({
      factId: `team-fact-${index}`,
      text,
      learnedAtMs: account.bots.require(botId).createdAtMs - daysAgo * DAY_MS,
    })),
  );
