import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { type AgentRow, changeRow } from './agentRow.ts';
import type { AvatarCache } from './avatarCache.ts';
import { fieldChangedAt, isRestoredOnly, listedRowOf, type RowSources } from './listedRow.ts';
import type { RowLayer } from './rosterContext.ts';
import { indexRows, inRosterOrder } from './rosterRows.ts';

export interface FoldedRows {
  rows: readonly AgentRow[];
  agentsById: ReadonlyMap<string, AgentRow>;
  hasRestoredRows: boolean;
}

export interface FoldInputs {
  /** Ids of all Bots that some source has. */
  ids: readonly Iterable<string>[];
  sourcesOf(id: string): RowSources;
  isGone(row: AgentRow): boolean;
  layers: readonly RowLayer[];
}

/**
 * Folds the sources into the rows that screens see. Only a Bot whose sources changed is merged again; a row that
 * says the same stays the same object, and so does the list when all of its rows do.
 */
export interface RosterFold {
  fold(inputs: FoldInputs): FoldedRows;
  listedRow(id: string): AgentRow | undefined;
  changedAt(id: string, field: keyof AgentRow): number;
}

interface Merged {
  sources: RowSources;
  listed: AgentRow | undefined;
  /** The last pass that met the Bot. */
  pass: number;
}

const haveSameSources = (a: RowSources, b: RowSources) =>
  a.box === b.box &&
  a.server === b.server &&
  a.team === b.team &&
  a.seed === b.seed &&
  a.saved === b.saved &&
  a.activity === b.activity &&
  a.hidden === b.hidden &&
  a.hasBoxAnswered === b.hasBoxAnswered &&
  a.hasTeamAnswered === b.hasTeamAnswered &&
  a.serverState === b.serverState;

export function createRosterFold(avatars: AvatarCache): RosterFold {
  const merged = new Map<string, Merged>();
  let shown: Omit<FoldedRows, 'hasRestoredRows'> = { rows: [], agentsById: new Map() };
  let pass = 0;

  const withCachedAvatar = (row: AgentRow): AgentRow => {
    const { id, avatarVersion: version, avatarDataUrl: dataUrl } = row;
    const cached = avatars.get(id);
    if (version && dataUrl) avatars.remember(id, { version, dataUrl });
    else if (cached && cached.version === version) return changeRow(row, { avatarDataUrl: cached.dataUrl });
    else avatars.forget(id);
    return row;
  };

  const merge = (id: string, sources: RowSources): Merged => {
    const before = merged.get(id);
    if (before && haveSameSources(before.sources, sources)) return Object.assign(before, { pass });
    const listed = listedRowOf(sources);
    const next = { sources, listed: listed && withCachedAvatar(listed), pass };
    if (structuralEquals(next.listed, before?.listed)) next.listed = before?.listed;
    merged.set(id, next);
    return next;
  };

  return {
    listedRow: (id) => merged.get(id)?.listed,
    changedAt(id, field) {
      const bot = merged.get(id);
      return (bot && fieldChangedAt(bot.sources, field)) ?? bot?.listed?.updatedAt ?? 0;
    },
    fold({ ids, sourcesOf, isGone, layers }) {
      pass++;
      const rows: AgentRow[] = [];
      let hasChanged = false;
      let hasRestoredRows = false;
      for (const list of ids)
        for (const id of list) {
          if (merged.get(id)?.pass === pass) continue;
          const { listed, sources } = merge(id, sourcesOf(id));
          if (!listed || isGone(listed)) continue;
          let row = listed;
          for (const layer of layers) row = layer(row);
          const before = shown.agentsById.get(id);
          const isSame = before !== undefined && structuralEquals(before, row);
          rows.push(isSame ? before : row);
          hasChanged ||= !isSame;
          hasRestoredRows ||= isRestoredOnly(sources);
        }
      for (const [id, entry] of merged) if (entry.pass !== pass) merged.delete(id);
      if (hasChanged || rows.length !== shown.rows.length)
        shown = { rows: inRosterOrder(rows), agentsById: indexRows(rows) };
      return { ...shown, hasRestoredRows };
    },
  };
}
