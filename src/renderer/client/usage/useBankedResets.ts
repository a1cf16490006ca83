import { use } from 'react';
import type { BankedResets } from '../../../contracts/host/usage.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { daysBetween } from '../../../foundation/timing/daysBetween.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { useAlert } from '../notices/useAlert.ts';
import { useClient } from '../useClient.tsx';
import type { BankedResetOutcome } from './bankedResets.ts';
import { bankedResetReadyText, bankedResetRefusalText, resetTimeText } from './bankedResetTexts.ts';
import { text } from './messages.ts';
import { ReferralOpenerContext } from './openers.ts';

/** What a surface shows of the saved resets, and how it uses one. */
export interface ResetsControl {
  isOffered: boolean;
  isReferralOffered: boolean;
  availableCount: number;
  /** In the order of the rows. Some may be unknown. */
  expiriesMs: readonly number[];
  canRedeem: boolean;
  isPending: boolean;
  notice: { tone: 'error' | 'info'; text: string } | null;
  waitText: string | null;
  /** What using one does. */
  readyText: string;
  confirmAndRedeem(): void;
}

/** `offersReferralAlone`: also to an account that can't have any resets yet. */
export function useBankedResets({ offersReferralAlone }: { offersReferralAlone: boolean }): ResetsControl {
  const texts = useTexts();
  const { usageSummary, bankedResets } = useClient();
  const alerts = useAlert();
  const nowMs = useNowMs();
  const summary = shownValue(useStore(usageSummary.snapshots));
  const { isPending, outcome } = useStore(bankedResets.state);
  const hasReferral = use(ReferralOpenerContext) !== null;

  const resets: BankedResets = summary ?? {};
  const isOffered = resets.availableBankedResetCount !== undefined;
  const availableCount = resets.availableBankedResetCount ?? 0;
  const expiriesMs = resets.bankedResetExpiriesMs ?? [];
  const waitsUntilMs =
    (resets.bankedResetRedeemableAtMs ?? 0) > nowMs ? resets.bankedResetRedeemableAtMs : null;
  const nextResetMs = summary?.tambUsageResetTimestampMs ?? null;
  const readyText = bankedResetReadyText(texts, {
    daysUntilReset: nextResetMs === null ? null : daysBetween(nowMs, nextResetMs),
    expiresAtMs: expiriesMs[0] ?? null,
  });
  const { say, locale } = texts;

  return {
    isOffered,
    isReferralOffered: hasReferral && (isOffered || offersReferralAlone),
    availableCount,
    expiriesMs,
    canRedeem: availableCount > 0 && resets.currentPeriodStartMs !== undefined && !waitsUntilMs,
    isPending,
    notice: outcome && noticeOf(texts, outcome, nowMs),
    waitText:
      availableCount > 0 && waitsUntilMs
        ? say(text.resetWait, { when: resetTimeText(waitsUntilMs, locale) })
        : null,
    readyText,
    confirmAndRedeem() {
      if (alerts.isPending()) return;
      const question = {
        kind: 'confirm',
        title: say(text.useResetTitle),
        description: readyText,
        confirmLabel: say(text.useReset),
        cancelLabel: say(text.keepReset),
        // A user who was typing may go on typing, and the next space presses whatever has the focus.
        initialFocus: 'cancel',
        // The second press of a double click lands beside the question.
        closeOnOutsidePress: false,
      } as const;
      reportOutcome(
        'settings-usage',
        alerts.raise(question).then((isConfirmed) => (isConfirmed ? bankedResets.redeem() : undefined)),
      );
    },
  };
}

function noticeOf(texts: Texts, outcome: BankedResetOutcome, nowMs: number): ResetsControl['notice'] {
  if (outcome.kind === 'used') return { tone: 'info', text: texts.say(text.resetUsed) };
  const { refusal } = outcome;
  // The wait is over.
  if (refusal.kind === 'too-recent' && refusal.retryAfterMs <= nowMs) return null;
  return { tone: 'error', text: bankedResetRefusalText(texts, refusal) };
}
