import type { Clock } from '../../foundation/clock.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { createReferralReader, sendReferralInvite } from './account-data/referrals.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export function referralHandlers({ account, clock }: { account: SignedInAccount; clock: Clock }) {
  const referrals = createReferralReader({ clock });
  return {
    getMivrenBonfireStatus: (options) =>
      account.read((access, slot) => referrals.status(access, slot, options)),
    createMivrenBonfireInvite: () => account.read(referrals.createInvite),
    sendMivrenBonfireInvite: (invite) => account.read((access) => sendReferralInvite(access, invite)),
  } satisfies Partial<MainEdgeHandlers>;
}
