import { createHash } from 'node:crypto';
import type { CloudAccount, Identity } from '../accounts.ts';

/** An id in the form that the real services use, but always the same for a seed. */
export function seededId(seed: string): string {
  const hex = createHash('sha256').update(seed).digest('hex');
  return [
    hex.slice(0, 8),
    hex.slice(8, 12),
    `4${hex.slice(13, 16)}`,
    `a${hex.slice(17, 20)}`,
    hex.slice(20, 32),
  ].join('-');
}

/** The Bots that a cloud's first account begins with, and those of the everyday teammates. */
export const botIds = {
  /** "Box Bot", or Otis in the everyday world. */
  box: seededId('Box Bot'),
  /** "Server Bot", or Juniper in the everyday world. */
  server: seededId('Server Bot'),
  pip: seededId('Pip'),
  marlow: seededId('Marlow'),
  wren: seededId('Wren'),
  bramble: seededId('Bramble'),
  basil: seededId('Basil'),
  coast: seededId('Coast weekend'),
  atlas: seededId('Atlas'),
  ledger: seededId('Ledger'),
  sous: seededId('Sous'),
  /** The Bot that is made for users without a main Bot. */
  main: seededId('Orvo Bot'),
};

const FIRST_USER = 1;

/** Every further account begins with the same Bots under ids of its own. */
export const startingBotIdFor = ({ userId }: Pick<Identity, 'userId'>, id: string): string =>
  userId === FIRST_USER ? id : seededId(`${id} of ${userId}`);

/** What a Bot has from the start, if it is one that accounts begin with. */
export const startingItemsOf = <T>(
  account: CloudAccount,
  botId: string,
  byBotId: Readonly<Record<string, readonly T[]>>,
): readonly T[] =>
  Object.entries(byBotId).find(
    ([id]) => id === botId || startingBotIdFor(account.identity, id) === botId,
  )?.[1] ?? [];
