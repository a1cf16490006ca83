import { BILLING_DASHBOARD_URL, PLANS_URL } from '../../foundation/model/accounts/usageAction.ts';
import { usageActionOfButton } from '../../foundation/model/accounts/usageActionOfButton.ts';
import type { ErrorDetails_Button } from '../../proto/duzaziru/v1/shared_pb.js';
import type { FailureButton } from '../../contracts/coordinator/turnFailureRecord.ts';

/** These lead to the billing page instead of to a plan, since a plan is changed where it is paid. */
const billingUpgrades: readonly string[] = ['', 'billing', 'payment-method'];

const upgradeUrl = (upgrade: string): string =>
  billingUpgrades.includes(upgrade)
    ? BILLING_DASHBOARD_URL
    : `${PLANS_URL}?${new URLSearchParams({ plan: upgrade })}`;

/** Absent for a button that this version can't follow. */
export function mapTurnFailureAction({
  label,
  action,
}: Pick<ErrorDetails_Button, 'label' | 'action'>): FailureButton | undefined {
  const lead = (kind: 'upgrade' | 'upgradeChoice', url: string): FailureButton =>
    label ? { kind: 'open-url', label, url } : { kind, url };
  switch (action.case) {
    case undefined:
      return undefined;
    case 'upgrade':
      return lead(action.case, upgradeUrl(action.value));
    case 'upgradeChoice':
      return lead(action.case, PLANS_URL);
    default:
      return usageActionOfButton({ label, action });
  }
}
