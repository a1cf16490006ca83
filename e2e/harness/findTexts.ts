import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isMissingPathError } from '../../src/foundation/errors/errorCause.ts';

/** The texts that some file below the folder holds, in either form in which a browser writes text, and where. */
export function findTexts(folder: string, texts: readonly string[]): [text: string, file: string][] {
  const forms = texts.flatMap((text) =>
    [Buffer.from(text), Buffer.from(text, 'utf16le')].map((form) => ({ text, form })),
  );
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) =>
    entry.isFile(),
  );
  return files.flatMap((entry) => {
    const path = join(entry.parentPath, entry.name);
    const content = contentOf(path);
    return forms
      .filter(({ form }) => content.includes(form))
      .map(({ text }): [string, string] => [text, path]);
  });
}

/** A running app replaces and removes files meanwhile. */
function contentOf(path: string): Buffer {
  try {
    return readFileSync(path);
  } catch (error) {
    if (isMissingPathError(error)) return Buffer.alloc(0);
    throw error;
  }
}
