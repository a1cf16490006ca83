import type { RowWriter } from '../frame/rowWriter.ts';
import type { ContentRevision } from '../frame/types.ts';
import { geometryRowById } from '../layout/rowGeometry.ts';
import { measuredPartOf, partsHeightPx, validateParts } from '../layout/rowParts.ts';
import type { GeometryRow, RowPart, SnapshotGeometry, VirtualRowModel } from '../layout/types.ts';
import { hasMeasuredHeight, observationOf, rekeyMeasuredPolicy } from './measuredPart.ts';

type RowRecord = Pick<VirtualRowModel, 'rowId' | 'revision' | 'parts'>;

export type ContentRevisionOutcome =
  { kind: 'applied' } | { kind: 'held'; reason: 'awaiting-epoch' | 'stale-revision' };

const applied: ContentRevisionOutcome = { kind: 'applied' };

/** What was measured survives as the best guess, but at another width even streaming content may shrink. */
export function mergePartsAcrossEpochs(
  laidOut: readonly RowPart[],
  proposed: readonly RowPart[],
): readonly RowPart[] {
  const old = laidOut === proposed ? undefined : measuredPartOf({ parts: laidOut });
  if (!old || !hasMeasuredHeight(old.policy)) return proposed;
  const rekeyed = rekeyMeasuredPolicy(old.policy, observationOf(old.policy).measurementOrder);
  const policy =
    rekeyed.kind === 'monotonic-streaming' ? { ...rekeyed, awaitsConfirmation: true as const } : rekeyed;
  return proposed.map((part) =>
    part.kind === 'measured' && part.partId === old.partId
      ? { ...part, committedPx: old.committedPx, policy }
      : part,
  );
}

export function applyContentRevision(
  writer: RowWriter,
  proposal: ContentRevision,
  epochId: string,
): ContentRevisionOutcome {
  if (proposal.epochId !== epochId) return { kind: 'held', reason: 'awaiting-epoch' };
  const { rowId, revision, presentation, gapAfterPx, identity } = proposal;
  validateParts(rowId, proposal.parts);
  const found = writer.lookup(rowId);
  if (!found || revision < found.row.revision) return { kind: 'held', reason: 'stale-revision' };

  const { index, row } = found;
  if (revision === row.revision && row.epochId === epochId) {
    const isSame =
      row.parts === proposal.parts && row.presentation === presentation && row.gapAfterPx === gapAfterPx;
    return isSame ? applied : { kind: 'held', reason: 'stale-revision' };
  }
  const parts =
    revision === row.revision ? mergePartsAcrossEpochs(row.parts, proposal.parts) : proposal.parts;
  const heightPx = partsHeightPx(parts);
  writer.write(index, {
    rowId,
    kind: row.kind,
    revision,
    parts,
    presentation,
    gapAfterPx,
    identity,
    epochId,
    heightPx,
  });
  return applied;
}

export function withCarriedHeight<Row extends RowRecord>(record: Row, laidOut: GeometryRow | undefined): Row {
  if (!laidOut || laidOut.revision === record.revision) return record;
  const [old, fresh] = [measuredPartOf(laidOut), measuredPartOf(record)];
  if (!old || old.partId !== fresh?.partId) return record;
  if (!hasMeasuredHeight(old.policy) || old.committedPx === fresh.committedPx) return record;
  const carried = { ...fresh, estimatePx: old.committedPx, committedPx: old.committedPx };
  return { ...record, parts: record.parts.map((part) => (part === fresh ? carried : part)) };
}

/** A revised row starts from its measured height; falling back to the estimate would make it jump twice. */
export function carryCommittedHeights<Row extends RowRecord>(
  records: readonly Row[],
  geometry: SnapshotGeometry,
): readonly Row[] {
  const carried = records.map((record) => withCarriedHeight(record, geometryRowById(geometry, record.rowId)));
  return carried.some((record, index) => record !== records[index]) ? carried : records;
}
