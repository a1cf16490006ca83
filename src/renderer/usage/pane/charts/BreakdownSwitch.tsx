import { useCallback, useEffect, useState } from 'react';
import type { UsageBreakdown } from '../../../../contracts/host/usage.ts';
import { useKeyedStoreRead } from '../../../client/reads/useStoreRead.ts';
import { usageBreakdownKey } from '../../../client/usage/usageModule.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { SegmentedControl } from '../../../platform/ui-kit/choices/SegmentedControl.tsx';
import { type BreakdownCharts, buildUsageBreakdownCharts, otherUsageNote, windowOf } from './breakdown.ts';
import { BreakdownChart } from './BreakdownChart.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import type { UsageWindow } from '../model/blocks.ts';
import { UsageReviewRow } from '../review/UsageReviewRow.tsx';
import { ChartSkeleton, EmptyChart } from '../skeletons.tsx';
import { useFirstFrame } from './useFirstFrame.ts';
import '../usagePane.css';

const USAGE_BREAKDOWN = { name: 'usage-breakdown', copy: sharedText.couldNotLoad };

const noUsage = { week: text.noUsageThisWeek, 'billing-period': text.noUsageThisPeriod };

/** What the usage went to, kept up to date while it is shown. */
function useBreakdown(enterpriseTeamId: number | null) {
  const { usageBreakdown, roster } = useClient();
  const texts = useTexts();
  const key = usageBreakdownKey(enterpriseTeamId);
  useEffect(() => usageBreakdown.refresh(key), [usageBreakdown, key]);
  const { agents, hasSettledSources, boxFailure, failure, teamAgentsLoadState } = useStore(roster.snapshots);
  const hasAllBots = hasSettledSources && !boxFailure && !failure && teamAgentsLoadState !== 'failed';
  const bots = agents.rows;
  const chartsOf = useCallback(
    (usage: UsageBreakdown) => buildUsageBreakdownCharts(texts, { ...usage, bots, hasAllBots }),
    [texts, bots, hasAllBots],
  );
  return useKeyedStoreRead(USAGE_BREAKDOWN, key, usageBreakdown).map(chartsOf);
}

export interface OrvoBotUsageChartProps {
  enterpriseTeamId: number | null;
  emptyWindow: UsageWindow;
  meterPercent: number | null;
}

export function OrvoBotUsageChart({ enterpriseTeamId, emptyWindow, meterPercent }: OrvoBotUsageChartProps) {
  const { say } = useTexts();
  const isPainted = useFirstFrame();
  const empty = <p className="tamb-usage-state">{say(noUsage[emptyWindow])}</p>;
  const loading = <ChartSkeleton hasNote={emptyWindow === 'week' && (meterPercent ?? 0) > 0} />;
  return useBreakdown(enterpriseTeamId).panel({
    value: (charts) =>
      isPainted ? (
        <>
          <BreakdownSwitch charts={charts} meterPercent={meterPercent} isStacked />
          {(charts.byFlow.total > 0 || (meterPercent ?? 0) > 0) && <UsageReviewRow />}
        </>
      ) : (
        loading
      ),
    empty,
    unavailable: empty,
    loading,
  });
}

/** The same for the older layout. */
export function UsageBreakdownChart({ enterpriseTeamId }: { enterpriseTeamId: number | null }) {
  const { say } = useTexts();
  const isPainted = useFirstFrame();
  const empty = <p className="tamb-usage-state">{say(text.noUsageData)}</p>;
  return useBreakdown(enterpriseTeamId).panel({
    value: (charts) =>
      isPainted ? (
        <BreakdownSwitch charts={charts} meterPercent={null} isStacked={false} />
      ) : (
        <ChartSkeleton />
      ),
    empty,
    unavailable: empty,
    loading: <ChartSkeleton />,
  });
}

type ViewMode = 'source' | 'bot';

function BreakdownSwitch({
  charts,
  meterPercent,
  isStacked,
}: {
  charts: BreakdownCharts;
  meterPercent: number | null;
  isStacked: boolean;
}) {
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  const [mode, setMode] = useState<ViewMode>('source');
  const { headline, byBot, byFlow } = charts;
  const chart = mode === 'bot' ? byBot : byFlow;
  const note = otherUsageNote(texts, byFlow, meterPercent);
  return (
    <div className="tamb-usage-chart" data-component="usage-breakdown-chart">
      <header>
        <p>
          {headline.value !== null && <strong>{headline.value}</strong>} {headline.label}
        </p>
        <SegmentedControl
          size={isStacked ? 'md' : 'sm'}
          rounded={isStacked}
          value={mode}
          onValueChange={(next) => setMode(next as ViewMode)}
          aria-label={say(text.breakDown)}
        >
          <SegmentedControl.Item value="source">{say(text.bySource)}</SegmentedControl.Item>
          <SegmentedControl.Item value="bot">{say(text.byBot)}</SegmentedControl.Item>
        </SegmentedControl>
      </header>
      {note !== null && <p className="tamb-usage-chart__note">{note}</p>}
      {isStacked && chart.total <= 0 ? (
        <EmptyChart>{say(noUsage[windowOf(chart.unit)])}</EmptyChart>
      ) : (
        <BreakdownChart
          chart={chart}
          label={say(mode === 'bot' ? text.byBot : text.bySource)}
          isStacked={isStacked}
          nowMs={nowMs}
        />
      )}
    </div>
  );
}
