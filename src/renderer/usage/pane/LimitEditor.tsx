import { type FormEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { PAYMENT_METHOD_REQUIRED } from '../../../contracts/host/usage.ts';
import type { SpendLimit } from '../../../foundation/model/accounts/spendLimit.ts';
import { replaceOnEntry } from '../../../foundation/page/selectOnEntry.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useToastOnceClosed } from '../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitField } from '../../platform/app-kit/fields/KitField.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SegmentedControl } from '../../platform/ui-kit/choices/SegmentedControl.tsx';
import { InputGroup } from '../../platform/ui-kit/fields/InputGroup.tsx';
import { text } from './messages.ts';
import { draftOf, type LimitDraft, type LimitIssue, limitOf } from './model/limitDraft.ts';
import { type AddPaymentMethodResult, useAddPaymentMethod } from './useAddPaymentMethod.ts';
import './usagePane.css';
import { isComposingKey } from '../../platform/input/composingKey.ts';

const issueTexts = {
  'too-small': text.limitTooSmall,
  'too-large': text.limitTooLarge,
  'not-whole': text.limitNotWhole,
};

/** Changes what may be spent in a month beyond the plan. It stays open until the backend has stored the change. */
export function LimitEditor({ saved, onClose }: { saved: SpendLimit; onClose: () => void }) {
  const { say, locale } = useTexts();
  const { usageSummary } = useClient();
  const [draft, setDraft] = useState<LimitDraft>(() => {
    const known = draftOf(saved);
    return known.kind === 'none' ? { ...known, kind: 'limited' } : known;
  });
  const [issue, setIssue] = useState<LimitIssue | null>(null);
  const save = useAction(usageSummary.setSpendLimit);
  const toastOnceClosed = useToastOnceClosed();
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);

  const change = (next: Partial<LimitDraft>) => {
    setIssue(null);
    setDraft((before) => ({ ...before, ...next }));
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    const limit = limitOf(draft, locale);
    if (typeof limit === 'string') {
      setIssue(limit);
      field.current?.focus();
    } else if (!save.isPending)
      void save
        .attempt(limit)
        .then((isSaved) => (isSaved ? onClose() : toastOnceClosed(say(text.limitNotSaved))));
  };
  /** Only the editor closes, not the settings around it. */
  const closeOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || isComposingKey(event.nativeEvent)) return;
    event.preventDefault();
    event.stopPropagation();
    if (!save.isPending) onClose();
  };

  return (
    <form className="tamb-usage-limit-editor" onSubmit={submit} onKeyDown={closeOnEscape} noValidate>
      <SegmentedControl
        value={draft.kind}
        onValueChange={(kind) => change({ kind: kind as LimitDraft['kind'] })}
        aria-label={say(text.kindOfLimit)}
      >
        <SegmentedControl.Item value="none">{say(text.noExtraUsage)}</SegmentedControl.Item>
        <SegmentedControl.Item value="limited">{say(text.limited)}</SegmentedControl.Item>
        <SegmentedControl.Item value="unlimited">{say(text.unlimited)}</SegmentedControl.Item>
      </SegmentedControl>
      {draft.kind === 'limited' && (
        <KitField label={say(text.limitAmount)} error={issue && say(issueTexts[issue])}>
          {(control) => (
            <InputGroup.Root size="md">
              <span aria-hidden>$</span>
              <InputGroup.Input
                {...control}
                {...replaceOnEntry}
                ref={field}
                value={draft.amount}
                inputMode="numeric"
                autoComplete="off"
                onChange={({ currentTarget }) => change({ amount: currentTarget.value })}
              />
            </InputGroup.Root>
          )}
        </KitField>
      )}
      {save.failure !== null &&
        (isPaymentMethodMissing(save.failure) ? (
          <PaymentMethodNeeded />
        ) : (
          <p className="tamb-usage-note" data-error role="alert">
            {say(text.limitNotSaved)}
          </p>
        ))}
      <div>
        <Button type="submit" variant="primary" isPending={save.isPending}>
          {say(text.save)}
        </Button>
        <Button variant="ghost" disabled={save.isPending} onClick={onClose}>
          {say(text.cancel)}
        </Button>
      </div>
    </form>
  );
}

const isPaymentMethodMissing = (failure: unknown): boolean =>
  failure instanceof ClientError && failure.failure.code === PAYMENT_METHOD_REQUIRED;

function PaymentMethodNeeded() {
  const say = useTranslate();
  const [result, setResult] = useState<AddPaymentMethodResult | null>(null);
  const { addPaymentMethod, isOpening } = useAddPaymentMethod(setResult);
  const hasFailed = result?.kind === 'settled' && !result.ok;
  const words = hasFailed
    ? (result.message ?? say(text.paymentMethodNotAdded))
    : say(result?.kind === 'checkout-opened' ? text.finishPaymentMethod : text.paymentMethodNeeded);
  return (
    <div className="tamb-usage-payment">
      <p
        className="tamb-usage-note"
        data-error={hasFailed || undefined}
        role={hasFailed ? 'alert' : 'status'}
      >
        {words}
      </p>
      <Button isPending={isOpening} onClick={() => addPaymentMethod('on-demand')}>
        {say(text.addPaymentMethod)}
      </Button>
    </div>
  );
}
