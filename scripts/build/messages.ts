import { basename, join } from 'node:path';
import type { Plugin } from 'vite';
import type { CompiledMessage } from '../../src/foundation/messages/compiledMessage.ts';
import { compileMessage } from '../compileMessages.ts';
import { reviewLanguage } from '../translations/reviewLanguage.ts';
import { readTranslations, translationsFolder } from '../translations/translationFiles.ts';
import {
  definitionsIn,
  type EnglishText,
  idOf,
  messageFilesIn,
  messagesFileName,
  readEnglishTexts,
} from './englishTexts.ts';
import { type CatalogName, catalogNames, catalogsOf, readerOf } from './messageCatalogs.ts';
import { root } from './root.ts';

const call = 'defineMessages(';
const ENGLISH = new RegExp(`^messages:(${catalogNames.join('|')})$`);
const TRANSLATED = /^translations:(host|pages|commerce-kit)(?:\/([\w-]+))?$/;

/**
 * Puts ids in the place of the texts that a folder's `messages.ts` defines, and gives the English catalogs as
 * `messages:host`, `messages:shell` and so on. `translations:host`, `translations:pages` and `translations:commerce-kit` hold
 * a loader for each language that has translations.
 */
export function messages({ source = join(root, 'src'), translations = translationsFolder } = {}): Plugin {
  const filesOf = (isWanted: (catalog: CatalogName) => boolean) =>
    messageFilesIn(source).filter((file) => catalogsOf(file).some(isWanted));

  function translatedModule(reader: string, locale: string | undefined): string {
    const ofLocale = Map.groupBy(readTranslations(translations), (translation) => translation.locale);
    if (locale === undefined) {
      const loaders = [...ofLocale.keys()].map(
        (tag) => `'${tag}': () => import('translations:${reader}/${tag}')`,
      );
      return `export default { ${loaders.join(', ')} };`;
    }
    const english = readEnglishTexts(
      source,
      filesOf((catalog) => readerOf(catalog) === reader),
    );
    const { sound } = reviewLanguage(english, ofLocale.get(locale) ?? []);
    return catalogModule([...sound].map(([id, text]) => [id, compileMessage(text)]));
  }

  return {
    name: 'messages',
    enforce: 'pre',
    resolveId: (id) => (ENGLISH.test(id) || TRANSLATED.test(id) ? `\0${id}` : null),
    load(id) {
      if (!id.startsWith('\0')) return null;
      const [, reader, locale] = TRANSLATED.exec(id.slice(1)) ?? [];
      if (reader) return translatedModule(reader, locale);
      const [, name] = ENGLISH.exec(id.slice(1)) ?? [];
      if (!name) return null;
      const files = filesOf((catalog) => catalog === name);
      for (const file of files) this.addWatchFile(join(source, file));
      return catalogModule(readEnglishTexts(source, files).map(compileEnglish));
    },
    transform: {
      filter: { code: call },
      handler(code, id) {
        const definitions = /\.tsx?$/.test(id) ? definitionsIn(id, code) : [];
        if (definitions.length === 0) return null;
        if (basename(id) !== messagesFileName)
          this.error(`Texts are defined in a file called ${messagesFileName}`);
        let result = code;
        for (const { start, end, sources } of definitions.reverse()) {
          const ids = Object.entries(sources).map(([name, message]) => [name, idOf(message)]);
          result = `${result.slice(0, start)}(${JSON.stringify(Object.fromEntries(ids))})${result.slice(end)}`;
        }
        return { code: result, map: null };
      },
    },
  };
}

/** Engines read a long JSON text faster than the same record as code. */
const catalogModule = (entries: [string, CompiledMessage][]) =>
  `export default JSON.parse(${JSON.stringify(JSON.stringify(Object.fromEntries(entries)))});`;

function compileEnglish({ id, text, file }: EnglishText): [string, CompiledMessage] {
  try {
    return [id, compileMessage(text)];
  } catch (cause) {
    throw new Error(`${file}: "${text}" is no message: ${(cause as Error).message}`, { cause });
  }
}
