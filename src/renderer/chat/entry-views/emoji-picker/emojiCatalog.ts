import type { CompactEmoji, MessagesDataset, ShortcodesDataset } from 'emojibase';

export interface EmojiData {
  locale: string;
  emojis: readonly CompactEmoji[];
  messages: Pick<MessagesDataset, 'groups'>;
  /** The first table that knows an emoji gives it its id. */
  shortcodeTables: readonly ShortcodesDataset[];
}

export interface EmojiEntry {
  /** The emoji's first shortcode, or its hexcode. */
  id: string;
  name: string;
  foldedName: string;
  native: string;
  shortcodes: readonly string[];
  /** All the words that find it, in lower case. */
  search: string;
}

export interface EmojiSection {
  id: string;
  label: string;
  emojis: readonly EmojiEntry[];
}

export interface EmojiCatalog {
  locale: string;
  categories: readonly EmojiSection[];
  /** All emoji, by each of their shortcodes and by id. */
  byName: ReadonlyMap<string, EmojiEntry>;
}

/** Bare skin tones and hair styles, which only modify other emoji. */
const EXCLUDED_GROUP = 'component';
const SEARCH_LIMIT = 96;

const capitalize = (label: string, locale: string) =>
  label.charAt(0).toLocaleUpperCase(locale) + label.slice(1);

/** The names are English whatever the locale, so the dotless i that Turkish lower-casing gives must find them. */
const fold = (words: string, locale: string) => words.toLocaleLowerCase(locale).replaceAll('ı', 'i');

/** The data appends a variation selector even where none is needed, and reactions are compared as texts. */
const nativeOf = (unicode: string) => unicode.replace(/^(\p{Emoji_Presentation})\uFE0F$/u, '$1');

function entryOf(record: CompactEmoji, tables: EmojiData['shortcodeTables']): EmojiEntry {
  const { hexcode, label, unicode, tags = [], emoticon = [] } = record;
  const shortcodes = [...new Set(tables.flatMap((table) => table[hexcode] ?? []))];
  const id = shortcodes[0] ?? hexcode;
  return {
    id,
    name: capitalize(label, 'en'),
    foldedName: fold(label, 'en'),
    native: nativeOf(unicode),
    shortcodes,
    search: [label, id, shortcodes, tags, emoticon].flat().join(' ').toLowerCase(),
  };
}

export function buildEmojiCatalog({ locale, emojis, messages, shortcodeTables }: EmojiData): EmojiCatalog {
  const buckets = Map.groupBy(emojis, ({ group }) => group);
  const categories = messages.groups.flatMap(({ key, order, message }) => {
    const records = buckets.get(order)?.flatMap((record) => [record, ...(record.skins ?? [])]);
    if (key === EXCLUDED_GROUP || !records) return [];
    const entries = records.map((record) => entryOf(record, shortcodeTables));
    return [{ id: key, label: capitalize(message, locale), emojis: entries }];
  });
  const all = categories.flatMap((category) => category.emojis);
  const byName = new Map([
    ...all.flatMap((entry) => entry.shortcodes.map((shortcode) => [shortcode, entry] as const)),
    // Last, so that an id wins over the same word among another emoji's shortcodes.
    ...all.map((entry) => [entry.id, entry] as const),
  ]);
  return { locale, categories, byName };
}

const startsWithQuery = ({ id, shortcodes, foldedName }: EmojiEntry, query: string) =>
  [id, foldedName, ...shortcodes].some((word) => word.startsWith(query)) || foldedName.includes(` ${query}`);

/** Matches at the start of a word come first. Within both groups, `ranking` goes before the catalog's order. */
export function searchEmojis(
  catalog: EmojiCatalog,
  typed: string,
  limit: number = SEARCH_LIMIT,
  ranking: readonly string[] = [],
): EmojiEntry[] {
  const query = fold(typed.trim(), catalog.locale);
  const best: EmojiEntry[] = [];
  const others: EmojiEntry[] = [];
  for (const { emojis } of catalog.categories)
    for (const entry of emojis)
      if (entry.search.includes(query)) (startsWithQuery(entry, query) ? best : others).push(entry);

  const ranks = new Map(ranking.map((id, rank) => [id, rank] as const).reverse());
  const rankOf = ({ id }: EmojiEntry) => ranks.get(id) ?? ranking.length;
  const byRank = (one: EmojiEntry, other: EmojiEntry) => rankOf(one) - rankOf(other);
  return [...best.sort(byRank), ...others.sort(byRank)].slice(0, limit);
}
