import {
  currentStepOf,
  SETUP_LINE_PREFIX,
  setupChipId,
  setupLineId,
} from '../../../../card-formats/teamSharedSetup.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { isSentAs } from '../entryTraits.ts';
import { type ChipPlacement, keptSetupChipsOf, setupChipAnchorsOf } from './chipAnchors.ts';
import { type ReadWidgetStates, setupFlowPartsOf, setupOf } from './seenStatuses.ts';

type Entries = readonly TranscriptEntry[];

// The row model finds changes by identity, so an unchanged chip must stay the same object.
const copies = new WeakMap<TranscriptEntry, Map<string, TranscriptEntry>>();

function copyOf(event: TranscriptEntry, id: string, timestampMs = event.timestampMs): TranscriptEntry {
  const known = copies.get(event) ?? new Map<string, TranscriptEntry>();
  const key = `${id} ${timestampMs}`;
  const copy = known.get(key) ?? { ...event, id, ...(timestampMs !== undefined && { timestampMs }) };
  copies.set(event, known.set(key, copy));
  return copy;
}

/** Puts a setup's chips in the place of its event. The event of one that has ended follows as its summary. */
export function spliceSetupChips(
  rows: Entries,
  readWidgetStates: ReadWidgetStates,
  holdsFirstChip: boolean,
): Entries {
  const lines = rows.filter(({ id }) => id.startsWith(SETUP_LINE_PREFIX));
  const lineIds = new Set(lines.map(({ id }) => id));
  const replacements = new Map<TranscriptEntry, TranscriptEntry[]>();
  /** Chips by the id of the line or chip that they follow. */
  const followers = new Map<string, TranscriptEntry[]>();
  const follow = (id: string, row: TranscriptEntry) => followers.set(id, [...(followers.get(id) ?? []), row]);

  for (const [index, event] of rows.entries()) {
    const stored = setupOf(event);
    if (!stored) continue;
    const entry = { id: event.id, stored };
    const greeting = rows.slice(index).find((row) => isSentAs(row, 'text'));
    const awaited = { entryId: greeting?.id ?? null, isAwaited: !greeting };
    const place = (placements: readonly ChipPlacement[]) => {
      const inPlace: TranscriptEntry[] = [];
      replacements.set(event, inPlace);
      for (const { kind, anchor } of placements) {
        const line = anchor.at === 'line' ? lines.find(({ id }) => id === anchor.entryId) : undefined;
        const chip = copyOf(event, setupChipId(event.id, kind), line?.timestampMs);
        if (anchor.at === 'chip') inPlace.push(chip);
        else follow(anchor.at === 'line' ? anchor.entryId : setupChipId(event.id, anchor.kind), chip);
      }
    };

    if (currentStepOf(stored)) {
      const seen = setupFlowPartsOf(stored, readWidgetStates(event.id));
      place(setupChipAnchorsOf(entry, seen, lineIds, holdsFirstChip, awaited));
      continue;
    }
    const kept = keptSetupChipsOf(entry, lineIds, awaited);
    const lastLine = lines.findLast(({ id }) => id.startsWith(setupLineId(event.id, '')));
    const lastChip = stored.setup ? kept.at(-1) : undefined;
    const lastId = lastLine?.id ?? (lastChip && setupChipId(event.id, lastChip.kind));
    if (lastId === undefined) continue;
    place(kept);
    follow(lastId, copyOf(event, event.id, lastLine?.timestampMs));
  }
  if (replacements.size === 0) return rows;

  const withFollowers = (row: TranscriptEntry): TranscriptEntry[] => [
    row,
    ...(followers.get(row.id) ?? []).flatMap(withFollowers),
  ];
  return rows.flatMap((row) => (replacements.get(row) ?? [row]).flatMap(withFollowers));
}
