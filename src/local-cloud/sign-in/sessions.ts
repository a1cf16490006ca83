import { createHash, createHmac, randomBytes, randomUUID } from 'node:crypto';
import { decodeJwt, SignJWT } from 'jose';
import type { Clock } from '../../foundation/clock.ts';
import type { SessionTokens } from '../../contracts/host/backendWire.ts';
import { tokensOf } from '../box/boxTokens.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';
import type { SavedState } from '../world/savedState.ts';

/** Sign-ins that are still valid. */
export interface Sessions {
  begin(account: CloudAccount): Promise<SessionTokens>;
  /** Undefined for a refresh token that was used before, or whose session has ended. */
  refresh(refreshToken: string): Promise<SessionTokens | undefined>;
  /** Undefined for an access token that has expired or been revoked. */
  accountOf(accessToken: string): Promise<CloudAccount | undefined>;
  end(accessToken: string): Promise<void>;
  issuedTokens(): string[];
}

interface SessionRecord {
  id: string;
  authId: string;
  refreshDigest: string;
}

const ACCESS_SECONDS = 3600;

export function createSessions(deps: { state: SavedState; accounts: Accounts; clock: Clock }): Sessions {
  const { state, accounts, clock } = deps;
  const keys = state.keep('keys', () => ({ signing: randomBytes(32).toString('base64') }));
  const signingKey = Buffer.from(keys.signing, 'base64');
  const issued = new Set<string>();
  const held = state.keep('sessions', () => ({ all: [] as SessionRecord[] }));

  const issue = async (session: SessionRecord, account: CloudAccount): Promise<SessionTokens> => {
    const { identity } = account;
    const refreshToken = randomBytes(32).toString('base64url');
    session.refreshDigest = digestOf(refreshToken);
    state.saveSoon();
    const now = Math.floor(clock.now() / 1000);
    const accessToken = await new SignJWT({ email: identity.email, sid: session.id })
      .setProtectedHeader({ alg: 'HS256' })
      .setSubject(identity.authId)
      .setJti(randomUUID())
      .setIssuedAt(now)
      .setExpirationTime(now + ACCESS_SECONDS)
      .sign(signingKey);
    for (const token of [accessToken, refreshToken, ...tokensOf(account)]) issued.add(token);
    return { accessToken, refreshToken };
  };
  const isIssuedHere = (accessToken: string) => {
    const end = accessToken.lastIndexOf('.');
    // Every call is checked, and the library would hand each check to another thread.
    const signature = createHmac('sha256', signingKey).update(accessToken.slice(0, end)).digest('base64url');
    return accessToken.slice(end + 1) === signature;
  };
  const sessionOf = (accessToken: string, atMs: number) => {
    if (!isIssuedHere(accessToken)) return undefined;
    const { sid, exp = 0 } = decodeJwt(accessToken);
    return exp * 1000 > atMs ? held.all.find((session) => session.id === sid) : undefined;
  };

  return {
    issuedTokens: () => [...issued],
    begin(account) {
      const session = { id: randomUUID(), authId: account.identity.authId, refreshDigest: '' };
      held.all.push(session);
      return issue(session, account);
    },
    async refresh(refreshToken) {
      const digest = digestOf(refreshToken);
      const session = held.all.find((one) => one.refreshDigest === digest);
      const account = session && accounts.ofAuthId(session.authId);
      return account && issue(session, account);
    },
    async accountOf(accessToken) {
      const session = sessionOf(accessToken, clock.now());
      return session && accounts.ofAuthId(session.authId);
    },
    async end(accessToken) {
      // An expired token still names the session to end.
      const session = sessionOf(accessToken, 0);
      held.all = held.all.filter((one) => one !== session);
      state.saveSoon();
    },
  };
}

const digestOf = (token: string) => createHash('sha256').update(token).digest('base64url');
