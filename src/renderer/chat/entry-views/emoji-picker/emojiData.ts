import type { MessagesDataset } from 'emojibase';
import { type LazyModule, lazyModule } from '../../../platform/lazyModule.tsx';
import { buildEmojiCatalog, type EmojiCatalog, type EmojiData } from './emojiCatalog.ts';

const groupMessages = import.meta.glob<MessagesDataset>(
  '../../../../../node_modules/emojibase-data/*/messages.json',
  { import: 'default' },
);

function loadGroupMessages(locale: string): Promise<MessagesDataset> {
  const folder = locale === 'zh-TW' ? 'zh-hant' : locale.split('-')[0];
  const load = Object.entries(groupMessages).find(([path]) => path.endsWith(`/${folder}/messages.json`))?.[1];
  return load ? load() : import('emojibase-data/en/messages.json').then((file) => file.default);
}

export async function loadEmojiData(locale: string): Promise<EmojiData> {
  const [emojis, messages, ...tables] = await Promise.all([
    import('emojibase-data/en/compact.json'),
    loadGroupMessages(locale),
    import('emojibase-data/en/shortcodes/iamcal.json'),
    import('emojibase-data/en/shortcodes/emojibase.json'),
  ]);
  return { locale, emojis: emojis.default, messages, shortcodeTables: tables.map((table) => table.default) };
}

const catalogs = new Map<string, LazyModule<EmojiCatalog>>();

/** The picker and the composer share one catalog. Nothing is fetched before its `preload`. */
export function emojiCatalogFor(locale: string): LazyModule<EmojiCatalog> {
  const catalog = catalogs.get(locale) ?? lazyModule(() => loadEmojiData(locale).then(buildEmojiCatalog));
  catalogs.set(locale, catalog);
  return catalog;
}
