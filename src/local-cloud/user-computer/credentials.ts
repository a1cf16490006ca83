import { randomBytes } from 'node:crypto';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import { removedMachinesOf } from '../account/machineMethods.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';

/** A credential that was handed out. Without a machine, it is for the connection to the box. */
interface Issued {
  credential: string;
  machineId?: string | undefined;
  expiresAtMs: number;
}

const MOST_KEPT = 32;
export const isRemoved = (account: CloudAccount, machineId: string | undefined) =>
  machineId !== undefined && removedMachinesOf(account).includes(machineId);
const issuedTo = (account: CloudAccount) => account.keep<Issued[]>('computer credentials', () => []);

export function createComputerCredentials({ accounts, clock }: Pick<CloudParts, 'accounts' | 'clock'>) {
  return {
    issue(account: CloudAccount, machineId?: string) {
      const made = { credential: randomBytes(24).toString('base64url'), expiresAtMs: clock.now() + DAY_MS };
      const issued = issuedTo(account);
      if (issued.push({ ...made, machineId }) > MOST_KEPT) issued.shift();
      return made;
    },
    /** A computer that was removed from the account loses its credentials. */
    accountOf: ({ credential, machineId }: Omit<Issued, 'expiresAtMs'>) =>
      accounts
        .all()
        .find(
          (account) =>
            !isRemoved(account, machineId) &&
            issuedTo(account).some(
              (one) =>
                one.credential === credential && one.machineId === machineId && one.expiresAtMs > clock.now(),
            ),
        ),
  };
}
export type ComputerCredentials = ReturnType<typeof createComputerCredentials>;
