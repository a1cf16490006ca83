import type { LibraryPage } from '../../../contracts/host/library.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { type FoldedFields, foldFields, rankByQuery } from '../../platform/search/textMatch.ts';
import type { PaletteItem } from './paletteItem.ts';
import { paletteItemSearchFields } from './searchFields.ts';

/** Keyed by the Bot's row, which outlasts the palette and most changes of the roster. */
const foldedAgents = new WeakMap<AgentRow, { name: string; fields: FoldedFields }>();

/** There may be thousands, and each letter looks through all. */
const foldedPages = new WeakMap<LibraryPage, FoldedFields>();

function fieldsOf(item: PaletteItem): FoldedFields {
  if (item.kind === 'page') {
    const folded = foldedPages.get(item.page) ?? foldFields(paletteItemSearchFields(item));
    foldedPages.set(item.page, folded);
    return folded;
  }
  const known = item.kind === 'agent' && foldedAgents.get(item.agent);
  if (known && known.name === item.display.name) return known.fields;
  const fields = foldFields(paletteItemSearchFields(item));
  if (item.kind === 'agent') foldedAgents.set(item.agent, { name: item.display.name, fields });
  return fields;
}

export const matching = (items: readonly PaletteItem[], query: string) => rankByQuery(items, query, fieldsOf);
