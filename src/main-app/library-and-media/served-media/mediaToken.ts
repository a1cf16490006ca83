import { createHmac, randomBytes } from 'node:crypto';

/**
 * Stands in media addresses for the account that may see them. The key lives as long as the process, so an address
 * from an earlier run serves nothing.
 */
export function createMediaTokens(): (slot: string, generation: number) => string {
  const key = randomBytes(32);
  return (slot, generation) => createHmac('sha256', key).update(`${generation}\n${slot}`).digest('base64url');
}
