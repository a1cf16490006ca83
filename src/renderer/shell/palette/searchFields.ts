import { shortWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { searchWords } from '../../../foundation/searchWords.ts';
import type { SearchFields } from '../../platform/search/textMatch.ts';
import type { PaletteItem } from './paletteItem.ts';

/** The texts by which a search finds an item. */
export function paletteItemSearchFields(item: PaletteItem): SearchFields {
  switch (item.kind) {
    case 'agent':
      return { label: item.display.name, keywords: item.display.subtitle ? [item.display.subtitle] : [] };
    case 'thread':
      return { label: item.task.name, keywords: item.task.description ? [item.task.description] : [] };
    case 'routine':
      return { label: item.automation.name, keywords: [item.schedule] };
    case 'command':
      return item.command;
    case 'plugin':
      return { label: item.plugin.displayName, keywords: [item.plugin.name, item.plugin.category] };
    case 'page':
      return { label: item.page.title, keywords: searchWords(item.page.title) };
    case 'message':
      return { label: item.match.snippet, keywords: searchWords(item.match.snippet) };
    case 'file':
      return { label: item.file.fileName, keywords: searchWords(item.file.fileName) };
    case 'link':
      return { label: shortWebAddress(item.link.url), keywords: searchWords(item.link.url) };
  }
}

/** A link goes by the title of its page, which its row reads. */
export const paletteItemLabel = (item: PaletteItem): string | null =>
  item.kind === 'link' ? null : paletteItemSearchFields(item).label;
