import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { ThreadId } from '../transcript/transcriptKey.ts';
import type { OlderPageReport } from '../transcript/transcriptReports.ts';

type Report = ArgsOf<'reportTranscriptHistoryDepth'>;

interface Visit extends ThreadId {
  openedAt: number;
  pages: Record<OlderPageReport['trigger'], number>;
  olderRows: number;
  failedReads: number;
  reachedStart: boolean;
  oldestTimestampMs: number | null;
}

/** How far back people read while they are in a conversation. */
export function createVisitMetrics({
  clock,
  hasOlderHistory,
  harnessOf,
  report,
}: {
  clock: Clock;
  hasOlderHistory(thread: ThreadId): boolean;
  harnessOf(agentId: string): Report['harness'];
  report(visit: Report): void;
}) {
  let visit: Visit | null = null;

  const tell = () => {
    if (!visit) return;
    const { agentId, pages, olderRows, failedReads, reachedStart, oldestTimestampMs, openedAt } = visit;
    const pageCount = pages.scroll + pages.library + pages.reveal;
    if (pageCount + failedReads === 0 && !hasOlderHistory(visit)) return;
    report({
      agentId,
      harness: harnessOf(agentId),
      scrollPages: pages.scroll,
      libraryPages: pages.library,
      revealPages: pages.reveal,
      olderRows,
      failedReads,
      reachedStart,
      oldestAgeMinutes:
        oldestTimestampMs === null
          ? null
          : Math.max(0, Math.floor((clock.now() - oldestTimestampMs) / MINUTE_MS)),
      visitSeconds: Math.max(0, Math.floor((clock.monotonicNow() - openedAt) / 1000)),
    });
  };
  const isOf = (thread: ThreadId | null) =>
    visit?.agentId === thread?.agentId && visit?.sessionId === thread?.sessionId;
  const begin = (thread: ThreadId | null) => {
    tell();
    visit = thread && {
      agentId: thread.agentId,
      sessionId: thread.sessionId,
      openedAt: clock.monotonicNow(),
      pages: { scroll: 0, library: 0, reveal: 0 },
      olderRows: 0,
      failedReads: 0,
      reachedStart: false,
      oldestTimestampMs: null,
    };
  };

  return {
    /** Null: the user is in no conversation. */
    follow(thread: ThreadId | null) {
      if (!isOf(thread)) begin(thread);
    },
    /** Tells of the visit so far. What comes after counts as another one. */
    flush: () => begin(visit),
    noteOlderPage(page: OlderPageReport) {
      if (!visit || !isOf(page)) return;
      if (page.outcome === 'failed') {
        visit.failedReads++;
        return;
      }
      visit.pages[page.trigger]++;
      visit.olderRows += page.rows;
      visit.reachedStart ||= page.isHistoryExhausted;
      if (page.oldestTimestampMs !== null)
        visit.oldestTimestampMs = Math.min(visit.oldestTimestampMs ?? Infinity, page.oldestTimestampMs);
    },
    dispose() {
      tell();
      visit = null;
    },
  };
}
