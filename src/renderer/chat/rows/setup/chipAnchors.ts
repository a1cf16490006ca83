import {
  isSetupSlotAwaiting,
  isSetupStep,
  type SetupChipKind,
  setupLineId,
  slotOf,
  type TeamSharedSetup,
} from '../../../../card-formats/teamSharedSetup.ts';

/** Place of a chip: where the event's row stood, after a line, or under another chip. */
export type ChipAnchor =
  { at: 'chip' } | { at: 'line'; entryId: string } | { at: 'card'; kind: SetupChipKind };

export interface ChipPlacement {
  kind: SetupChipKind;
  anchor: ChipAnchor;
}

/** A setup event as the transcript stores it. */
export interface SetupEntry {
  id: string;
  stored: TeamSharedSetup;
}

/** The set-up of a new team Bot has no lines of its own: it follows the Bot's greeting. */
export interface AwaitedEntry {
  entryId: string | null;
  isAwaited: boolean;
}

/** The lines that stand in for a slot with nothing to propose. */
const PASSING_LINES = new Map([
  ['skills', 'bridge'],
  ['memories', 'memories-none'],
] as const);

const CLOSING_STATUSES = ['applied', 'skipped'];

/** The settled slots in order, and the first that waits, once its line is there. */
export function setupChipAnchorsOf(
  { id, stored }: SetupEntry,
  seen: TeamSharedSetup,
  lineIds: ReadonlySet<string>,
  holdsFirstChip: boolean,
  awaited: AwaitedEntry,
): ChipPlacement[] {
  const present = (lineId: string) => (lineIds.has(lineId) ? lineId : null);
  const waitsForLine = (previous: SetupChipKind | null) => {
    if (seen.setup) return previous === null && holdsFirstChip && awaited.isAwaited;
    if (previous === null) return holdsFirstChip || seen.sequential === true;
    return stored.slots.some((slot) => slot.kind === previous && isSetupSlotAwaiting(slot));
  };

  const placements: ChipPlacement[] = [];
  let override: string | null = null;
  for (const slot of seen.slots) {
    if (!isSetupStep(slot)) {
      for (const [kind, suffix] of PASSING_LINES)
        if (kind === slot.kind) override = present(setupLineId(id, suffix)) ?? override;
      continue;
    }
    const previous = placements.at(-1)?.kind ?? null;
    const greeting = previous === null ? awaited.entryId : null;
    const line = seen.setup ? greeting : (override ?? present(setupLineId(id, previous ?? 'opener')));
    override = null;
    const isAwaiting = isSetupSlotAwaiting(slot);
    if (isAwaiting && line === null && waitsForLine(previous)) break;
    placements.push({ kind: slot.kind, anchor: anchorOf(line, previous) });
    if (isAwaiting) break;
  }
  return placements;
}

function anchorOf(line: string | null, previous: SetupChipKind | null): ChipAnchor {
  if (line !== null) return { at: 'line', entryId: line };
  return previous === null ? { at: 'chip' } : { at: 'card', kind: previous };
}

/** Once a setup has ended, only the chips that were talked about stay. */
export function keptSetupChipsOf(
  entry: SetupEntry,
  lineIds: ReadonlySet<string>,
  awaited: AwaitedEntry,
): ChipPlacement[] {
  const { id, stored } = entry;
  const isKept = (kind: SetupChipKind) => {
    const slot = slotOf(stored, kind);
    if (!stored.setup)
      return lineIds.has(setupLineId(id, kind)) || (kind === 'plugins' && slot?.already === true);
    if (!slot || isSetupSlotAwaiting(slot)) return false;
    return CLOSING_STATUSES.includes(slot.status) || stored.settledOnClose?.includes(kind) === false;
  };
  const all = setupChipAnchorsOf(entry, stored, lineIds, false, awaited);
  const keptAnchorOf = (anchor: ChipAnchor): ChipAnchor => {
    const dropped =
      anchor.at === 'card' && !isKept(anchor.kind) && all.find(({ kind }) => kind === anchor.kind);
    return dropped ? keptAnchorOf(dropped.anchor) : anchor;
  };
  return all
    .filter(({ kind }) => isKept(kind))
    .map(({ kind, anchor }) => ({ kind, anchor: keptAnchorOf(anchor) }));
}
