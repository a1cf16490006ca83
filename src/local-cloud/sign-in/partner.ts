import { createPrivateKey, createPublicKey, generateKeyPairSync, randomBytes } from 'node:crypto';
import { jwtVerify, SignJWT } from 'jose';
import { identityTokenPath, type QuavIdentityResult } from '../../contracts/host/backendWire.ts';
import type { Clock } from '../../foundation/clock.ts';
import type { CallHandler } from '../serving/desk.ts';
import { answerJson, readText } from '../serving/loopback.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';
import type { SavedState } from '../world/savedState.ts';

/** Signs people in where the partner runs the deployment. Here, its address is the backend's. */
export interface Partner {
  /** The public key, as the app is given it. */
  keys: string;
  begin(account: CloudAccount): Promise<QuavIdentityResult>;
  accountOf(accessToken: string): Promise<CloudAccount | undefined>;
  issuedTokens(): string[];
  paths: Record<string, CallHandler>;
}

const CLIENT_ID = 'orvo-bot-desktop';
const ACCESS_SECONDS = 3600;
const KEY_ID = 'local-1';

export function createPartner(deps: {
  state: SavedState;
  accounts: Accounts;
  clock: Clock;
  url(): string;
}): Partner {
  const { state, accounts, clock } = deps;
  const held = state.keep('partner', () => ({
    key: generateKeyPairSync('ec', { namedCurve: 'P-256' }).privateKey.export({
      format: 'jwk',
    }),
    /** The owner of each refresh token. A token works once. */
    sessions: {} as Record<string, string>,
  }));
  const privateKey = createPrivateKey({ format: 'jwk', key: held.key });
  const publicKey = createPublicKey(privateKey);
  const issued = new Set<string>();

  const begin = async ({ identity }: CloudAccount): Promise<QuavIdentityResult> => {
    const now = Math.floor(clock.now() / 1000);
    const expiresAt = now + ACCESS_SECONDS;
    const accessToken = await new SignJWT({ client_id: CLIENT_ID })
      .setProtectedHeader({ alg: 'ES256', typ: 'at+jwt', kid: KEY_ID })
      .setIssuer(new URL(deps.url()).origin)
      .setSubject(identity.authId)
      .setIssuedAt(now)
      .setExpirationTime(expiresAt)
      .sign(privateKey);
    const refreshToken = randomBytes(32).toString('base64url');
    held.sessions[refreshToken] = identity.authId;
    state.saveSoon();
    for (const token of [accessToken, refreshToken]) issued.add(token);
    return {
      quavAccessToken: accessToken,
      quavRefreshToken: refreshToken,
      quavAccessTokenExpiresAt: expiresAt,
      quavIssuer: new URL(deps.url()).origin,
    };
  };

  return {
    keys: JSON.stringify({ keys: [{ ...publicKey.export({ format: 'jwk' }), kid: KEY_ID }] }),
    begin,
    async accountOf(accessToken) {
      const options = { currentDate: new Date(clock.now()) };
      const checked = await jwtVerify(accessToken, publicKey, options).catch(() => null);
      return accounts.ofAuthId(checked?.payload.sub ?? '');
    },
    issuedTokens: () => [...issued],
    paths: {
      async [identityTokenPath](request, response, note) {
        const form = Object.fromEntries(new URLSearchParams(await readText(request)));
        note({ body: form });
        const refreshToken = form.refresh_token ?? '';
        const account = accounts.ofAuthId(held.sessions[refreshToken] ?? '');
        if (!account || form.client_id !== CLIENT_ID || form.grant_type !== 'refresh_token')
          return answerJson(response, 400, { error: 'invalid_grant' });
        delete held.sessions[refreshToken];
        const next = await begin(account);
        answerJson(response, 200, {
          access_token: next.quavAccessToken,
          refresh_token: next.quavRefreshToken,
          token_type: 'Bearer',
          expires_in: ACCESS_SECONDS,
        });
      },
    },
  };
}
