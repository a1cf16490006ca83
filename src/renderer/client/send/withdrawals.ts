import { nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import { openWindowChannel } from '../transport/windowChannel.ts';

const withdrawal = rpcObject({ accountSlot: nonEmptyText, nonce: nonEmptyText });

/** A send that was deleted, or went back to a composer. */
export type Withdrawal = Checked<typeof withdrawal>;

/** A window that opens takes up the open sends of the others. Unless it is told, it would still deliver such a one. */
export const shareWithdrawals = (onWithdrawnElsewhere: (withdrawn: Withdrawal) => void) =>
  openWindowChannel('send-withdrawals', withdrawal, onWithdrawnElsewhere);
