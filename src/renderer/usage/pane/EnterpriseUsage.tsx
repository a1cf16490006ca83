import { useEffect } from 'react';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { buildCumulativeSpendChart } from './charts/cumulativeSpend.ts';
import { SpendChart } from './charts/SpendChart.tsx';
import { text } from './messages.ts';
import { text as chartText } from './charts/messages.ts';

const ENTERPRISE_USAGE = { name: 'enterprise-usage', copy: text.couldNotLoad };

/** What the user has spent in a company's name since its billing cycle began. */
export function EnterpriseUsage({ teamId, nowMs }: { teamId: number; nowMs: number }) {
  const texts = useTexts();
  const { enterpriseUsage } = useClient();
  useEffect(() => enterpriseUsage.load(teamId), [enterpriseUsage, teamId]);
  const read = useStoreRead(
    ENTERPRISE_USAGE,
    enterpriseUsage.snapshotsFor(teamId),
    () => void enterpriseUsage.refresh(),
  );
  const state = (words: string) => <p className="tamb-usage-state">{words}</p>;
  const empty = state(texts.say(chartText.noUsageData));
  return read.panel({
    value(usage) {
      const result = buildCumulativeSpendChart(texts, usage, nowMs);
      return result.kind === 'chart' ? <SpendChart chart={result.chart} /> : state(result.notice);
    },
    empty,
    unavailable: empty,
    loading: state(texts.say(text.loading)),
  });
}
