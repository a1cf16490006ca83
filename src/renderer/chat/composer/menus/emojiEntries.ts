import {
  type EmojiCatalog,
  type EmojiEntry,
  searchEmojis,
} from '../../entry-views/emoji-picker/emojiCatalog.ts';
import { emojiOfEmoticon } from '../editor/emoticons.ts';

const MOST_ROWS = 24;

/** An exact match comes first, even an emoticon such as ":D"; then recently used emoji, then the nearest shortcodes. */
export function emojiEntriesOf(
  catalog: EmojiCatalog,
  query: string,
  recentIds: readonly string[],
): EmojiEntry[] {
  const exact = catalog.byName.get(emojiOfEmoticon(`:${query}`)?.id ?? query.toLowerCase());
  const found = searchEmojis(catalog, query, Infinity, recentIds);
  const recent = found.filter(({ id }) => recentIds.includes(id));
  const begun = found
    .filter(({ id }) => id.startsWith(query))
    .sort((one, other) => one.id.length - other.id.length);
  return [...new Set([...(exact ? [exact] : []), ...recent, ...begun, ...found])].slice(0, MOST_ROWS);
}
