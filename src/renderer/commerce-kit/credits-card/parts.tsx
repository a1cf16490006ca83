import { type ReactNode, type Ref, useId } from 'react';
import { wholePercentUsed } from '../../../foundation/model/accounts/usedPercent.ts';
import type { Money } from '../../client/credits/prepaid.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { WarningIcon } from '../design/icons/icons.ts';
import { Text } from '../design/Text.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';

export const CreditsDetailRow = ({ label, children }: { label: ReactNode; children: ReactNode }) => (
  <div className="zell-credits-card-row">
    <Text as="dt" color="secondary">
      {label}
    </Text>
    <dd>{children}</dd>
  </div>
);

export interface PeriodUsage {
  /** Names what the figure covers. */
  period: string;
  percentUsed: number;
  resetsAt?: number;
}

export function CreditsUsageBlock({ usage: { period, percentUsed, resetsAt } }: { usage: PeriodUsage }) {
  const { t } = useTranslation();
  const { locale } = useCommerce();
  const whole = wholePercentUsed(percentUsed);
  const percent = new Intl.NumberFormat(locale, { style: 'percent', maximumFractionDigits: 0 }).format(
    whole / 100,
  );
  const date =
    resetsAt !== undefined &&
    new Intl.DateTimeFormat(locale, {
      month: 'short',
      day: 'numeric',
      hour: 'numeric',
      minute: '2-digit',
    }).format(resetsAt);
  return (
    <div className="zell-credits-card-usage">
      <Text color="secondary">{period}</Text>
      <Text>{t(text.used, { percent })}</Text>
      <Meter value={whole} max={100} />
      {date && (
        <Text size="subtext2" color="tertiary">
          {t(text.resets, { date })}
        </Text>
      )}
    </div>
  );
}

const Meter = ({ value, max, isDanger }: { value: number; max: number; isDanger?: boolean }) => (
  <span aria-hidden className="zell-credits-meter" data-danger={isDanger || undefined}>
    <span style={{ width: `${(Math.min(Math.max(value, 0), max) / max) * 100}%` }} />
  </span>
);

/** With a limit of 0, the meter is full once anything was used. */
export const SpendMeter = ({ usage, limit, reached }: { usage: Money; limit: Money; reached: boolean }) => (
  <Meter
    value={limit.unitMicros === 0 ? usage.unitMicros : Math.min(usage.unitMicros, limit.unitMicros)}
    max={Math.max(limit.unitMicros, 1)}
    isDanger={reached}
  />
);

export interface CreditsEditButtonProps {
  /** Says what is edited. */
  hint: string;
  danger?: boolean;
  controlRef?: Ref<HTMLButtonElement>;
  onClick(): void;
  children: ReactNode;
}

export function CreditsEditButton({ hint, danger, controlRef, onClick, children }: CreditsEditButtonProps) {
  const { t } = useTranslation();
  const id = useId();
  return (
    <>
      <button
        type="button"
        ref={controlRef}
        className="zell-credits-card-edit"
        data-danger={danger || undefined}
        aria-describedby={id}
        onClick={onClick}
      >
        {danger && <WarningIcon aria-hidden />}
        {children} <span aria-hidden>·</span> <span>{t(text.edit)}</span>
      </button>
      <span id={id} hidden>
        {hint}
      </span>
    </>
  );
}
