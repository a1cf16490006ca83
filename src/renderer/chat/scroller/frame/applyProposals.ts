/*
 * Works a list of proposals into the previous rows and lays the result out again. The proposals
 * are taken in order through one row writer, so a later one sees what earlier ones wrote.
 * Measurements and content revisions that can't be applied yet come back as held, and rejected
 * measurements come back as defects. Scrolling is not decided here: the old viewport is carried
 * over and the wanted target is merely passed on.
 */
import { createRowGeometry } from '../layout/rowGeometry.ts';
import { hasSiblingRemainder } from '../layout/rowParts.ts';
import { resolveSiblingRemainders } from '../layout/siblingRemainders.ts';
import type { ModelState, SnapshotGeometry } from '../layout/types.ts';
import { isPinned } from '../layout/viewport.ts';
import { admitMeasuredVerification, mustHoldMeasurement } from '../measuring/admitMeasurement.ts';
import { applyContentRevision } from '../measuring/contentRevision.ts';
import { unknownVariant } from '../unknownVariant.ts';
import { createRowWriter } from './rowWriter.ts';
import type { ArrivalTarget, FrameInput, FrameProposal, FrameResult, MeasurementDefect } from './types.ts';

export interface AppliedProposals extends Pick<FrameResult, 'held' | 'defects' | 'rowHeightWrites'> {
  /** Laid out anew, still with the previous viewport. */
  geometry: SnapshotGeometry;
  intent: ArrivalTarget | undefined;
  wereRowsReplaced: boolean;
}

export function applyProposals(
  previous: SnapshotGeometry,
  { config, positions }: ModelState,
  proposals: readonly FrameProposal[],
  input: FrameInput,
): AppliedProposals {
  const writer = createRowWriter(previous.rows, positions);
  const held: FrameResult['held'][number][] = [];
  const defects: MeasurementDefect[] = [];
  // Any change of the range's length makes the browser drop a move of the dragged thumb.
  const holdTopPx = input.isUserPointerDown ? Infinity : input.scrollTopPx;
  const hold = {
    input,
    isPinnedToBottom: isPinned(previous),
    config,
    previous,
    holdTopPx,
  };
  // Both start from the previous layout and change as the loop runs. A content revision is thus
  // applied under the epoch set by any `epoch-change` before it in the list.
  let { epoch, hasSiblingRemainders } = previous;
  let intent: ArrivalTarget | undefined;
  let wereRowsReplaced = false;

  for (const proposal of proposals) {
    switch (proposal.kind) {
      case 'epoch-change':
        epoch = proposal.next;
        break;
      case 'rows-replaced':
        writer.replace(proposal.rows, proposal.changedFrom);
        // Only rows from `changedFrom` on are looked at, since those before it are already covered
        // by the flag. Within the loop the flag can only rise; it falls again when the remainders
        // are derived.
        hasSiblingRemainders ||= proposal.rows.slice(proposal.changedFrom).some(hasSiblingRemainder);
        wereRowsReplaced = true;
        break;
      case 'content-revision':
        if (applyContentRevision(writer, proposal, epoch.id).kind === 'held') held.push(proposal);
        hasSiblingRemainders ||= hasSiblingRemainder(proposal);
        break;
      case 'measured-verification': {
        const found = writer.lookup(proposal.rowId);
        // A measurement for an unknown row skips the hold and goes on to admission, which gets the
        // empty lookup and decides.
        if (found && mustHoldMeasurement({ ...hold, row: found.row, proposal })) {
          held.push(proposal);
          break;
        }
        const outcome = admitMeasuredVerification(writer, found, proposal, config.driftTolerancePx);
        if (outcome.kind === 'defect') defects.push(outcome.defect);
        break;
      }
      case 'scroll-intent':
        // With several intents in one frame, the last one wins.
        intent = proposal.target;
        break;
      default:
        unknownVariant('frame proposal', proposal);
    }
  }

  // Remainders cost a pass over all rows, which only a list that has some must pay.
  const mustDerive = hasSiblingRemainders && writer.rows() !== previous.rows;
  const rows = mustDerive ? resolveSiblingRemainders(writer.rows()) : writer.rows();
  const derived = mustDerive ? rows.filter(hasSiblingRemainder) : [];
  // Counted afresh over all rows, so the flag drops once the last row with a remainder has gone.
  if (mustDerive) hasSiblingRemainders = derived.length > 0;
  // Old offsets hold only up to the first changed row. They are not reused when the gap differs,
  // which moves nearly every row, or when remainders were derived, which may alter heights above
  // that point.
  const mayReuse = !mustDerive && config.gapPx === previous.defaultGapPx;
  const earlier = mayReuse ? { offsets: previous.offsets, changedFrom: writer.changedFrom() } : undefined;
  const geometry = {
    ...createRowGeometry(rows, config.gapPx, positions, earlier),
    rows,
    epoch,
    viewport: previous.viewport,
    hasSiblingRemainders,
  };
  // Derived heights are listed for the caller to write, since they come from the layout and not
  // from a measurement.
  const rowHeightWrites = derived.map(({ rowId, heightPx }) => ({ rowId, heightPx }));
  return { geometry, intent, wereRowsReplaced, held, defects, rowHeightWrites };
}
