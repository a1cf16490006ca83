import { usageActionOfButton } from '../../../foundation/model/accounts/usageActionOfButton.ts';
import type { UsageAction } from '../../../foundation/model/accounts/usageAction.ts';
import type { ErrorDetails_Button } from '../../../proto/duzaziru/v1/shared_pb.js';
import type { BillingCallToAction } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { AccountCta } from '../../../contracts/host/usage.ts';

type CallToAction = Pick<ErrorDetails_Button | BillingCallToAction, 'label' | 'action'>;

/** Undefined for a button that this version can't follow. Offers can only open a plan by its address. */
export function usageActionFromCta({ label, action }: CallToAction): UsageAction | undefined {
  switch (action.case) {
    case undefined:
    case 'upgrade':
    case 'upgradeChoice':
      return undefined;
    default:
      return usageActionOfButton({ label, action });
  }
}

/** A button beside a plan, which may be disabled and have a text of its own. */
export function unifyCtaFromBackend(cta: BillingCallToAction): AccountCta | null {
  const action = usageActionFromCta(cta);
  const { label, disabled } = cta;
  const shown = {
    label,
    disabled,
    kind: cta.kind.trim() || null,
    supportingText: cta.supportingText.trim() || null,
  };
  if (action?.kind === 'open-url') return { ...shown, action: { kind: action.kind, url: action.url } };
  if (action?.kind !== 'dashboard-action') return null;
  const { kind, action: name, args, successMessage } = action;
  return { ...shown, action: { kind, action: name, args, successMessage: successMessage?.trim() || null } };
}
