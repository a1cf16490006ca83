import { decodeText } from '../../../foundation/model/files/decodeText.ts';
import { LONGEST_SKILL } from './skillLimits.ts';

/** A character takes up to three bytes. */
const MOST_BYTES = 3 * LONGEST_SKILL;

export interface ReadFile {
  path: string;
  content: string;
}

export type SkipReason = 'unsupported' | 'too-large' | 'empty' | 'too-many-skills';

export interface SkippedFile {
  path: string;
  reason: SkipReason;
}

/** What a Bot can read as text. */
export const TEXT_EXTENSIONS = [
  ...['md', 'markdown', 'txt', 'csv', 'tsv', 'json', 'yaml', 'yml'],
  ...['xml', 'html', 'toml', 'ini', 'log', 'rst'],
];

const extensionOf = (name: string) => /\.(\w+)$/.exec(name)?.[1]?.toLowerCase() ?? '';

/** A file that was picked with its folder brings its path. */
const pathOf = (file: File) => file.webkitRelativePath || file.name;

export async function readPickedFiles(files: readonly File[]) {
  const read: ReadFile[] = [];
  const skipped: SkippedFile[] = [];
  const readings = files.map(async (file): Promise<ReadFile | SkippedFile> => {
    const path = pathOf(file);
    if (!TEXT_EXTENSIONS.includes(extensionOf(file.name))) return { path, reason: 'unsupported' };
    if (file.size > MOST_BYTES) return { path, reason: 'too-large' };
    // A file that has gone since it was picked counts as empty.
    const content = await file.arrayBuffer().then(
      (buffer) => decodeText(new Uint8Array(buffer)),
      () => '',
    );
    return content.includes('\0') ? { path, reason: 'unsupported' } : { path, content };
  });
  for (const one of await Promise.all(readings)) {
    if ('reason' in one) skipped.push(one);
    else read.push(one);
  }
  return { read, skipped };
}
