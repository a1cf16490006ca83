import { existsSync, rmSync } from 'node:fs';
import {
  type LocalExecDaemonCredentialHandoff as Credential,
  parseLocalExecDaemonCredential,
  userComputersOf,
} from '../../contracts/daemon/credentialRecord.ts';
import { createStaleGuard } from '../../foundation/tasks/staleGuard.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { areJsonValuesEqual } from '../../foundation/validate/json.ts';
import type { SupervisorContext } from './supervisorContext.ts';

const RENEWAL_LEAD_MS = 5 * MINUTE_MS;
/** Credentials that are missing or about to expire are asked for no more often than this. */
const MINT_SPACING_MS = MINUTE_MS;

/** The record without its connection to the box. Null when nothing of use is left. */
const parkedFormOf = (record: Credential) =>
  parseLocalExecDaemonCredential({ ...record, credential: undefined, expiresAtMs: undefined });

/** Tells the daemon as whom it may act. Only the newest refresh writes. */
export function createCredentialFile({ control, paths, clock, deadline, writeSealed }: SupervisorContext) {
  const refreshes = createStaleGuard();
  let minted: Credential | null = null;
  let nextMintAt = 0;
  let written: Credential | null = null;

  const isExpiring = (expiresAtMs = Number.POSITIVE_INFINITY) => expiresAtMs - clock.now() <= RENEWAL_LEAD_MS;
  const ask = (request: Parameters<typeof control.mintLocalExecDaemonCredential>[0]) =>
    deadline.run(() => control.mintLocalExecDaemonCredential(request)).catch(() => null);

  const mint = async (rejectedAccountScopes: string[], isParked: boolean): Promise<Credential | null> => {
    const held = minted;
    const channels = userComputersOf(held);
    const isRejected = channels.some(({ accountScope }) => rejectedAccountScopes.includes(accountScope));
    if (held && !isRejected && clock.now() < nextMintAt) return held;
    const needsComputer =
      !held ||
      isRejected ||
      channels.some(({ expiresAtMs }) => isExpiring(expiresAtMs)) ||
      (held.userComputerRetry !== undefined && held.userComputerRetry.refreshAtMs <= clock.now());
    if (!needsComputer && (isParked || (held.credential && !isExpiring(held.expiresAtMs)))) return held;

    const answer = await ask({ rejectedAccountScopes, skipUserComputerMint: !needsComputer });
    const fresh = parseLocalExecDaemonCredential(answer);
    if (!fresh) return held;
    nextMintAt = clock.now() + MINT_SPACING_MS;
    if (!needsComputer) return { ...held, ...fresh };
    // After a failed renewal, the credential that still works is kept.
    const kept = fresh.userComputerRetry && !isRejected ? held?.userComputer : undefined;
    return { ...fresh, ...(kept && kept.expiresAtMs > clock.now() && { userComputer: kept }) };
  };
  const renewBearer = async (record: Credential): Promise<Credential> => {
    if (!isExpiring(record.tenantBearer?.expiresAtMs)) return record;
    const answer = await ask({ rejectedAccountScopes: [], tenantBearerOnly: true });
    const tenantBearer = answer?.backendUrl === record.backendUrl ? answer.tenantBearer : undefined;
    return tenantBearer ? { ...record, tenantBearer } : record;
  };
  const write = async (isParked: boolean, isStale: () => boolean) => {
    const record = minted && isParked ? parkedFormOf(minted) : minted;
    if (!record) {
      // With nothing held, an adopted daemon goes on with the last supervisor's file, unless that must be withheld.
      if (isParked) rmSync(paths.credentialPath, { force: true });
      written = null;
    } else if (!areJsonValuesEqual(record, written) || !existsSync(paths.credentialPath)) {
      if (await writeSealed(paths.credentialPath, record, isStale)) written = record;
    }
  };

  return {
    isWritten: () => written !== null,
    /** Never fails: the next tick tries again. */
    async refresh({
      rejectedAccountScopes,
      isParked,
    }: {
      rejectedAccountScopes: string[];
      isParked: boolean;
    }) {
      const isStale = refreshes.supersede();
      const record = await mint(rejectedAccountScopes, isParked);
      const renewed = record && (await renewBearer(record));
      if (isStale()) return;
      minted = renewed;
      await write(isParked, isStale).catch(() => {});
    },
    /** Removes the file if it can't be rewritten without the box credential. */
    async withholdBoxCredential() {
      const isStale = refreshes.supersede();
      await write(true, isStale).catch(() => isStale() || rmSync(paths.credentialPath, { force: true }));
    },
    dropRefreshes: refreshes.invalidate,
    makeDue: () => void (nextMintAt = 0),
  };
}
