import { nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../../foundation/validate/rpcValidator.ts';

const withdrawal = rpcObject({ accountSlot: nonEmptyText, nonce: nonEmptyText });

/** A send that was deleted, or went back to a composer. */
export type Withdrawal = Checked<typeof withdrawal>;

/** A window that opens takes up the open sends of the others. Unless it is told, it would still deliver such a one. */
export function shareWithdrawals(onWithdrawnElsewhere: (withdrawn: Withdrawal) => void) {
  const channel = new BroadcastChannel('send-withdrawals');
  let isClosed = false;
  channel.addEventListener('message', ({ data }) => {
    const checked = withdrawal.check(data, []);
    if (checked.ok) onWithdrawnElsewhere(checked.value);
  });
  return {
    tell(withdrawn: Withdrawal) {
      if (!isClosed) channel.postMessage(withdrawn);
    },
    dispose() {
      isClosed = true;
      channel.close();
    },
  };
}
