import type { MeasuredVerification } from '../frame/types.ts';
import { geometryRowById } from '../layout/rowGeometry.ts';
import { hasSiblingRemainder, measuredPartOf, normalizePx, partsHeightPx } from '../layout/rowParts.ts';
import type { ModelState, SnapshotGeometry, VirtualRowModel } from '../layout/types.ts';
import type { Sampler } from './observedHeights.ts';
import type { MeasurementSource } from './rowElements.ts';

export interface MeasurementSample {
  rowId: string;
  revision: number;
  epochId: string;
  heightPx: number;
  measurementOrder: number;
  atMs: number;
  source: MeasurementSource;
}

export type CommitSource =
  | { kind: 'host'; epochId: string }
  | { kind: 'surface-fold'; epochId: string; samples: readonly MeasurementSample[] };

type Elements = ReadonlyMap<string, MeasurementSource>;

function verificationOf(
  row: VirtualRowModel,
  rowHeightPx: number,
  sample: MeasurementSample,
  provisional: boolean,
): MeasuredVerification | undefined {
  const part = measuredPartOf(row);
  if (!part) return undefined;
  const { rowId, revision, epochId, measurementOrder, atMs } = sample;
  const otherPartsPx = sample.source.kind === 'border-box' ? rowHeightPx - part.committedPx : 0;
  const measuredPx = normalizePx(sample.heightPx - otherPartsPx);
  return {
    kind: 'measured-verification',
    rowId,
    partId: part.partId,
    revision,
    epochId,
    measuredPx,
    measurementOrder,
    atMs,
    provisional,
  };
}

export function verificationFromSample(
  sample: MeasurementSample,
  model: VirtualRowModel | undefined,
  geometry: SnapshotGeometry,
  isSourceCurrent: boolean,
  epoch: { kind: 'incoming'; id: string } | { kind: 'committed' },
): MeasuredVerification | undefined {
  const row = geometryRowById(geometry, sample.rowId);
  if (!isSourceCurrent || model?.revision !== sample.revision || row?.revision !== sample.revision)
    return undefined;
  const isOfEpoch =
    epoch.kind === 'incoming'
      ? sample.epochId === epoch.id
      : sample.epochId === geometry.epoch.id && row.epochId === geometry.epoch.id;
  return isOfEpoch ? verificationOf(row, row.heightPx, sample, false) : undefined;
}

interface Sampling {
  previous: ModelState;
  next: ModelState;
  elements: Elements;
  epochChanged: boolean;
  measurementOrder: number;
  nowMs: number;
}

/** Gives revised rows their element's height in the frame of the revision, before any observation can. */
function sampleRevisedRows(rowIds: readonly string[], epochId: string, sampler: Sampler, sampling: Sampling) {
  const proposals: MeasuredVerification[] = [];
  const heightsByRowId = new Map<string, number>();
  let { measurementOrder } = sampling;
  for (const rowId of rowIds) {
    const model = sampling.next.modelsById.get(rowId);
    const source = sampling.elements.get(rowId);
    if (!model || !source || model.presentation === 'placeholder') continue;
    if (!sampling.epochChanged && sampling.previous.modelsById.get(rowId)?.revision === model.revision)
      continue;
    if (source.kind === 'border-box' && hasSiblingRemainder(model)) continue;
    const heightPx = sampler.readElementHeightPx(source.element) ?? 0;
    if (heightPx <= 0) continue;
    const { revision } = model;
    const sample = {
      rowId,
      revision,
      epochId,
      heightPx,
      measurementOrder: measurementOrder + 1,
      atMs: sampling.nowMs,
      source,
    };
    const proposal = verificationOf(model, partsHeightPx(model.parts), sample, sampler.provisional);
    if (!proposal) continue;
    measurementOrder++;
    proposals.push(proposal);
    heightsByRowId.set(rowId, heightPx);
  }
  return { proposals, heightsByRowId, measurementOrder };
}

interface Collection extends Sampling {
  source: CommitSource;
  geometry: SnapshotGeometry;
  sampler: Sampler | undefined;
  lastObservedHeightPx(element: Element): number | undefined;
}

/** Looks at mounted rows only, so its work doesn't grow with the list. */
export function collectVerificationProposals(collection: Collection) {
  const { source, previous, next, elements, sampler } = collection;
  const measuredRowsToReobserve = [...elements.keys()].flatMap((rowId) => {
    const model = next.modelsById.get(rowId);
    const isAffected = collection.epochChanged || model !== previous.modelsById.get(rowId);
    return model && isAffected && measuredPartOf(model) ? model : [];
  });

  const proposals = (source.kind === 'surface-fold' ? source.samples : []).flatMap((sample) => {
    const isCurrent = elements.get(sample.rowId) === sample.source;
    const model = next.modelsById.get(sample.rowId);
    return (
      verificationFromSample(sample, model, collection.geometry, isCurrent, {
        kind: 'incoming',
        id: source.epochId,
      }) ?? []
    );
  });
  const lacksProposal = ({ rowId }: VirtualRowModel) =>
    !proposals.some((proposal) => proposal.rowId === rowId);
  const unsampledIds = measuredRowsToReobserve.filter(lacksProposal).map(({ rowId }) => rowId);
  const sampled = sampler && sampleRevisedRows(unsampledIds, source.epochId, sampler, collection);
  proposals.push(...(sampled?.proposals ?? []));

  const isVerified = (model: VirtualRowModel) => {
    const readPx = sampled?.heightsByRowId.get(model.rowId);
    const element = elements.get(model.rowId)?.element;
    const observedPx = element && collection.lastObservedHeightPx(element);
    if (readPx === undefined || observedPx === undefined) return false;
    if (sampler?.provisional && measuredPartOf(model)?.policy.kind === 'monotonic-streaming') return false;
    return Math.abs(readPx - observedPx) <= next.config.driftTolerancePx;
  };
  const observeAgain = measuredRowsToReobserve
    .filter((model) =>
      source.kind === 'host'
        ? !isVerified(model)
        : lacksProposal(model) && model.presentation !== 'placeholder',
    )
    .map(({ rowId }) => rowId);
  return {
    proposals,
    measurementOrder: sampled?.measurementOrder ?? collection.measurementOrder,
    observeAgain,
  };
}
