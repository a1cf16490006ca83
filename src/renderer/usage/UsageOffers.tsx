import { type ReactNode, use } from 'react';
import { outsideAddresses } from '../../foundation/model/addresses/outsideAddresses.ts';
import { ShellActionsContext } from '../client/shellActions.ts';
import { ResetLimitsDialogProvider } from './data-sharing/ResetLimitsDialogProvider.tsx';
import { BonfireGiftProvider } from './referral/BonfireGift.tsx';

const loadTermsUrl = async () => outsideAddresses.referralTerms;

export interface UsageOffersProps {
  /** Nothing may open by itself now. */
  isDeferred: boolean;
  children: ReactNode;
}

/** Lets all of the window offer a reset of the usage: for an invitation, or for the user's data. */
export function UsageOffers({ isDeferred, children }: UsageOffersProps) {
  const openSettings = use(ShellActionsContext)?.openSettings;
  return (
    <BonfireGiftProvider
      loadTermsUrl={loadTermsUrl}
      onOpenUsageSettings={() => openSettings?.({ pane: 'usage', anchor: null })}
    >
      <ResetLimitsDialogProvider isDeferred={isDeferred}>{children}</ResetLimitsDialogProvider>
    </BonfireGiftProvider>
  );
}
