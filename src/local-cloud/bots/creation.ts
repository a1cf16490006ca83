import { randomUUID } from 'node:crypto';
import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Bot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { checkedName, LONGEST_NAME } from './profile.ts';

export type WantedBot = Pick<Bot, 'name' | 'runsOn'> & {
  [Field in keyof Bot]?: Bot[Field] | undefined;
};

/** A creation that is asked for again, under the same id or nonce, gives the Bot that came of it. */
export function createBot({ bots }: CloudAccount, wanted: WantedBot): Bot {
  const { id = randomUUID(), creationNonce } = wanted;
  const known =
    bots.find(id) ?? bots.all().find((bot) => creationNonce && bot.creationNonce === creationNonce);
  if (known) return known;
  if (parseAgentId(id) === null) throw new Refused('invalid', `“${id}” can’t be the id of a Bot.`);
  return bots.create({
    description: '',
    avatarShape: 'blob',
    avatarColor: 'blue',
    ...withoutAbsent(wanted),
    id,
    name: checkedName(wanted.name),
    runsOn: wanted.runsOn,
  });
}

/** The copy has the same face and task, and no past. */
export function duplicateBot(
  account: CloudAccount,
  source: Bot,
  as: Pick<WantedBot, 'id' | 'creationNonce'>,
): Bot {
  if (source.memberIds) throw new Refused('conflict', 'A group chat can’t be duplicated.', 'agent/is-group');
  const { description, title, avatarShape, avatarColor, picture, voice, runsOn } = source;
  const suffix = ' copy';
  const name = `${source.name.slice(0, LONGEST_NAME - suffix.length)}${suffix}`;
  return createBot(account, {
    ...as,
    name,
    description,
    title,
    avatarShape,
    avatarColor,
    picture,
    voice,
    runsOn,
  });
}

/** The Bot opens the conversation, unless somebody has. */
export function introduce(account: CloudAccount, bot: Bot): void {
  const transcript = account.transcript(bot.id);
  if (transcript.record.rows.length > 0) return;
  const text = `Hello, I’m ${bot.name}. What shall we begin with?`;
  const entry = transcript.append({ kind: 'send-message', message: { type: 'text', content: text } });
  account.bots.noteMessage(bot.id, { entryId: entry.id, text });
}
