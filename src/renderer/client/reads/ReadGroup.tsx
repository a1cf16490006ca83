import { type ReactNode, useMemo, useState } from 'react';
import type { ReadDefinition } from './readSource.ts';
import { settleRead } from './readSource.ts';
import type { ReadStatusRecord } from './readRows.ts';
import {
  ReadFailureStatus,
  ReadGroupContext,
  type ReadGroupFacts,
  ReadLoadingStatus,
} from './ReadStatusRows.tsx';

type Sections = readonly (readonly ReadStatusRecord[])[];

export interface ReadGroupProps extends ReadDefinition {
  sections: Sections;
  children: ReactNode;
}

/** Shows the failures of several sections of a screen in one row. */
export function ReadGroup({ name, copy, sections, children }: ReadGroupProps): ReactNode {
  const [wasGrouped, setWasGrouped] = useState(false);
  const isGrouped = staysGrouped(sections, wasGrouped);
  if (isGrouped !== wasGrouped) setWasGrouped(isGrouped);
  const facts = useMemo(
    () => summarizeReadGroup({ name, copy }, sections, isGrouped),
    [name, copy, sections, isGrouped],
  );
  return <ReadGroupContext value={facts}>{children}</ReadGroupContext>;
}

const hasFailed = (record: ReadStatusRecord) => !record.isLoading;

/** One failure speaks for itself. Once grouped, the row stays until nothing is pending any more. */
function staysGrouped(sections: Sections, wasGrouped: boolean): boolean {
  const failing = sections.filter((records) => records.some(hasFailed)).length;
  const isPending = sections.flat().some((record) => record.isLoading);
  return failing >= 2 || (isPending && (failing > 0 || wasGrouped));
}

function summarizeReadGroup(group: ReadDefinition, sections: Sections, isGrouped: boolean): ReadGroupFacts {
  const records = sections.flat();
  const nameOf = ({ view }: ReadStatusRecord) => settleRead(view.source).definition.name;
  const members = new Set(records.map(nameOf));
  if (!isGrouped) return { members, summarized: new Set(), status: null };

  const failed = records.filter(hasFailed);
  const failures = failed.flatMap(({ view }) => {
    const { state } = settleRead(view.source);
    return state.status === 'failed' ? [state.failure] : [];
  });
  const failure = failures.find(({ retry }) => retry) ?? failures[0];
  const status =
    failed.length < records.length || !failure ? (
      <ReadLoadingStatus name={group.name} size="row" reservesRetry />
    ) : (
      <ReadFailureStatus
        definition={group}
        size="row"
        failure={failure}
        retry={() => failed.forEach(({ view }) => view.source.retry())}
      />
    );
  return { members, summarized: members, status };
}
