import { basename, join, relative } from 'node:path';
import type { Plugin } from 'vite';
import type { CompiledMessage } from '../../src/foundation/messages/compiledMessage.ts';
import { localeDirectionOf } from '../../src/foundation/model/settings/locales.ts';
import { compileMessage } from './compileMessages.ts';
import { isTranslatedEnough } from '../translations/coverage.ts';
import { type LanguageReview, reviewerOf } from '../translations/reviewLanguage.ts';
import { readTranslations, type Translation, translationsFolder } from '../translations/translationFiles.ts';
import {
  definitionsIn,
  type EnglishText,
  idOf,
  messageFilesIn,
  messagesFileName,
  readEnglishTexts,
  textsOf,
} from './englishTexts.ts';
import { readersOf } from './messageCatalogs.ts';
import { root } from './root.ts';

const call = 'defineMessages(';
const inPages = join(root, 'src/foundation/messages/pageTexts.ts');
const ENGLISH = /^messages:(host|commerce-kit)$/;
const LANGUAGES = 'languages:pages';
const TRANSLATED = /^translations:(host|pages|commerce-kit)(?:\/([\w-]+))?$/;

/**
 * Puts ids in the place of the texts that a folder's `messages.ts` defines. In pages, that file brings its English
 * texts along, so that a feature's texts load with the feature. The others come as catalogs: `messages:host` and
 * `messages:commerce-kit`. `translations:host`, `translations:pages` and `translations:commerce-kit` hold a loader for
 * each language that has nearly all of their texts. `languages:pages` lists those that pages speak.
 */
export function messages({
  source = join(root, 'src'),
  translations = translationsFolder,
  isForPages = true,
} = {}): Plugin {
  const filesOf = (reader: string) =>
    messageFilesIn(source).filter((file) => readersOf(file).some((one) => one === reader));

  const reviews = new Map<string, ReadonlyMap<string, LanguageReview>>();
  let ofLocale: Map<string, Translation[]> | undefined;
  const forgetReviews = () => {
    reviews.clear();
    ofLocale = undefined;
  };

  /** By language. Each module of translations asks for them, and they take long to make. */
  function reviewsOf(reader: string): ReadonlyMap<string, LanguageReview> {
    const known = reviews.get(reader);
    if (known) return known;
    const review = reviewerOf(readEnglishTexts(source, filesOf(reader)));
    ofLocale ??= Map.groupBy(readTranslations(translations), ({ locale }) => locale);
    const made = new Map([...ofLocale].map(([locale, texts]) => [locale, review(texts)]));
    reviews.set(reader, made);
    return made;
  }

  /** Texts that a language lacks show in English. */
  const languagesOf = (reader: string): string[] =>
    [...reviewsOf(reader)]
      .filter(([, { sound, missing }]) => isTranslatedEnough(sound.size, missing.length))
      .map(([locale]) => locale);

  function loadersModule(reader: string): string {
    const loaders = languagesOf(reader).map(
      (tag) => `'${tag}': () => import('translations:${reader}/${tag}')`,
    );
    return `export default { ${loaders.join(', ')} };`;
  }

  function translatedModule(reader: string, locale: string): string {
    const sound = reviewsOf(reader).get(locale)?.sound ?? [];
    return catalogModule(
      [...sound].map(([id, text]) => [id, compileMessage(withOwnDirection(text, locale))]),
    );
  }

  return {
    name: 'messages',
    enforce: 'pre',
    buildStart: forgetReviews,
    watchChange: forgetReviews,
    resolveId: (id) => (ENGLISH.test(id) || TRANSLATED.test(id) || id === LANGUAGES ? `\0${id}` : null),
    load(id) {
      if (!id.startsWith('\0')) return null;
      if (id === `\0${LANGUAGES}`) return `export default ${JSON.stringify(languagesOf('pages'))};`;
      const [, reader, locale] = TRANSLATED.exec(id.slice(1)) ?? [];
      if (reader && locale) return translatedModule(reader, locale);
      if (reader) return loadersModule(reader);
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
          this.error(`defineMessages may only be called in a file named ${messagesFileName}`);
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

/**
 * Where a text's first letters give its direction, a name at the beginning would turn an Arabic sentence round. An
 * invisible mark before it gives the right direction.
 */
function withOwnDirection(text: string, locale: string): string {
  const isOwnLetter = (letter: string) => /\p{Script=Arabic}|\p{Script=Hebrew}/u.test(letter);
  const [first = ''] = /[\p{L}{<]/u.exec(text) ?? [];
  const isTurned = localeDirectionOf(locale) === 'rtl' && isOwnLetter(text) && !isOwnLetter(first);
  return isTurned ? `\u200f${text}` : text;
}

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
    throw new Error(`${file}: "${text}" isn’t a valid message: ${(cause as Error).message}`, { cause });
  }
}
