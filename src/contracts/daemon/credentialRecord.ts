import { nonEmptyText } from '../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcBoolean,
  rpcNumber,
  rpcObject,
  rpcOptional,
} from '../../foundation/validate/rpcValidator.ts';
import { accountScope } from './discoveryRecord.ts';

/** Lets the daemon serve this computer to the backend, for one account. */
export const localExecUserComputerCredentialSchema = rpcObject({
  machineId: nonEmptyText,
  credential: nonEmptyText,
  expiresAtMs: rpcNumber(),
  /** The backend decides what this computer may be asked. */
  serverAuthoritative: rpcBoolean(),
  accountScope,
});
export type LocalExecUserComputerCredential = Checked<typeof localExecUserComputerCredentialSchema>;

const MOST_USER_COMPUTERS = 16;

const tenantBearer = rpcObject({ token: nonEmptyText, expiresAtMs: rpcNumber(), accountScope });
export type TenantBearer = Checked<typeof tenantBearer>;

const credentialRecord = rpcObject({
  /** The daemon exchanges it for a connection to the box. */
  credential: rpcOptional(nonEmptyText),
  backendUrl: nonEmptyText,
  expiresAtMs: rpcOptional(rpcNumber()),
  userComputer: rpcOptional(localExecUserComputerCredentialSchema),
  userComputers: rpcOptional(rpcArray(localExecUserComputerCredentialSchema)),
  /** When to ask again for an account that hasn't got a credential yet. */
  userComputerRetry: rpcOptional(rpcObject({ accountScope, refreshAtMs: rpcNumber() })),
  /** The account no longer has this computer. */
  userComputerRemoved: rpcOptional(rpcObject({ accountScope })),
  tenantBearer: rpcOptional(tenantBearer),
});

/** The account for which the daemon may act, and its backend. */
export type LocalExecDaemonCredentialHandoff = Checked<typeof credentialRecord>;

/** Null for a record that would let the daemon do nothing. */
export function parseLocalExecDaemonCredential(value: unknown): LocalExecDaemonCredentialHandoff | null {
  const checked = credentialRecord.check(value, []);
  if (!checked.ok) return null;
  const { credential, userComputer, userComputers = [] } = checked.value;
  const isOfUse = credential || userComputer || userComputers.length > 0;
  return isOfUse && userComputers.length <= MOST_USER_COMPUTERS ? checked.value : null;
}

/** The record's credentials, one for each account. */
export const userComputersOf = (
  record: LocalExecDaemonCredentialHandoff | null,
): LocalExecUserComputerCredential[] => [
  ...new Map(
    [...(record?.userComputers ?? []), ...(record?.userComputer ? [record.userComputer] : [])].map(
      (channel) => [channel.accountScope, channel],
    ),
  ).values(),
];
