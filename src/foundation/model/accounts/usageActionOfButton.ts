import { isHttpExternalUrl } from '../../validate/webUrl.ts';
import {
  isDashboardAction,
  OPEN_SPENDING_DASHBOARD_ACTION,
  SPENDING_DASHBOARD_URL,
  TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID,
  TAMB_BUY_CREDITS_ENTRYPOINT_ARG,
  type UsageAction,
} from './usageAction.ts';

/** A button as the backend sends it, with the actions that every kind of offer shares. */
export interface OfferButton {
  label: string;
  action:
    | { case: 'url'; value: string }
    | { case: 'switchModel'; value?: unknown }
    | {
        case: 'dashboardAction';
        value: { action: string; args: Record<string, string>; successMessage: string };
      }
    | { case: 'clientAction'; value: { commandId: string; args: Record<string, string> } };
}

/** The actions that the backend can offer; the others are the app's own. */
export type OfferedAction = Exclude<UsageAction, { kind: 'start-fresh' | 'roll-back' }>;

/** Undefined for a button that this version can't follow. */
export function usageActionOfButton({ label, action }: OfferButton): OfferedAction | undefined {
  if (action.case === 'switchModel') return { kind: 'switch-model' };
  if (!label) return undefined;
  switch (action.case) {
    case 'url':
      return isHttpExternalUrl(action.value) ? { kind: 'open-url', label, url: action.value } : undefined;
    case 'dashboardAction': {
      const { action: name, args, successMessage } = action.value;
      if (name === OPEN_SPENDING_DASHBOARD_ACTION)
        return { kind: 'open-url', label, url: SPENDING_DASHBOARD_URL };
      if (!isDashboardAction(name)) return undefined;
      return {
        kind: 'dashboard-action',
        label,
        action: name,
        args: { ...args },
        successMessage: successMessage || null,
      };
    }
    case 'clientAction': {
      const { commandId, args } = action.value;
      if (commandId !== TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID) return undefined;
      return { kind: 'open-buy-credits', label, entrypoint: args[TAMB_BUY_CREDITS_ENTRYPOINT_ARG] || null };
    }
  }
}
