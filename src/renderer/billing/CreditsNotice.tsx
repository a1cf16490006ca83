import { shownValue } from '../../foundation/resources/readState.ts';
import { useLinkOpener } from '../client/links/linkOpener.ts';
import { billingPageOf } from '../client/credits/billingPage.ts';
import type { Money } from '../client/credits/prepaid.ts';
import type { BillingNotice } from '../client/credits/unifiedBilling.ts';
import { useClient } from '../client/useClient.tsx';
import { formatMoneyAmount } from '../commerce-kit/formatMoney.ts';
import { KitBanner } from '../platform/app-kit/banner/KitBanner.tsx';
import { useTexts } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

/** News of credits, over the composer. `onGone`: the pressed button is gone, and the focus with it. */
export function CreditsNotice({ onGone }: { onGone: () => void }) {
  const { unifiedBilling } = useClient();
  const notice = useStore(unifiedBilling.notice);
  const onDismiss = () => {
    unifiedBilling.dismissNotice();
    onGone();
  };
  return notice && <UnifiedBillingNoticeContent notice={notice} onDismiss={onDismiss} />;
}

interface NoticeProps {
  notice: BillingNotice;
  onDismiss: () => void;
}

export function UnifiedBillingNoticeContent({ notice, onDismiss }: NoticeProps) {
  const { say, locale } = useTexts();
  const openLink = useLinkOpener();
  const summary = shownValue(useStore(useClient().usageSummary.snapshots));
  const isGood = notice.kind === 'credits-purchased';
  const named = (amount: Money) => ({
    amount: formatMoneyAmount(amount, locale, { trailingZeroDisplay: 'stripIfInteger' }),
  });
  const words = {
    'credits-purchased': [text.purchased, text.purchasedBody],
    'purchase-failed': [text.purchaseFailed, text.purchaseFailedBody],
    unavailable: [text.noWallet, text.noWalletBody],
  } as const;
  const [title, body] = words[notice.kind];
  const values = notice.kind === 'unavailable' ? {} : named(notice.amount);
  return (
    <KitBanner
      data-credits-notice={notice.kind}
      banner={{
        tone: isGood ? 'success' : 'warning',
        icon: { kind: 'tone' },
        announce: 'status',
        title: say(title, values),
        body: say(body, values),
        actions: [
          {
            kind: 'button',
            emphasis: isGood ? 'primary' : 'secondary',
            label: say(isGood ? text.done : text.openBillingPage),
            intent: null,
            availability: 'ready',
          },
        ],
        dismiss: isGood ? { kind: 'none' } : { kind: 'close', label: say(text.done) },
      }}
      onIntent={() => {
        onDismiss();
        if (!isGood) openLink(billingPageOf(summary));
      }}
      onDismiss={onDismiss}
    />
  );
}
