import type { FoundRow, RowWriter } from '../frame/rowWriter.ts';
import type { FrameInput, MeasuredVerification, MeasurementDefect } from '../frame/types.ts';
import { isInputInForce } from '../input/userInput.ts';
import { geometryRowById } from '../layout/rowGeometry.ts';
import { geometryRowOf, measuredPartOf } from '../layout/rowParts.ts';
import type {
  GeometryRow,
  MeasuredPart,
  RowPart,
  ScrollerConfig,
  SnapshotGeometry,
} from '../layout/types.ts';
import { unknownVariant } from '../unknownVariant.ts';
import { admitMeasuredValue, type ShrinkPolicy } from './measuredPart.ts';

export type VerificationOutcome =
  { kind: 'unchanged' | 'applied' } | { kind: 'defect'; defect: MeasurementDefect };

const shrinkPolicyOf = (row: GeometryRow): ShrinkPolicy =>
  row.presentation === 'placeholder' ? 'blocked-placeholder' : 'allowed';

/** Undefined when the sample was taken of other content or at another width. */
const verifiedPartOf = (row: GeometryRow, proposal: MeasuredVerification): RowPart | undefined =>
  row.revision === proposal.revision && row.epochId === proposal.epochId
    ? row.parts.find((part) => part.partId === proposal.partId)
    : undefined;

export function admitMeasuredVerification(
  writer: RowWriter,
  found: FoundRow | undefined,
  proposal: MeasuredVerification,
  driftTolerancePx: number,
): VerificationOutcome {
  const part = found && verifiedPartOf(found.row, proposal);
  if (!found || !part || part.kind === 'sibling-remainder') return { kind: 'unchanged' };
  const { index, row } = found;
  const { rowId, measuredPx, measurementOrder } = proposal;

  if (part.kind !== 'measured') {
    const deltaPx = measuredPx - part.heightPx;
    if (Math.abs(deltaPx) <= driftTolerancePx) return { kind: 'unchanged' };
    const tier = part.kind === 'text' ? 'computed' : 'declared';
    return { kind: 'defect', defect: { kind: 'prediction-miss', rowId, rowKind: row.kind, tier, deltaPx } };
  }

  const write = (next: MeasuredPart) =>
    writer.write(index, geometryRowOf(row, row.epochId, row.parts.with(row.parts.indexOf(part), next)));
  const admission = admitMeasuredValue(part, proposal, driftTolerancePx, shrinkPolicyOf(row));
  switch (admission.kind) {
    case 'applied':
    case 'ignored':
      write(admission.part);
      return { kind: admission.kind === 'applied' ? 'applied' : 'unchanged' };
    case 'rejected': {
      if (admission.reason === 'oscillation') {
        write(admission.part);
        return { kind: 'defect', defect: { kind: 'oscillation-terminated', rowId, rejectedPx: measuredPx } };
      }
      const { latestMeasurementOrder } = admission;
      return {
        kind: 'defect',
        defect: { kind: 'stale-measurement-rejected', rowId, measurementOrder, latestMeasurementOrder },
      };
    }
    default:
      return unknownVariant('measured admission', admission);
  }
}

interface HoldQuestion {
  input: FrameInput;
  isPinnedToBottom: boolean;
  config: ScrollerConfig;
  previous: SnapshotGeometry;
  row: GeometryRow;
  proposal: MeasuredVerification;
  holdTopPx: number;
}

/** A new height above the reader costs a write of the scroll position, which waits until their hand rests. */
export function mustHoldMeasurement(question: HoldQuestion): boolean {
  const { input, config, previous, row, proposal } = question;
  if (question.isPinnedToBottom || !isInputInForce(input, config.userInputWindowMs)) return false;

  const isCoasting = !input.isUserPointerDown;
  const isNearBottom =
    input.scrollTopPx + input.viewportHeightPx >= previous.totalSizePx - config.nearBottomThresholdPx;
  if (config.releaseHeldShrinkAtBottom && isCoasting && input.userScrollDir >= 0 && isNearBottom)
    return false;

  const part = verifiedPartOf(row, proposal);
  if (part?.kind !== 'measured') return false;
  const admission = admitMeasuredValue(part, proposal, config.driftTolerancePx, shrinkPolicyOf(row));
  const oldRow = geometryRowById(previous, row.rowId);
  const oldPart = oldRow && measuredPartOf(oldRow);
  const topPx = previous.offsetOf(row.rowId);
  if (admission.kind !== 'applied' || !oldRow || !oldPart || topPx === undefined) return false;

  const oldBottomPx = topPx + oldRow.heightPx;
  const newBottomPx = oldBottomPx + admission.part.committedPx - oldPart.committedPx;
  const bottomPx =
    config.releaseHeldShrinkAtCommittedBox && isCoasting ? Math.max(oldBottomPx, newBottomPx) : newBottomPx;
  return bottomPx <= question.holdTopPx + 1;
}
