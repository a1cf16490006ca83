import type { AccountCta } from '../../../contracts/host/usage.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { usageActionKey } from '../../../foundation/model/accounts/usageAction.ts';
import type { DashboardActionInvoker } from '../../client/usage/dashboardActions.ts';
import type { KitBannerAction, KitBannerModel } from '../../platform/app-kit/banner/bannerModel.ts';
import { text } from './messages.ts';
import type { ConversationAction, Tray, TrayAction } from './tray.ts';

export type TrayCta = { isPrimary: boolean } & (
  | { kind: 'buy-credits'; label: string }
  | { kind: 'upgrade-cta'; key: string; cta: AccountCta }
  | ConversationAction
);

export type TrayIntent =
  | { kind: 'upgrade-cta'; key: string; cta: AccountCta }
  | (ConversationAction & { agentId: string })
  | {
      kind:
        | 'ask-again'
        | 'buy-credits'
        | 'use-banked-reset'
        | 'increase-limits'
        | 'opt-into-training'
        | 'open-referral'
        | 'see-usage';
    };

export type TrayBannerAction = KitBannerAction<TrayIntent>;
export type TrayButton = Extract<TrayBannerAction, { kind: 'button' }>;
export type TrayBannerModel = KitBannerModel<TrayIntent> & { repeats?: number };
export type UpgradeStateOf = DashboardActionInvoker['stateOf'];

const trayActionKey = (action: TrayAction): string =>
  usageActionKey('url' in action ? { kind: 'open-url', label: '', url: action.url } : action);

const kindOrder: readonly TrayCta['kind'][] = ['upgrade-cta', 'buy-credits', 'roll-back', 'start-fresh'];

/** The tray's buttons. If the backend has picked a main action, its order is kept. */
export function trayCtas(texts: Texts, { actions = [] }: Pick<Tray, 'actions'>): TrayCta[] {
  const ctas = actions.flatMap((action) => ctaOf(texts, action) ?? []);
  if (ctas.some(({ isPrimary }) => isPrimary)) return ctas;
  return ctas.toSorted((one, other) => kindOrder.indexOf(one.kind) - kindOrder.indexOf(other.kind));
}

function ctaOf({ say }: Texts, offered: TrayAction): TrayCta | null {
  const { emphasis, ...action } = offered;
  const isPrimary = emphasis === 'primary';
  const upgrade = (label: string, kind: string | null, run: AccountCta['action']): TrayCta => ({
    kind: 'upgrade-cta',
    isPrimary,
    key: trayActionKey(offered),
    cta: { label, disabled: false, kind, supportingText: null, action: run },
  });
  switch (action.kind) {
    case 'open-buy-credits':
      return { kind: 'buy-credits', label: action.label, isPrimary };
    case 'start-fresh':
    case 'roll-back':
      return { ...action, isPrimary };
    case 'open-url':
      return upgrade(action.label, null, { kind: 'open-url', url: action.url });
    case 'upgrade':
    case 'upgradeChoice':
      return upgrade(say(text.upgrade), 'upgrade', { kind: 'open-url', url: action.url });
    case 'dashboard-action': {
      const { label, ...run } = action;
      return upgrade(label, null, run);
    }
    default:
      return null;
  }
}

export const trayButton = (
  label: string,
  intent: TrayIntent,
  look: Partial<TrayButton> = {},
): TrayButton => ({
  kind: 'button',
  emphasis: 'secondary',
  availability: 'ready',
  note: null,
  label,
  intent,
  ...look,
});

/** Empty for the conversation's own actions, which need its Bot. */
export function trayActionButtons(offer: TrayCta, upgradeStateOf: UpgradeStateOf): TrayButton[] {
  const emphasis = offer.isPrimary ? 'primary' : 'secondary';
  if (offer.kind === 'buy-credits') return [trayButton(offer.label, { kind: offer.kind }, { emphasis })];
  if (offer.kind !== 'upgrade-cta') return [];
  const { kind, key, cta } = offer;
  const { isPending, notice } = upgradeStateOf(key);
  return [
    trayButton(
      cta.label,
      { kind, key, cta },
      { emphasis, availability: isPending ? 'busy' : 'ready', note: notice?.text ?? null },
    ),
  ];
}
