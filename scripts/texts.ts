// For translators; see translations/README.md.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isSupportedLocaleTag } from '../src/foundation/model/settings/locales.ts';
import { readEnglishTexts } from './build/englishTexts.ts';
import { catalogNames, catalogsOf, readers } from './build/messageCatalogs.ts';
import { buildFolder, root } from './build/root.ts';
import { runScript } from './system/problem.ts';
import { coverageOf } from './translations/coverage.ts';
import { reviewerOf } from './translations/reviewLanguage.ts';
import { keyOf, readTranslations } from './translations/translationFiles.ts';

const USAGE = 'Usage: npm run texts english | check | status LANGUAGE | missing LANGUAGE [FOLDER…]';

const english = readEnglishTexts(join(root, 'src'));
const review = reviewerOf(english);
const translationsOf = () => Map.groupBy(readTranslations(), ({ locale }) => locale);
const reviewOf = (locale: string) => review(translationsOf().get(locale) ?? []);
const asJson = (entries: [string, unknown][]) => JSON.stringify(Object.fromEntries(entries), null, 2);

/** Writes the English catalogs out, by id. */
function writeEnglish(): void {
  const folder = join(buildFolder, 'texts');
  mkdirSync(folder, { recursive: true });
  for (const name of catalogNames) {
    const texts = english.filter(({ file }) => catalogsOf(file).includes(name));
    writeFileSync(join(folder, `${name}.json`), `${asJson(texts.map(({ id, ...text }) => [id, text]))}\n`);
  }
  console.log(`The English catalogs are in ${folder}`);
}

/** Refuses what would show something wrong, and a language too few of whose texts are there. */
function check(): boolean {
  const reviews = [...translationsOf()].map(([locale, translations]) => ({
    locale,
    ...review(translations),
  }));
  const faults = reviews.flatMap(({ locale, faults }) =>
    isSupportedLocaleTag(locale) ? faults : `${locale}/ isn’t a language of the app`,
  );
  const gaps = readers.flatMap((reader) => {
    const coverage = coverageOf(reader, english);
    return reviews.flatMap(({ locale, sound }) => {
      const found = coverage((id) => sound.has(id));
      return found.missing > 0 ? { ...found, line: `${locale} (${found.missing} in ${reader})` } : [];
    });
  });
  const { few = [], many = [] } = Object.groupBy(gaps, ({ isSpoken }) => (isSpoken ? 'few' : 'many'));
  const stale = reviews.flatMap((one) => one.stale);
  console.log(
    [
      `${reviews.length} languages, ${stale.length} stale texts`,
      ...(few.length > 0 ? [`In English until translated: ${few.map(({ line }) => line).join(', ')}`] : []),
      ...faults,
      ...many.map(({ line }) => `Too many texts are missing: ${line}`),
    ].join('\n'),
  );
  return faults.length + many.length === 0;
}

function printStatus(locale: string): void {
  const { missing, stale } = reviewOf(locale);
  for (const [folder, texts] of Map.groupBy(missing, ({ file }) => dirname(file)))
    console.log(`missing ${String(texts.length).padStart(4)}  ${folder}`);
  for (const { file, key } of stale) console.log(`stale  ${file}: ${JSON.stringify(key)}`);
  if (missing.length + stale.length === 0) console.log('Nothing is missing.');
}

/** In the form of a translation file, ready to be filled in. */
function printMissing(locale: string, folders: string[]): void {
  const isWanted = (file: string) =>
    folders.length === 0 || folders.some((folder) => file.startsWith(join(folder, '/')));
  const texts = reviewOf(locale).missing.filter(({ file }) => isWanted(file));
  console.log(asJson(texts.map((text) => [keyOf(text), ''])));
}

await runScript(async () => {
  const [command, locale, ...folders] = process.argv.slice(2);
  if (command === 'check') return check() ? 0 : 1;
  if (command === 'english') writeEnglish();
  else if (command === 'status' && isSupportedLocaleTag(locale)) printStatus(locale);
  else if (command === 'missing' && isSupportedLocaleTag(locale)) printMissing(locale, folders);
  else {
    console.error(USAGE);
    return 1;
  }
  return 0;
});
