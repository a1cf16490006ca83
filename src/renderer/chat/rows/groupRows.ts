import { entryKeyOf } from '../../client/entries/entryKey.ts';
import { isAgentComm, summarizeAgentComms } from './agentComms.ts';
import { collectAutomationChanges } from './automationChanges.ts';
import { attachmentKeyOf, isCloudAgentLaunch, isRoutineEvent } from './entryTraits.ts';
import { breakOf, type EntryRow, type TranscriptRow } from './transcriptRow.ts';

type Rows = readonly TranscriptRow[];
type Run = [EntryRow, ...EntryRow[]];

interface Grouping {
  /** Neighbours with the same key form a run. Null for a row that joins none. */
  keyOf(row: EntryRow): string | null;
  endsAtBreak?: boolean;
  /** An unread divider inside a run goes in front of its group, which then holds something unread. */
  spansDivider?: boolean;
  /** Null leaves the run as it is. */
  groupOf(run: Run): TranscriptRow | null;
}

function groupRuns(rows: Rows, { keyOf, endsAtBreak, spansDivider, groupOf }: Grouping): Rows {
  const grouped: TranscriptRow[] = [];
  for (let start = 0; start < rows.length; ) {
    const first = rows[start]!;
    const key = first.kind === 'entry' ? keyOf(first) : null;
    if (first.kind !== 'entry' || key === null) {
      grouped.push(first);
      start++;
      continue;
    }
    const run: Run = [first];
    let end = start + 1;
    for (let next = end; next < rows.length; next++) {
      const row = rows[next]!;
      if (spansDivider && row.kind === 'unread-divider') continue;
      if (row.kind !== 'entry' || keyOf(row) !== key || (endsAtBreak && row.precedingBreakEntry)) break;
      run.push(row);
      end = next + 1;
    }
    const members = rows.slice(start, end);
    const group = groupOf(run);
    for (const row of members) if (!group || row.kind === 'unread-divider') grouped.push(row);
    if (group) grouped.push(group);
    start = end;
  }
  return grouped;
}

const entriesOf = (run: Run) => run.map(({ entry }) => entry);
const headOf = ([first]: Run, suffix: string) => ({
  id: `${entryKeyOf(first.entry)}:${suffix}`,
  ...breakOf(first),
});

export const groupRoutineEvents = (rows: Rows): Rows =>
  groupRuns(rows, {
    keyOf: ({ entry }) => (isRoutineEvent(entry) ? '' : null),
    groupOf(run) {
      if (run.length < 2) return null;
      const entries = entriesOf(run).filter((entry) => entry.kind === 'event');
      const outcomes = collectAutomationChanges(entries);
      return { kind: 'routine-event-group', ...headOf(run, 'routine-events'), entries, outcomes };
    },
  });

export const groupAgentComms = (rows: Rows): Rows =>
  groupRuns(rows, {
    keyOf: ({ entry }) => (isAgentComm(entry) ? '' : null),
    spansDivider: true,
    groupOf(run) {
      const entries = entriesOf(run).filter((entry) => entry.kind === 'message');
      const summary = summarizeAgentComms(entries);
      return summary && { kind: 'agent-comm-group', ...headOf(run, 'agent-comm'), entries, summary };
    },
  });

export const groupAttachments = (rows: Rows): Rows =>
  groupRuns(rows, {
    keyOf: ({ entry }) => attachmentKeyOf(entry),
    endsAtBreak: true,
    groupOf: (run) =>
      run.length < 2
        ? null
        : { kind: 'attachment-group', ...headOf(run, 'attachment-group'), entries: entriesOf(run) },
  });

export const groupCloudAgentRuns = (rows: Rows): Rows =>
  groupRuns(rows, {
    keyOf: ({ entry }) =>
      entry.kind === 'send-message' && isCloudAgentLaunch(entry) ? (entry.author?.id ?? '') : null,
    groupOf: (run) =>
      run.length < 2
        ? null
        : { kind: 'cloud-agent-group', ...headOf(run, 'cloud-agents'), entries: entriesOf(run) },
  });
