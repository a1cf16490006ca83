import { basename, join, relative } from 'node:path';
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
  textsOf,
} from './englishTexts.ts';
import { catalogsOf, readerOf } from './messageCatalogs.ts';
import { root } from './root.ts';

const call = 'defineMessages(';
const inPages = join(root, 'src/foundation/messages/pageTexts.ts');
const ENGLISH = /^messages:(host|commerce-kit)$/;
const TRANSLATED = /^translations:(host|pages|commerce-kit)(?:\/([\w-]+))?$/;

/**
 * Puts ids in the place of the texts that a folder's `messages.ts` defines. In pages that file brings its English texts
 * along, so that a feature's load with the feature. The others come as catalogs: `messages:host` and
 * `messages:commerce-kit`. `translations:host`, `translations:pages` and `translations:commerce-kit` hold a loader for
 * each language that has translations.
 */
export function messages({
  source = join(root, 'src'),
  translations = translationsFolder,
  isForPages = true,
} = {}): Plugin {
  const filesOf = (reader: string) =>
    messageFilesIn(source).filter((file) => readersOf(file).some((one) => one === reader));

  function translatedModule(reader: string, locale: string | undefined): string {
    const ofLocale = Map.groupBy(readTranslations(translations), (translation) => translation.locale);
    if (locale === undefined) {
      const loaders = [...ofLocale.keys()].map(
        (tag) => `'${tag}': () => import('translations:${reader}/${tag}')`,
      );
      return `export default { ${loaders.join(', ')} };`;
    }
    const english = readEnglishTexts(source, filesOf(reader));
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
      const files = filesOf(name);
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
        const isShown = isForPages && readersOf(relative(source, id)).includes('pages');
        const texts = definitions.flatMap(({ sources }) => textsOf(sources, id)).map(compileEnglish);
        let result = code;
        for (const { start, end, sources } of definitions.reverse()) {
          const ids = Object.entries(sources).map(([name, message]) => [name, idOf(message)]);
          result = `${result.slice(0, start)}(${JSON.stringify(Object.fromEntries(ids))})${result.slice(end)}`;
        }
        if (isShown) result = `${bring(texts)}${result}`;
        return { code: result, map: null };
      },
    },
  };
}

const readersOf = (file: string) => catalogsOf(file).map(readerOf);

/** Engines read a long JSON text faster than the same record as code. */
const recordOf = (entries: [string, CompiledMessage][]) =>
  `JSON.parse(${JSON.stringify(JSON.stringify(Object.fromEntries(entries)))})`;

const catalogModule = (entries: [string, CompiledMessage][]) => `export default ${recordOf(entries)};`;

const bring = (entries: [string, CompiledMessage][]) =>
  `import { addPageTexts } from ${JSON.stringify(inPages)}; addPageTexts(${recordOf(entries)});`;

function compileEnglish({ id, text, file }: EnglishText): [string, CompiledMessage] {
  try {
    return [id, compileMessage(text)];
  } catch (cause) {
    throw new Error(`${file}: "${text}" is no message: ${(cause as Error).message}`, { cause });
  }
}
