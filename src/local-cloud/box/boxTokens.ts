import { createHmac, randomBytes } from 'node:crypto';
import type { CloudAccount } from '../world/accounts.ts';

const WAYS = ['tunnel', 'screen', 'further-screens'] as const;

/** Each further way into a box has a port token of its own, which opens no other. */
export const portTokenOf = ({ boxTokens }: CloudAccount, way: (typeof WAYS)[number]): string =>
  createHmac('sha256', boxTokens.port).update(way).digest('base64url');

/** All tokens that open a way into the box. */
export const tokensOf = (account: CloudAccount): string[] => [
  ...Object.values(account.boxTokens),
  ...WAYS.map((way) => portTokenOf(account, way)),
];

/** A new box knows none of the tokens of the one before. */
export function renewTokens({ boxTokens }: CloudAccount): void {
  for (const name of ['gateway', 'port'] as const) boxTokens[name] = randomBytes(24).toString('base64url');
}
