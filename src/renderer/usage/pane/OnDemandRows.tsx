import { useEffect, useRef, useState } from 'react';
import type { SpendLimit } from '../../../foundation/model/accounts/spendLimit.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { LimitEditor } from './LimitEditor.tsx';
import { MeterRow } from './MeterRow.tsx';
import { text } from './messages.ts';
import { centsText, type Meter } from './model/meters.ts';
import { useBillingPage } from './useBillingPage.ts';
import { UsageRow } from './UsageRow.tsx';

export interface OnDemandEnableRowProps {
  dashboardUrl: string;
  isCompact?: boolean;
}

export function OnDemandEnableRow({ dashboardUrl, isCompact = false }: OnDemandEnableRowProps) {
  const say = useTranslate();
  const openPage = useBillingPage();
  return (
    <div data-tamb-usage-row="on-demand">
      <UsageRow
        anchorId="on-demand"
        label={say(text.onDemandMonthlyLimit)}
        description={say(text.billedThroughMivren)}
      >
        <Button size={isCompact ? 'sm' : 'md'} variant="primary" onClick={() => openPage(dashboardUrl)}>
          {say(text.enable)}
        </Button>
      </UsageRow>
    </div>
  );
}

export const OnDemandMeterRow = ({ meter }: { meter: Meter }) => (
  <MeterRow anchorId="on-demand" title={useTranslate()(text.onDemandUsage)} meter={meter} figure="value" />
);

const limitText = ({ say, locale }: Texts, limit: SpendLimit): string => {
  if (limit.kind === 'limited') return say(text.limitIs, { 0: centsText(limit.dollars * 100, locale) });
  return say(limit.kind === 'unlimited' ? text.unlimited : text.noExtraUsage);
};

export interface OnDemandEditorProps {
  spendLimit: SpendLimit;
  usedCents: number;
  meter: Meter | null;
}

/** What is used beyond the plan, and what of it is allowed. */
export function OnDemandLimitRows({ spendLimit, usedCents, meter }: OnDemandEditorProps) {
  const texts = useTexts();
  const { say, locale } = texts;
  const [isEditing, setIsEditing] = useState(false);
  const edit = useRef<HTMLButtonElement>(null);
  const wasEditing = useRef(false);
  useEffect(() => {
    if (wasEditing.current && document.activeElement === document.body) edit.current?.focus();
    wasEditing.current = isEditing;
  }, [isEditing]);
  const limitCents = spendLimit.kind === 'limited' ? spendLimit.dollars * 100 : null;
  const isOver = limitCents !== null && usedCents > limitCents;
  return (
    <>
      {meter && (spendLimit.kind !== 'none' || usedCents > 0) && (
        <MeterRow
          anchorId="additional-usage"
          title={say(text.monthlyAdditionalUsage)}
          meter={meter}
          figure="value"
          hint={isOver && say(text.overLimit, { limit: centsText(limitCents, locale) })}
        />
      )}
      {isEditing ? (
        <LimitEditor saved={spendLimit} onClose={() => setIsEditing(false)} />
      ) : (
        <UsageRow
          anchorId="on-demand"
          label={say(text.monthlyAdditionalLimit)}
          description={say(text.extraUsageDetail)}
        >
          <span className="tamb-usage-figure">
            <strong>{limitText(texts, spendLimit)}</strong>
          </span>
          <Button ref={edit} aria-label={say(text.editMonthlyLimit)} onClick={() => setIsEditing(true)}>
            {say(text.edit)}
          </Button>
        </UsageRow>
      )}
    </>
  );
}
