import {
  isDashboardAction,
  OPEN_SPENDING_DASHBOARD_ACTION,
  SPENDING_DASHBOARD_URL,
  TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID,
  TAMB_BUY_CREDITS_ENTRYPOINT_ARG,
  type UsageAction,
} from '../../../foundation/model/usageAction.ts';
import { isHttpExternalUrl } from '../../../foundation/validate/webUrl.ts';
import type { ErrorDetails_Button } from '../../../proto/duzaziru/v1/shared_pb.js';
import type { BillingCallToAction } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { AccountCta } from '../../contract/usage.ts';

type CallToAction = Pick<ErrorDetails_Button | BillingCallToAction, 'label' | 'action'>;

/** Nothing for a button that this version can't follow. */
export function usageActionFromCta({ label, action }: CallToAction): UsageAction | undefined {
  if (action.case === 'switchModel') return { kind: 'switch-model' };
  if (!label) return undefined;
  switch (action.case) {
    case 'url':
      return isHttpExternalUrl(action.value) ? { kind: 'open-url', label, url: action.value } : undefined;
    case 'dashboardAction': {
      const { action: name, args, successMessage } = action.value;
      if (name === OPEN_SPENDING_DASHBOARD_ACTION)
        return { kind: 'open-url', label, url: SPENDING_DASHBOARD_URL };
      return isDashboardAction(name)
        ? {
            kind: 'dashboard-action',
            label,
            action: name,
            args: { ...args },
            successMessage: successMessage || null,
          }
        : undefined;
    }
    case 'clientAction': {
      const { commandId, args } = action.value;
      const entrypoint = args[TAMB_BUY_CREDITS_ENTRYPOINT_ARG] || null;
      return commandId === TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID
        ? { kind: 'open-buy-credits', label, entrypoint }
        : undefined;
    }
    default:
      return undefined;
  }
}

/** The buttons that stand with a plan: they may be out of use, and come with a text of their own. */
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
