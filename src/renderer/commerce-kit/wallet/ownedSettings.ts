import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type {
  AutoTopUp,
  AutoTopUpCents,
  CommerceRuntime,
  Money,
  MivrenSettingsPort,
  PrepaidEdge,
  PrepaidWallet,
  SettingsWrite,
} from '../../client/credits/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import { moneyFromMinorUnits } from '../money.ts';
import { centOfMoney, WALLET_CURRENCY } from './balanceChange.ts';
import { limitCentsFromHardLimit } from './hardLimit.ts';
import { createSettingsCache, type KnownSettings } from './settingsCache.ts';

const MIVREN_SETTINGS_READ_TIMEOUT_MS = 5000;

const moneyOf = (cents: number): Money => moneyFromMinorUnits(cents, WALLET_CURRENCY);
const centsOf = (money: Money): number => Number(centOfMoney(money).val);
const ruleOf = (rule: AutoTopUpCents | null | undefined): AutoTopUp | null =>
  rule
    ? {
        enabled: rule.enabled,
        threshold: moneyOf(rule.thresholdCents),
        amount: moneyOf(rule.topUpAmountCents),
        monthlyCap: null,
      }
    : null;

/** The settings as the wallet has them. */
function answerOf(settings: KnownSettings): Partial<PrepaidWallet> {
  // The partner's own rule isn't the one that holds.
  if (settings === undefined) return { autoTopUp: null, autoTopUpUnknown: true };
  if (settings === null) return {};
  // The backend has no field for a cap.
  const hasNoMonthlyCap = true;
  const { monthlyUsageCents, limitCents, autoTopUp } = settings;
  return {
    monthlyUsage: monthlyUsageCents === undefined ? null : moneyOf(monthlyUsageCents),
    monthlySpendLimit: limitCents === undefined ? null : moneyOf(limitCents),
    autoTopUp: ruleOf(autoTopUp),
    hasNoMonthlyCap,
  };
}

/** After it nobody knows what was stored. After any other refusal, everything is as it was. */
const UNAVAILABLE = 'UNAVAILABLE';

function valueOf<T>(write: SettingsWrite<T>): T {
  if (write.kind === 'ok') return write.value;
  const { code = 'INVALID_ARGUMENT', message = 'The setting was refused' } = write;
  throw new CommerceBusinessError(code, message, { retriable: code === UNAVAILABLE });
}

/** The monthly limit and the rule of automatic top-ups are the app's own, and not the partner's. */
export function withMivrenOwnedSettings(
  edge: PrepaidEdge,
  port: MivrenSettingsPort,
  clock: Clock = realClock,
): PrepaidEdge {
  const cache = createSettingsCache(port, clock);
  const soon = createDeadlinePolicy({
    name: 'owned-settings-read',
    timeoutMs: MIVREN_SETTINGS_READ_TIMEOUT_MS,
    clock,
  });
  const write = async <T>(setting: Promise<SettingsWrite<T>>): Promise<T> => {
    try {
      return valueOf(await setting);
    } catch (error) {
      // Only the answer may have been lost.
      if (!(error instanceof CommerceBusinessError) || error.code === UNAVAILABLE) cache.forget();
      throw error;
    }
  };
  return {
    ...edge,
    async getWallet() {
      const known = soon.run(cache.read).catch(cache.last);
      const [{ autoTopUpUnknown, ...wallet }, settings] = await Promise.all([edge.getWallet(), known]);
      const answer = answerOf(settings);
      const isOwnRuleUnknown = autoTopUpUnknown === true && !('autoTopUp' in answer);
      return {
        ...wallet,
        monthlyUsage: null,
        monthlySpendLimit: null,
        ...(isOwnRuleUnknown && { autoTopUpUnknown }),
        ...answer,
      };
    },
    expireSettings: cache.expire,
    async setMonthlySpendLimit(limit) {
      const written = await write(port.setAdditionalUsageLimit(limit && centsOf(limit)));
      cache.noteLimitSaved(written);
      return written === null ? null : moneyOf(written);
    },
    async setAutoTopUpRule(rule) {
      // Where the backend keeps none, the wallet shows the partner's own rule.
      if (cache.last() === null) return edge.setAutoTopUpRule(rule);
      // The backend would go on buying beyond it.
      if (rule?.monthlyCap)
        throw new CommerceBusinessError('INVALID_ARGUMENT', 'automatic top-ups have no monthly cap here', {
          retriable: false,
        });
      const written = await write(
        port.setAutoTopUpRule(
          rule && {
            enabled: rule.enabled,
            thresholdCents: centsOf(rule.threshold),
            topUpAmountCents: centsOf(rule.amount),
          },
        ),
      );
      cache.noteRuleSaved(written);
      return ruleOf(written);
    },
  };
}

/** Null for an account that can't buy credits. */
export const mivrenSettingsFromReads: CommerceRuntime['mivrenSettingsFromReads'] = ({
  eligible,
  spentThisMonthCents,
  autoTopUp,
  hardLimit,
}) =>
  eligible
    ? withoutAbsent({
        monthlyUsageCents: spentThisMonthCents,
        limitCents: limitCentsFromHardLimit(hardLimit) ?? undefined,
        autoTopUp,
      })
    : null;
