import type { Texts } from '../../../foundation/messages/texts.ts';
import { BILLING_DASHBOARD_URL, type UsageAction } from '../../../foundation/model/accounts/usageAction.ts';
import type { UsageWarning } from '../../client/offers/usageWarning.ts';
import type { KitBannerAction, KitBannerModel } from '../../platform/app-kit/banner/bannerModel.ts';
import { text } from './messages.ts';

export type WarningIntent = { kind: 'open-referral' | 'buy-credits' } | { kind: 'open-url'; url: string };

export interface WeeklyUsageBannerOptions {
  state: Pick<UsageWarning, 'thresholdPercent'>;
  /** Null for an account without unified billing. */
  unifiedUpsellActions: readonly UsageAction[] | null;
  resetsIn: string;
  /** How many more days the rest will last, if not until the reset. */
  daysLeft: number | null;
  offersReferral: boolean;
}

const HIGH_PERCENT = 90;

const button = (
  emphasis: 'primary' | 'secondary' | 'link',
  label: string,
  intent: WarningIntent,
): KitBannerAction<WarningIntent> => ({ kind: 'button', availability: 'ready', emphasis, label, intent });

export function weeklyUsageBanner(
  { say }: Texts,
  { state, unifiedUpsellActions, resetsIn, daysLeft, offersReferral }: WeeklyUsageBannerOptions,
): KitBannerModel<WarningIntent> {
  const isHigh = state.thresholdPercent >= HIGH_PERCENT;
  const credits = isHigh && unifiedUpsellActions?.find(({ kind }) => kind === 'open-buy-credits');
  const upgrade = unifiedUpsellActions
    ? unifiedUpsellActions.find((action) => action.kind === 'open-url')
    : { label: say(text.getMoreUsage), url: BILLING_DASHBOARD_URL };
  return {
    tone: 'neutral',
    icon: { kind: 'glyph', name: 'gauge' },
    announce: 'status',
    title: say(text.used, { percent: state.thresholdPercent }),
    body: !isHigh && daysLeft !== null ? say(text.pace, { count: daysLeft }) : resetsIn,
    actions: [
      ...(offersReferral ? [button('link', say(text.referFriend), { kind: 'open-referral' })] : []),
      ...(credits && 'label' in credits ? [button('secondary', credits.label, { kind: 'buy-credits' })] : []),
      ...(upgrade ? [button('primary', upgrade.label, { kind: 'open-url', url: upgrade.url })] : []),
    ],
    dismiss: { kind: 'close', label: say(text.dismiss) },
  };
}
