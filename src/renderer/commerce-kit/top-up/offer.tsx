import { type Ref, useId } from 'react';
import type { AutoTopUp } from '../../client/credits/prepaid.ts';
import { shortAmount } from '../amounts/issueText.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { ChevronRightSmIcon, RefreshIcon } from '../design/icons/icons.ts';
import { Text } from '../design/Text.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';
import type { AutoTopUpOffer } from './topUpForm.ts';

interface RowProps {
  /** Under the name of the row. */
  detail?: string | null;
  label: string;
  buttonRef: Ref<HTMLButtonElement>;
  disabled: boolean;
  onOpen(): void;
}

function OfferRow({ detail, label, buttonRef, disabled, onOpen }: RowProps) {
  const { t } = useTranslation();
  const id = useId();
  return (
    <div className="zell-credits-offer">
      <RefreshIcon aria-hidden />
      <div id={id}>
        <Text>{t(text.offer)}</Text>
        {detail && (
          <Text size="subtext2" color="tertiary">
            {detail}
          </Text>
        )}
      </div>
      <Button size="sm" ref={buttonRef} disabled={disabled} aria-describedby={id} onClick={onOpen}>
        {label}
        <ChevronRightSmIcon aria-hidden className="zellds-mirrored" />
      </Button>
    </div>
  );
}

const AutoTopUpSetUpRow = (props: Omit<RowProps, 'detail' | 'label'>) => (
  <OfferRow {...props} label={useTranslation().t(text.setUp)} />
);

export const ruleText = (
  rule: AutoTopUp,
  t: ReturnType<typeof useTranslation>['t'],
  locale: string,
): string =>
  t(text.rule, {
    topUpAmount: shortAmount(rule.amount, locale),
    thresholdAmount: shortAmount(rule.threshold, locale),
  });

/** The rule that holds, or will once the purchase has succeeded. */
export function AutoTopUpOfferSummary({
  offer: { enabled, rule },
  editRef,
  disabled,
  onEdit,
}: {
  offer: AutoTopUpOffer;
  editRef: Ref<HTMLButtonElement>;
  disabled: boolean;
  onEdit(): void;
}) {
  const { t } = useTranslation();
  const { locale } = useCommerce();
  if (!enabled) return <AutoTopUpSetUpRow buttonRef={editRef} disabled={disabled || !rule} onOpen={onEdit} />;
  return (
    <OfferRow
      label={t(text.edit)}
      detail={rule && ruleText(rule, t, locale)}
      {...{ disabled, buttonRef: editRef, onOpen: onEdit }}
    />
  );
}
