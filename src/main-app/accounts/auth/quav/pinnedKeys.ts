import { createPublicKey, type KeyObject } from 'node:crypto';
import { isNonEmptyText } from '../../../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

/** Public keys by their id. */
export type PinnedKeys = ReadonlyMap<string, KeyObject>;

/**
 * The partner's tokens must be signed with one of these keys. The partner's services have no address yet, and no keys
 * either: nobody holds the private half of this one.
 */
export const BUILT_IN_KEYS: unknown = {
  keys: [
    {
      kty: 'EC',
      crv: 'P-256',
      use: 'sig',
      alg: 'ES256',
      kid: 'reserved-1',
      x: '89xCAjZa7ypVI3COcuL940Pyfr3nnEBpRsWrCLxQI-E',
      y: 'CvqK-aixrMrGHfmN9apoj4OcmmvlVh7XvhlrSkyOPQI',
    },
  ],
};

/** Skips keys for other uses. Fails on a set without a usable key, which is a fault of the build. */
export function readPinnedKeys(given: unknown): PinnedKeys {
  const set: unknown = typeof given === 'string' ? JSON.parse(given) : given;
  if (!isUnknownRecord(set) || !Array.isArray(set.keys))
    throw new Error('JWKS must be an object with a `keys` array');
  const keys = new Map<string, KeyObject>();
  for (const key of set.keys.filter(isUsable)) {
    const { kid, kty, crv, x, y } = key;
    if (keys.has(kid)) throw new Error(`JWKS has more than one usable key with kid ${JSON.stringify(kid)}`);
    keys.set(kid, createPublicKey({ format: 'jwk', key: { kty, crv, x, y } }));
  }
  if (keys.size === 0) throw new Error('JWKS has no EC P-256 ES256 signing keys');
  return keys;
}

const isUsable = (key: unknown): key is Record<'kid' | 'kty' | 'crv' | 'x' | 'y', string> =>
  isUnknownRecord(key) &&
  key.kty === 'EC' &&
  key.crv === 'P-256' &&
  [key.kid, key.x, key.y].every(isNonEmptyText) &&
  (key.use ?? 'sig') === 'sig' &&
  (key.alg ?? 'ES256') === 'ES256';
