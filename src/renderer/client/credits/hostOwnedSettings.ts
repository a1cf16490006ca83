import type { Wallet } from '../../../contracts/host/prepaid.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import type { CommerceRuntime, MivrenSettingsPort } from './prepaid.ts';
import { PrepaidClientRefusal } from './prepaidRefusal.ts';

/** The settings that the app's own backend keeps for a wallet. */
export function hostOwnedPrepaidSettings(deps: {
  desktop: Pick<
    DesktopClient,
    'getMivrenPrepaidSettings' | 'setMivrenPrepaidHardLimit' | 'setMivrenPrepaidAutoTopUp'
  >;
  target: { wallet: Wallet; expectedAccountScope: string };
  mappings: Pick<
    CommerceRuntime,
    'mivrenSettingsFromReads' | 'hardLimitWriteFromLimitCents' | 'limitCentsFromHardLimit'
  >;
  isCurrent(): boolean;
  /** A setting may have changed, even when the call has failed. */
  noteWritten(): void;
}): MivrenSettingsPort {
  const { desktop, target, mappings, isCurrent, noteWritten } = deps;
  const requireCurrent = () => {
    if (!isCurrent()) throw new PrepaidClientRefusal('signed-out', 'account_changed');
  };
  return {
    async readSettings() {
      requireCurrent();
      const reply = await desktop.getMivrenPrepaidSettings(target);
      if (!reply) return null;
      const { eligible, spentThisMonthCents, autoTopUp } = reply.prepaid;
      return mappings.mivrenSettingsFromReads({
        eligible,
        ...(spentThisMonthCents !== null && { spentThisMonthCents }),
        ...(autoTopUp && { autoTopUp }),
        hardLimit: reply.hardLimit,
      });
    },
    async setAdditionalUsageLimit(limitCents) {
      requireCurrent();
      const write = mappings.hardLimitWriteFromLimitCents(limitCents);
      if (write.kind === 'refused') return write;
      const reply = await desktop
        .setMivrenPrepaidHardLimit({ ...target, fields: write.fields })
        .finally(noteWritten);
      return reply.kind === 'ok'
        ? { kind: 'ok', value: mappings.limitCentsFromHardLimit(reply.hardLimit) }
        : reply;
    },
    async setAutoTopUpRule(rule) {
      requireCurrent();
      const reply = await desktop.setMivrenPrepaidAutoTopUp({ ...target, rule }).finally(noteWritten);
      return reply.kind === 'ok' ? { kind: 'ok', value: reply.rule } : reply;
    },
  };
}
