import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';
import {
  type TrayBannerAction,
  type TrayBannerModel,
  type TrayButton,
  type TrayCta,
  trayActionButtons,
  trayButton,
  type UpgradeStateOf,
} from './trayActions.ts';
import {
  type BankedReset,
  bankedResetCtas,
  type LimitMessage,
  type UsageLimitCard,
} from './usageLimitCard.ts';

export interface UsageBannerContext {
  card: UsageLimitCard;
  bankedReset: BankedReset | null;
  offersReferral: boolean;
  offersTrainingOptIn: boolean;
  nowMs: number;
  upgradeStateOf: UpgradeStateOf;
}

/** With this many buttons the banner has no room for the opt-in. */
const CROWDED_FROM_BUTTONS = 2;

const quietened = (button: TrayButton): TrayButton => ({ ...button, emphasis: 'secondary' });

function usageLimitButtons(
  { bankedReset, upgradeStateOf }: UsageBannerContext,
  shown: readonly TrayCta[],
): TrayBannerAction[] {
  const buttons = shown.flatMap((offer) => trayActionButtons(offer, upgradeStateOf));
  const reset = bankedResetActions(bankedReset);
  return bankedReset?.canRedeem ? [...buttons.map(quietened), ...reset] : [...reset, ...buttons];
}

export function usageLimitBanner(texts: Texts, context: UsageBannerContext): TrayBannerModel {
  const { say } = texts;
  const { card, bankedReset } = context;
  const { shown, dropsBuyCredits, keptUpgrade } = bankedResetCtas(card, bankedReset);
  const buttons = usageLimitButtons(context, shown);
  const offersOptIn =
    context.offersTrainingOptIn && !bankedReset?.canRedeem && buttons.length < CROWDED_FROM_BUTTONS;
  const banner = limitBanner(texts, context, [
    ...(card.offersIncreaseLimits ? [trayButton(say(text.increaseLimits), { kind: 'increase-limits' })] : []),
    ...(offersOptIn ? [optInButton(texts)] : []),
    ...buttons,
  ]);
  return dropsBuyCredits
    ? { ...banner, body: say(keptUpgrade ? text.resetOrUpgrade : text.resetInstead) }
    : banner;
}

export function unifiedUsageLimitBanner(texts: Texts, context: UsageBannerContext): TrayBannerModel {
  const { card, bankedReset, offersTrainingOptIn, upgradeStateOf } = context;
  const buttons = card.ctas.flatMap((offer) => trayActionButtons(offer, upgradeStateOf));
  return limitBanner(texts, context, [
    trayButton(texts.say(text.seeUsage), { kind: 'see-usage' }, { emphasis: 'link' }),
    ...bankedResetActions(bankedReset),
    ...(offersTrainingOptIn ? [...buttons.map(quietened), optInButton(texts)] : buttons),
  ]);
}

const optInButton = ({ say }: Texts) => trayButton(say(text.optIntoTraining), { kind: 'opt-into-training' });

function bankedResetActions(reset: BankedReset | null): TrayBannerAction[] {
  if (!reset?.canRedeem) return reset?.notice ? [{ kind: 'note', text: reset.notice }] : [];
  const availability = reset.isPending ? 'busy' : 'ready';
  return [
    trayButton(
      reset.actionLabel,
      { kind: 'use-banked-reset' },
      { emphasis: 'primary', availability, note: reset.notice },
    ),
  ];
}

function limitBanner(
  texts: Texts,
  context: UsageBannerContext,
  actions: TrayBannerAction[],
): TrayBannerModel {
  const { say } = texts;
  const { title, detail } = wordsOf(texts, context.card.message, context.nowMs);
  const referral = trayButton(say(text.referFriend), { kind: 'open-referral' }, { emphasis: 'link' });
  return {
    tone: 'danger',
    icon: { kind: 'glyph', name: 'gauge' },
    announce: 'alert',
    title,
    body: joinPhrasePieces(texts.locale, [detail, context.bankedReset?.readyText]),
    actions: context.offersReferral ? [referral, ...actions] : actions,
    dismiss: { kind: 'close', label: say(text.dismiss) },
  };
}

function wordsOf({ say }: Texts, message: LimitMessage, nowMs: number): { title: string; detail: string } {
  if (message.kind === 'limit') return message;
  const hours = Math.max(1, Math.ceil((message.nextResetMs - nowMs) / HOUR_MS));
  return {
    title: say(text.weeklyLimitReached),
    detail:
      hours < 48
        ? say(text.resetsInHours, { count: hours })
        : say(text.resetsInDays, { count: Math.round(hours / 24) }),
  };
}
