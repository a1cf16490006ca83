import { ConnectError } from '@connectrpc/connect';
import { invariant } from '../../../foundation/errors/invariant.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import {
  type LocalExecUserComputerCredential,
  localExecUserComputerCredentialSchema,
} from '../../../contracts/daemon/credentialRecord.ts';
import {
  OrvoBotUserComputerRemovedDetailSchema,
  UserComputerMethods,
} from '../../../proto/duzaziru/v1/user_computer_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../../accounts/backend/backendClient.ts';
import type { ClockLead } from '../../accounts/backend/clockLead.ts';

export type UserComputerMint =
  | { status: 'minted'; channel: LocalExecUserComputerCredential }
  | { status: 'retry' }
  /** The user took this computer off the account. */
  | { status: 'removed' };

/** Lets the daemon serve this computer for an account. The access must be that account's own. */
export type MintUserComputerCredential = (
  access: BackendAccess,
  accountScope: AccountScope,
) => Promise<UserComputerMint>;

const OrvoBotService = serviceOf('duzaziru.v1.OrvoBotService', UserComputerMethods);

export function createUserComputerMint(
  clockLead: Pick<ClockLead, 'localTimeOf'>,
): MintUserComputerCredential {
  /** A refusal means "removed" only for an account that has had this computer. */
  const held = new Set<AccountScope>();
  const removed = new Set<AccountScope>();

  return async (access, accountScope) => {
    if (removed.has(accountScope)) return { status: 'removed' };
    const machineId = await access.getMachineId();
    if (!machineId) return { status: 'retry' };
    try {
      const client = createTambMivrenBackendClient(OrvoBotService, access);
      const { credential, expiresAtMs, serverAuthoritative } =
        await client.issueOrvoBotUserComputerCredential({ machineId });
      invariant(credential, 'IssueOrvoBotUserComputerCredential returned no credential.');
      const checked = localExecUserComputerCredentialSchema.check(
        {
          credential,
          serverAuthoritative,
          machineId,
          expiresAtMs: clockLead.localTimeOf(Number(expiresAtMs)),
          accountScope,
        },
        [],
      );
      invariant(checked.ok, 'IssueOrvoBotUserComputerCredential returned an unusable credential.');
      held.add(accountScope);
      return { status: 'minted', channel: checked.value };
    } catch (error) {
      if (!isRemoval(error) || !held.has(accountScope)) throw error;
      removed.add(accountScope);
      return { status: 'removed' };
    }
  };
}

const isRemoval = (error: unknown) =>
  error instanceof ConnectError && error.findDetails(OrvoBotUserComputerRemovedDetailSchema).length > 0;
