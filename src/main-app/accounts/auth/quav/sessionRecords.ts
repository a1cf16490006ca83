import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { nonEmptyText, number, text } from '../../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcLiteral, rpcObject } from '../../../../foundation/validate/rpcValidator.ts';
import type { SecretStorage } from '../../../../main-core/secrets/secretStorage.ts';
import { TambQuavIdentitySessionError } from '../authErrors.ts';
import type { IdentityVerdict } from './identityToken.ts';

export interface SessionRecord {
  issuer: string;
  clientId: string;
  userId: string;
  accessToken: string;
  refreshToken: string;
  expiresAtMs: number;
}

/** The partner's session on this computer's disk. */
export interface SessionRecords {
  /** Null when there is no session, or none that can be trusted. What is left of an untrusted one is removed. */
  restore(): Promise<SessionRecord | null>;
  write(record: SessionRecord): Promise<void>;
  /** Also removes the team that was selected in the session. */
  remove(): Promise<void>;
  /** Holds until a new session is accepted, so that one that couldn't be removed doesn't come back. */
  markSignedOut(): Promise<void>;
  unmarkSignedOut(): Promise<void>;
  readTeam(): Promise<string | null>;
  writeTeam(teamId: number): Promise<void>;
  removeTeam(): Promise<void>;
}

const SESSION_SECRET = 'quav-session';
const SIGNED_OUT_SECRET = 'quav-signed-out';
const TEAM_SECRET = 'quav-selected-team';

const storedRecord = rpcObject({
  v: rpcLiteral(1),
  issuer: text,
  clientId: nonEmptyText,
  accessToken: text,
  refreshToken: text,
  account: rpcObject({ userId: text }),
  expiresAtMs: number,
});

export function createSessionRecords(deps: {
  secrets: Pick<SecretStorage, 'readSecret' | 'writeSecret' | 'deleteSecret'>;
  isAccepted(issuer: string): boolean;
  verify(accessToken: string, of: { issuer: string; clientId: string }): Promise<IdentityVerdict>;
}): SessionRecords {
  const { secrets } = deps;
  /** What can't be read now counts as missing, or nobody could start the app. A new session then lies in memory. */
  const read = (name: string) =>
    secrets.readSecret(name).catch((error: unknown) => {
      reportDesktopEdgeFailure('mivren-auth', 'saved-accounts-restore', error);
      return null;
    });
  /** A secret that can't be read can't be removed either, and that mustn't keep anybody from signing in. */
  const forget = async (name: string) => {
    const isReadable = await secrets.readSecret(name).then(
      () => true,
      () => false,
    );
    if (isReadable) await secrets.deleteSecret(name);
  };
  const removeTeam = () => forget(TEAM_SECRET);
  const remove = async () => {
    await secrets.deleteSecret(SESSION_SECRET);
    await removeTeam();
  };
  const removeLater = () =>
    remove().catch((error: unknown) => reportDesktopEdgeFailure('mivren-auth', 'session-settlement', error));

  const requireUsable = async (stored: string): Promise<SessionRecord> => {
    const checked = storedRecord.check(JSON.parse(stored), []);
    if (!checked.ok) throw new TambQuavIdentitySessionError('Stored Quav identity session is malformed');
    const { account, v: _, ...record } = checked.value;
    const { issuer, clientId, accessToken, expiresAtMs } = record;
    const { userId } = account;
    if (!deps.isAccepted(issuer) || !(expiresAtMs > 0))
      throw new TambQuavIdentitySessionError('Stored Quav identity session is for somebody else');
    const verdict = await deps.verify(accessToken, { issuer, clientId });
    // The token is refreshed before anybody gets it. Until then, nobody knows whether this computer's clock is right.
    if (!verdict.verified && ['expired', 'not_yet_valid'].includes(verdict.code))
      return { ...record, userId };
    if (!verdict.verified || verdict.identity.userId !== userId || verdict.identity.clientId !== clientId)
      throw new TambQuavIdentitySessionError('Stored Quav identity session was rejected');
    return { ...record, userId, expiresAtMs: verdict.identity.expiresAtUnixSeconds * 1000 };
  };

  return {
    async restore() {
      if ((await read(SIGNED_OUT_SECRET)) !== null) {
        await removeLater();
        return null;
      }
      const stored = await read(SESSION_SECRET);
      if (stored === null) return null;
      try {
        return await requireUsable(stored);
      } catch (error) {
        reportDesktopEdgeFailure('mivren-auth', 'saved-accounts-restore', error);
        await removeLater();
        return null;
      }
    },
    write({ userId, ...record }) {
      const stored: Checked<typeof storedRecord> = { v: 1, ...record, account: { userId } };
      return secrets.writeSecret(SESSION_SECRET, JSON.stringify(stored));
    },
    remove,
    markSignedOut: () => secrets.writeSecret(SIGNED_OUT_SECRET, '1'),
    unmarkSignedOut: () => forget(SIGNED_OUT_SECRET),
    readTeam: () => read(TEAM_SECRET),
    writeTeam: (teamId) => secrets.writeSecret(TEAM_SECRET, String(teamId)),
    removeTeam,
  };
}
