import { type ReactNode, type RefCallback, useCallback, useEffect, useRef, useState } from 'react';
import type { PrepaidWallet } from '../../client/credits/prepaid.ts';
import { shortAmount } from '../amounts/issueText.ts';
import { MivrenAutoTopUpModal } from '../auto-top-up/MivrenAutoTopUpModal.tsx';
import { useCommerce, useCommerceLanguage } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { classNames } from '../design/classNames.ts';
import { Text } from '../design/Text.tsx';
import { formatMoneyAmount } from '../formatMoney.ts';
import { MivrenMonthlySpendLimitModal } from '../spend-limit/MivrenMonthlySpendLimitModal.tsx';
import { Trans, useTranslation } from '../texts/translation.tsx';
import { MivrenTopUpModal } from '../top-up/MivrenTopUpModal.tsx';
import { ruleText } from '../top-up/offer.tsx';
import type { TopUpHostProps } from '../top-up/topUpForm.ts';
import { WalletPending } from '../top-up/WalletPending.tsx';
import { usePrepaidWallet } from '../wallet/usePrepaidWallet.ts';
import { text } from './messages.ts';
import { CreditsDetailRow, CreditsEditButton, CreditsUsageBlock, SpendMeter } from './parts.tsx';

type OpenDialog = 'buy' | 'auto-top-up' | 'monthly-spend-limit';

export interface MivrenCreditsCardProps extends TopUpHostProps {
  className?: string;
}

/** All there is to know and to change of an account's credits. */
export function MivrenCreditsCard({ className, ...host }: MivrenCreditsCardProps) {
  const { status, wallet, refresh } = usePrepaidWallet();
  const { t } = useTranslation();
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const rule = useKeptFocus();
  useViewReport(wallet, status === 'error');
  const dialogProps = (name: OpenDialog) => ({
    open: dialog === name,
    onOpenChange: (isOpen: boolean) => setDialog(isOpen ? name : null),
  });
  const isReached = wallet !== undefined && isLimitReached(wallet);
  return (
    <section
      aria-label={t(text.credits)}
      data-slot="credits-card"
      {...useCommerceLanguage()}
      className={classNames('zell-commerce', 'zell-credits-card', className)}
    >
      <div className="zell-credits-card-frame">
        {wallet ? (
          <CreditsBody wallet={wallet} onOpen={setDialog} ruleRef={rule.attach} />
        ) : (
          <WalletPending
            read={status === 'error' ? { kind: 'error', retry: refresh } : { kind: 'loading' }}
          />
        )}
      </div>
      <Text as="p" size="subtext2" color={isReached ? 'destructive' : 'tertiary'}>
        {t(isReached ? text.limitReached : text.expire)}
      </Text>
      <MivrenTopUpModal {...dialogProps('buy')} {...host} />
      <MivrenAutoTopUpModal
        {...dialogProps('auto-top-up')}
        returnUrl={host.returnUrl}
        onClosed={rule.restore}
      />
      <MivrenMonthlySpendLimitModal {...dialogProps('monthly-spend-limit')} />
    </section>
  );
}

const isLimitReached = ({ monthlyUsage, monthlySpendLimit }: PrepaidWallet): boolean =>
  monthlySpendLimit !== null && (monthlyUsage?.unitMicros ?? 0) >= monthlySpendLimit.unitMicros;

/** Reports once for each state that the card was seen in it. */
function useViewReport(wallet: PrepaidWallet | undefined, hasFailed: boolean): void {
  const { tracker } = useCommerce();
  const seen = useRef(new Set<string>());
  const availability = wallet && (wallet.availability.kind === 'unavailable' ? 'unavailable' : 'ready');
  const state = availability ?? (hasFailed ? 'failed' : null);
  const autoTopUpEnabled = wallet && Boolean(wallet.autoTopUp?.enabled);
  useEffect(() => {
    if (state === null || seen.current.has(state)) return;
    seen.current.add(state);
    tracker.track({
      name: 'credits_view',
      state,
      ...(autoTopUpEnabled !== undefined && { autoTopUpEnabled }),
    });
  }, [tracker, state, autoTopUpEnabled]);
}

/** The dialog that the rule's control opens may cause the control to be drawn anew. */
function useKeptFocus() {
  const control = useRef<HTMLButtonElement>(null);
  const hadFocus = useRef(false);
  const attach = useCallback<RefCallback<HTMLButtonElement>>((element) => {
    if (!element) return;
    control.current = element;
    if (hadFocus.current) element.focus();
    return () => {
      hadFocus.current = document.activeElement === element;
      queueMicrotask(() => {
        hadFocus.current = false;
      });
    };
  }, []);
  const restore = () => {
    const { activeElement } = document;
    if (activeElement === document.body || activeElement?.closest('[role="dialog"]'))
      control.current?.focus();
  };
  return { attach, restore };
}

function CreditsBody({
  wallet,
  onOpen,
  ruleRef,
}: {
  wallet: PrepaidWallet;
  onOpen(dialog: OpenDialog): void;
  ruleRef: RefCallback<HTMLButtonElement>;
}): ReactNode {
  const { t } = useTranslation();
  const { locale } = useCommerce();
  const { monthlyUsage, monthlySpendLimit: limit, autoTopUp, autoTopUpUnknown, includedUsage } = wallet;
  const isReached = isLimitReached(wallet);
  const used = monthlyUsage && shortAmount(monthlyUsage, locale);
  return (
    <>
      <header>
        <Text color="tertiary">
          <Trans
            id={text.remaining}
            values={{ balance: formatMoneyAmount(wallet.balance, locale) }}
            components={{ 0: <Text as="strong" size="title3" weight="bold" /> }}
          />
        </Text>
        <Button
          variant="primary"
          disabled={wallet.availability.kind === 'unavailable'}
          onClick={() => onOpen('buy')}
        >
          {t(text.addCredits)}
        </Button>
      </header>
      {includedUsage && <CreditsUsageBlock usage={{ period: t(text.included), ...includedUsage }} />}
      <dl>
        {monthlyUsage && used && (
          <CreditsDetailRow label={t(text.thisMonth)}>
            {limit && <SpendMeter usage={monthlyUsage} limit={limit} reached={isReached} />}
            {limit ? t(text.usedOfLimit, { used, limit: shortAmount(limit, locale) }) : used}
          </CreditsDetailRow>
        )}
        <CreditsDetailRow label={t(text.monthlyLimit)}>
          <CreditsEditButton
            hint={t(text.editLimit)}
            danger={isReached}
            onClick={() => onOpen('monthly-spend-limit')}
          >
            {limit ? shortAmount(limit, locale) : t(text.noLimit)}
          </CreditsEditButton>
        </CreditsDetailRow>
        {!autoTopUpUnknown && (
          <CreditsDetailRow label={t(text.autoTopUp)}>
            <CreditsEditButton
              hint={t(text.editRule)}
              controlRef={ruleRef}
              onClick={() => onOpen('auto-top-up')}
            >
              {autoTopUp?.enabled ? ruleText(autoTopUp, t, locale) : t(text.off)}
            </CreditsEditButton>
          </CreditsDetailRow>
        )}
      </dl>
    </>
  );
}
