import { useEffect, useEffectEvent, useState } from 'react';
import { TAMB_OPEN_DEEP_LINK_URL } from '../../foundation/deeplink/appLinks.ts';
import { shownValue } from '../../foundation/resources/readState.ts';
import { useLinkOpener } from '../client/links/linkOpener.ts';
import { useAlert } from '../client/notices/useAlert.ts';
import { billingPageOf } from '../client/credits/billingPage.ts';
import type { PrepaidClient } from '../client/credits/prepaid.ts';
import { isWithoutWallet } from '../client/credits/unifiedCredits.ts';
import type { CreditsView } from '../client/shellActions.ts';
import { useClient } from '../client/useClient.tsx';
import { MivrenAutoTopUpModal } from '../commerce-kit/auto-top-up/MivrenAutoTopUpModal.tsx';
import { MivrenMonthlySpendLimitModal } from '../commerce-kit/spend-limit/MivrenMonthlySpendLimitModal.tsx';
import { MivrenTopUpModal } from '../commerce-kit/top-up/MivrenTopUpModal.tsx';
import { reportOutcome } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { AppCommerceRoot } from './AppCommerceRoot.tsx';
import { text } from './messages.ts';
import { createPlaceholderClient } from './placeholderClient.ts';

export interface TopUpModalHostProps {
  view: CreditsView;
  /** Another dialog covers this one until the returned function is called. */
  onCover?(): () => void;
  onDismiss(): void;
}

/** A dialog about the credits of one wallet. It closes when another wallet takes that one's place. */
export function TopUpModalHost({ view, onCover, onDismiss }: TopUpModalHostProps) {
  const { unifiedBilling, usageSummary } = useClient();
  const say = useTranslate();
  const alerts = useAlert();
  const openLink = useLinkOpener();
  const [waiting] = useState(() => createPlaceholderClient(unifiedBilling));
  const [wallet, setWallet] = useState<PrepaidClient | null>(null);
  const [isOpen, setIsOpen] = useState(true);
  const now = useStore(unifiedBilling.prepaidClient);
  const [generation] = useState(unifiedBilling.walletGeneration.get);
  const isReplaced = useStore(unifiedBilling.walletGeneration) !== generation;
  if (!wallet && !isReplaced && now.status === 'ready') setWallet(now.client);
  const isRefused = wallet === null && now.status === 'refused' && isWithoutWallet(now.refusal);

  useEffect(() => {
    void usageSummary.load();
    const opened = unifiedBilling.openPrepaidClient({ refusalNotice: 'silent' }).then(({ status }) => {
      // The account changed meanwhile.
      if (status === 'idle') setIsOpen(false);
    });
    reportOutcome('payments', opened);
  }, [unifiedBilling, usageSummary]);

  const explain = useEffectEvent(async () => {
    const uncover = onCover?.();
    const answer = alerts.raise({
      kind: 'confirm',
      title: say(text.noWallet),
      description: say(text.noWalletBody),
      confirmLabel: say(text.openBillingPage),
    });
    if (await answer.finally(uncover)) openLink(billingPageOf(shownValue(usageSummary.snapshots.get())));
  });
  useEffect(() => {
    if (isRefused) void explain();
  }, [isRefused]);

  const dialog = { open: isOpen, onOpenChange: setIsOpen, onClosed: onDismiss };
  const returnUrl = TAMB_OPEN_DEEP_LINK_URL;
  return (
    <AppCommerceRoot prepaidClient={wallet ?? waiting} isShut={isReplaced || isRefused}>
      {view === 'top-up' && <MivrenTopUpModal {...dialog} returnUrl={returnUrl} />}
      {view === 'auto-top-up' && <MivrenAutoTopUpModal {...dialog} returnUrl={returnUrl} />}
      {view === 'monthly-spend-limit' && <MivrenMonthlySpendLimitModal {...dialog} />}
    </AppCommerceRoot>
  );
}
