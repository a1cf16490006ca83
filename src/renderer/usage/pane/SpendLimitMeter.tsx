import { useEffect } from 'react';
import type { EnterpriseSpendLimit } from '../../../contracts/host/usage.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { MeterRow } from './MeterRow.tsx';
import { text } from './messages.ts';
import { enterpriseSpendLimitMeter } from './model/meters.ts';
import { MeterRowSkeleton } from './skeletons.tsx';

const SPEND_LIMIT = { name: 'enterprise-spend-limit', copy: text.couldNotLoad };

/** The sections have headings of their own, so the title says more there. */
const titleOf = ({ onDemandOnly, limitCents }: EnterpriseSpendLimit) => {
  if (!limitCents) return null;
  return onDemandOnly ? text.monthlyOnDemandSpendLimit : text.monthlySpendLimit;
};

/** What a company lets the user spend. */
export function SpendLimitMeter({ teamId, isCompact = false }: { teamId: number; isCompact?: boolean }) {
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  const { enterpriseSpendLimit } = useClient();
  useEffect(() => enterpriseSpendLimit.load(teamId), [enterpriseSpendLimit, teamId]);
  const read = useStoreRead(
    SPEND_LIMIT,
    enterpriseSpendLimit.snapshotsFor(teamId),
    () => void enterpriseSpendLimit.refresh(),
  );
  const unavailable = (
    <MeterRow
      anchorId="usage"
      title={say(isCompact ? text.spendLimit : text.monthlySpendLimit)}
      meter={null}
    />
  );
  return read.panel({
    value(limit) {
      const { title, meter, figure } = enterpriseSpendLimitMeter(texts, limit, nowMs);
      const ownTitle = isCompact ? null : titleOf(limit);
      return (
        <MeterRow
          anchorId="usage"
          title={ownTitle ? say(ownTitle) : title}
          meter={meter}
          figure={figure}
          hint={ownTitle !== null && say(text.adminSetsLimit)}
        />
      );
    },
    unavailable,
    empty: unavailable,
    loading: <MeterRowSkeleton />,
  });
}
