import { deepStrictEqual } from 'node:assert';
import { setTimeout as sleep } from 'node:timers/promises';
import type { App } from '../harness/app.ts';
import { until } from '../harness/until.ts';
import { agentIdOf, type Bot, BOTS, openingOf, type Person, promptsIn } from './cast.ts';
import type { User } from './user.ts';

/** Every prompt of a run. One is `optional` if its page died before it was stored or looked sent. */
export type Ledger = Map<string, 'owed' | 'optional'>;

const lineOf = (isOwn: boolean, text: string) => `${isOwn ? 'You' : 'Bot'}: ${promptsIn(text).join(' ')}`;

export async function linesInCloud(app: App, person: Person, bot: Bot): Promise<string[]> {
  const entries = await app.cloud.control.entries({ email: person.email, agentId: agentIdOf(person, bot) });
  return entries.map(({ role, content, message }) =>
    lineOf(role === 'user', JSON.stringify(content ?? message ?? '')),
  );
}

/** Waits until the cloud has each of this person's prompts once, and the window shows what the cloud has. */
export async function awaitAgreement(app: App, user: User, ledger: Ledger): Promise<void> {
  const { person } = user;
  for (const bot of BOTS) {
    await user.open(bot);
    await until(`page and cloud to agree on ${person.name}’s ${bot.name}`, async () => {
      await sleep(100);
      await user.insist();
      const lines = await linesInCloud(app, person, bot);
      const arrived = promptsIn(lines.filter((line) => line.startsWith('You')).join());
      const expected = [...ledger].flatMap(([prompt, standing]) =>
        prompt.startsWith(openingOf(person, bot)) && (standing === 'owed' || arrived.includes(prompt))
          ? prompt
          : [],
      );
      deepStrictEqual({ inCloud: arrived.toSorted() }, { inCloud: expected.toSorted() });

      const rows = await user.readRows(lines.length);
      const shown = rows.map(
        ({ isOwn, isSent, text }) => `${lineOf(isOwn, text)}${isSent ? '' : ' (unsent)'}`,
      );
      deepStrictEqual({ shown, draft: promptsIn(await app.chat.draft()) }, { shown: lines, draft: [] });
      return true;
    });
  }
}
