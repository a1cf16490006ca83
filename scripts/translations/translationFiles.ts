import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isUnknownRecord } from '../../src/foundation/validate/records.ts';
import { root } from '../build/root.ts';

export const translationsFolder = join(root, 'translations');

export interface Translation {
  locale: string;
  /** Relative to the folder of the translations. */
  file: string;
  /** See `keyOf`. */
  key: string;
  text: string;
}

/** A translation is stored under its English text, so a text that is reworded loses it, and is listed as missing. */
export const keyOf = ({ text, context }: { text: string; context: string }): string =>
  context === '' ? text : `${text} || ${context}`;

/** Reads the translations of all languages. An empty text waits for its translator. */
export function readTranslations(folder = translationsFolder): Translation[] {
  return globSync('*/*.json', { cwd: folder })
    .sort()
    .flatMap((file) => {
      const [locale = ''] = file.split('/');
      return entriesOf(join(folder, file)).map(([key, text]) => ({ locale, file, key, text }));
    })
    .filter(({ text }) => text !== '');
}

function entriesOf(path: string): [string, string][] {
  let record: unknown;
  try {
    record = JSON.parse(readFileSync(path, 'utf8'));
  } catch (cause) {
    throw new Error(`${path}: ${(cause as Error).message}`, { cause });
  }
  const entries = isUnknownRecord(record) ? Object.entries(record) : null;
  if (entries?.every((entry): entry is [string, string] => typeof entry[1] === 'string')) return entries;
  throw new Error(`${path} must be a JSON object whose values are texts`);
}
