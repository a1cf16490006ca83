import { isOneOf } from '../../validate/records.ts';

/** What the app does when the user follows an offer of the backend, or goes on after a limit. */
export type UsageAction =
  | { kind: 'open-url'; label: string; url: string }
  | { kind: 'open-buy-credits'; label: string; entrypoint: string | null }
  | {
      kind: 'dashboard-action';
      label: string;
      action: DashboardAction;
      args: Record<string, string>;
      successMessage: string | null;
    }
  | { kind: 'switch-model' }
  | { kind: 'start-fresh' | 'roll-back'; sessionId: string };

/** What the backend does for the user when a button asks for it. */
const DASHBOARD_ACTIONS = [
  'upgrade-to-premium-seat',
  'request-premium-seat',
  'merge-accounts',
  'add-payment-method',
] as const;
export type DashboardAction = (typeof DASHBOARD_ACTIONS)[number];

export const isDashboardAction = (action: unknown): action is DashboardAction =>
  isOneOf(DASHBOARD_ACTIONS, action);

/** The one action that only leads to a page, whose address the app knows. */
export const OPEN_SPENDING_DASHBOARD_ACTION = 'open-spending-dashboard';
export const SPENDING_DASHBOARD_URL = 'https://www.mivren.invalid/dashboard/spending';

export const BILLING_DASHBOARD_URL = 'https://www.mivren.invalid/dashboard/billing';
/** Where a plan is chosen. */
export const PLANS_URL = 'https://www.mivren.invalid/pricing';

/** The command of a button that leads to the app's own dialog. */
export const TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID = 'tamb.buyCredits';
export const TAMB_BUY_CREDITS_ENTRYPOINT_ARG = 'entrypoint';

/** Equal for actions that do the same, whatever their buttons say. */
export function usageActionKey(action: UsageAction): string {
  switch (action.kind) {
    case 'open-url':
      return URL.parse(action.url)?.href ?? action.url;
    case 'open-buy-credits':
      return 'buy-credits';
    case 'dashboard-action': {
      const args = Object.entries(action.args).toSorted(([one], [other]) => (one < other ? -1 : 1));
      return `dashboard:${action.action}:${JSON.stringify(args)}`;
    }
    case 'switch-model':
      return action.kind;
    case 'start-fresh':
    case 'roll-back':
      return `${action.kind}:${action.sessionId}`;
  }
}
