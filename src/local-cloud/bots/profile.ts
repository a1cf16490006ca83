import { createHash } from 'node:crypto';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import type { CallHandler } from '../serving/desk.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';
import type { Bot, Picture, Voice } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';

export const LONGEST_NAME = 80;
const LARGEST_PICTURE_BYTES = 5 * 1024 * 1024;
const PNG_SIGNATURE = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
export const BOT_PICTURE_PATH = '/bots/picture.png';
const PNG_ADDRESS = 'data:image/png;base64,';

type Absentable<Fields> = { [Field in keyof Fields]?: Fields[Field] | undefined };
export type ProfileChange = Absentable<
  Pick<Bot, 'name' | 'description' | 'title' | 'avatarShape' | 'avatarColor' | 'picture'>
>;

export function checkedName(given: string, code?: string): string {
  const name = given.trim();
  if (name === '') throw new Refused('invalid', 'A Bot needs a name.', code ?? 'agent/name-empty');
  if (name.length > LONGEST_NAME)
    throw new Refused(
      'invalid',
      `A name has at most ${LONGEST_NAME} characters.`,
      code ?? 'agent/name-too-long',
    );
  return name;
}

/** What is left out keeps its value. A new name is told in the conversation. */
export function changeProfile(account: CloudAccount, bot: Bot, change: ProfileChange): void {
  const name = checkedName(change.name ?? bot.name, 'agent-rename/refused');
  const isRenamed = name !== bot.name;
  if (isRenamed)
    account
      .transcript(bot.id)
      .append({ kind: 'event', event: { type: 'name-changed', from: bot.name, to: name } });
  account.bots.edit(bot.id, { ...withoutAbsent(change), name, ...(isRenamed && { namedBy: 'user' }) });
}

export function changeVoice({ bots }: CloudAccount, bot: Bot, change: Absentable<Voice>): void {
  const { voiceId, voiceSpeed, voiceLanguage } = change;
  bots.edit(bot.id, { voice: { ...bot.voice, ...withoutAbsent({ voiceId, voiceSpeed, voiceLanguage }) } });
}

/** A Bot that still has the name it was born with takes one from its first prompt. False for any other. */
export function seedName({ bots }: CloudAccount, bot: Bot, prompt: string): boolean {
  const name = prompt.trim().split(/\s+/, 5).join(' ').slice(0, LONGEST_NAME);
  if (name === '' || bot.owner || bot.namedBy !== null || !/^New (Bot|chat)$/i.test(bot.name)) return false;
  bots.edit(bot.id, { name, namedBy: 'app' });
  return true;
}

/** `backendUrl` is any address of the backend, which serves the picture. */
export function pictureOf(pngBase64: string, backendUrl: string): Picture {
  const bytes = Buffer.from(pngBase64, 'base64');
  if (!bytes.subarray(0, PNG_SIGNATURE.length).equals(PNG_SIGNATURE))
    throw new Refused('invalid', 'The picture isn’t a PNG file.', 'avatar/not-png');
  if (bytes.length > LARGEST_PICTURE_BYTES)
    throw new Refused('invalid', 'The picture is larger than 5 MB.', 'avatar/too-large');
  const version = createHash('sha256').update(bytes).digest('hex').slice(0, 16);
  return {
    dataUrl: `${PNG_ADDRESS}${bytes.toString('base64')}`,
    version,
    url: new URL(`${BOT_PICTURE_PATH}?version=${version}`, backendUrl).href,
  };
}

export const pictureOfDataUrl = (dataUrl: string, backendUrl: string): Picture =>
  pictureOf(dataUrl.startsWith(PNG_ADDRESS) ? dataUrl.slice(PNG_ADDRESS.length) : '', backendUrl);

export const serveBotPicture =
  (accounts: Pick<Accounts, 'all'>): CallHandler =>
  ({ url = '' }, response) => {
    const version = new URLSearchParams(url.split('?')[1]).get('version');
    const bots = accounts.all().flatMap(({ bots }) => bots.all());
    const picture = bots.find((bot) => bot.picture?.version === version)?.picture;
    if (!picture) return void response.writeHead(404).end();
    const bytes = Buffer.from(picture.dataUrl.slice(PNG_ADDRESS.length), 'base64');
    response.writeHead(200, { 'content-type': 'image/png' }).end(bytes);
  };
