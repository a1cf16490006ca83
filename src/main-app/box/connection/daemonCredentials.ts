import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import {
  type AccountScope,
  accountScopeOfToken,
  getAccessTokenExpiryMs,
} from '../../../foundation/model/accounts/accountScope.ts';
import type {
  LocalExecDaemonCredentialHandoff,
  TenantBearer,
} from '../../../contracts/daemon/credentialRecord.ts';
import { createStaleGuard, type IsStale } from '../../../foundation/tasks/staleGuard.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import type { ClockLead } from '../../accounts/backend/clockLead.ts';
import { type BoxCredential, issueBoxCredential } from './boxCredential.ts';
import type { BoxConnector } from './connector.ts';
import type { MintUserComputerCredential } from './userComputerCredential.ts';

export interface DaemonCredentials {
  issue: NonNullable<BoxConnector['issueLocalExecDaemonCredential']>;
  forgetBoxCredential(): void;
}

export interface DaemonCredentialsDeps {
  /** For the account that is signed in now, and for no other. */
  access(): BackendAccess;
  mintUserComputer: MintUserComputerCredential;
  /** Only the backend of an isolated deployment asks the daemon for the user's own token. */
  isIsolatedDeployment: boolean;
  clock: Clock;
  /** Holders of a credential use this computer's clock to tell when it ends. */
  clockLead: Pick<ClockLead, 'localTimeOf'>;
}

/** A credential that is about to expire isn't handed out again. */
const RENEWAL_LEAD_MS = 5 * 60_000;
const MINT_RETRY_MS = 60_000;

/** Gives the local execution daemon what it needs to act for the signed-in account. */
export function createDaemonCredentials(deps: DaemonCredentialsDeps): DaemonCredentials {
  const { clock } = deps;
  let held: { scope: AccountScope; box: BoxCredential } | null = null;
  /** Grows each time the credential is forgotten; one that was asked for before isn't kept. */
  const reads = createStaleGuard();

  const boxCredentialOf = async (
    access: BackendAccess,
    { accessToken, scope, isStale }: { accessToken: string; scope: AccountScope; isStale: IsStale },
  ) => {
    const expiresAtMs = held?.box.expiresAtMs ?? Number.POSITIVE_INFINITY;
    if (held?.scope === scope && expiresAtMs - clock.now() > RENEWAL_LEAD_MS) return held.box;
    const teamId = await access.getTeamId({ expectedAccountScope: scope });
    const box = await issueBoxCredential(access, { accessToken, teamId }, access.backend.backendUrl);
    if (box?.expiresAtMs !== undefined) box.expiresAtMs = deps.clockLead.localTimeOf(box.expiresAtMs);
    if (!isStale()) held = box && { scope, box };
    return box;
  };

  const userComputerOf = async (access: BackendAccess, accountScope: AccountScope) => {
    const mint = await deps.mintUserComputer(access, accountScope).catch((error: unknown) => {
      reportDesktopEdgeFailure('local-exec', 'user-computer-mint', error);
      return { status: 'retry' } as const;
    });
    if (mint.status === 'minted') return { userComputer: mint.channel };
    if (mint.status === 'removed') return { userComputerRemoved: { accountScope } };
    return { userComputerRetry: { accountScope, refreshAtMs: clock.now() + MINT_RETRY_MS } };
  };

  const tenantBearerOf = (token: string, accountScope: AccountScope): TenantBearer | null => {
    const expiryMs = getAccessTokenExpiryMs(token);
    return expiryMs === null
      ? null
      : { token, expiresAtMs: deps.clockLead.localTimeOf(expiryMs), accountScope };
  };

  return {
    async issue({ tenantBearerOnly, skipUserComputerMint }) {
      const access = deps.access();
      const isStale = reads.watch();
      const { backendUrl } = access.backend;
      try {
        const accessToken = await access.getAccessToken({ backendUrl });
        const scope = accountScopeOfToken({ accessToken });
        const tenantBearer = deps.isIsolatedDeployment ? tenantBearerOf(accessToken, scope) : null;
        if (tenantBearerOnly) return tenantBearer && { backendUrl, tenantBearer };

        const [box, computer] = await Promise.all([
          boxCredentialOf(access, { accessToken, scope, isStale }),
          skipUserComputerMint ? {} : userComputerOf(access, scope),
        ]);
        const handoff: LocalExecDaemonCredentialHandoff = { backendUrl, ...box, ...computer };
        if (!handoff.credential && !handoff.userComputer) return null;
        return { ...handoff, ...(tenantBearer && { tenantBearer }) };
      } catch (error) {
        reportDesktopEdgeFailure('local-exec', 'access-token', error);
        return null;
      }
    },
    forgetBoxCredential() {
      reads.invalidate();
      held = null;
    },
  };
}
