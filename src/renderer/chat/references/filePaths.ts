import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { extractFilePath } from '../../../foundation/model/links/referenceLinks.ts';

export type PathRun = { kind: 'text'; text: string } | { kind: 'path'; path: string; text: string };

const MOST_CHARACTERS = 4096;

/** Where Bots and people keep their files. */
const allowedRoots = ['/home/', '/Users/', '/workspace/', '/tmp/', '/mnt/', '/mivren/'];

/** Hidden files hold keys and settings; a pattern or a placeholder names no one file. */
const excluded = /\/\.|[*?<>{}$]/;

export function recognizeLocalFilePath(written: string): string | null {
  const text = written.trim();
  if (text.length > MOST_CHARACTERS) return null;
  const path = /^file:/i.test(text) ? extractFilePath(text) : text;
  if (!path?.startsWith('/') || /[\\\n\r]/.test(path) || path.includes('\0')) return null;
  const segments = path.split('/').slice(1);
  if (segments.length < 2 || segments.includes('') || excluded.test(path)) return null;
  const isAllowed = allowedRoots.some((root) => path.startsWith(root));
  return isAllowed && fileKindOf(path) !== 'unknown' ? path : null;
}

/** Within a longer text, a path begins a word and ends before a blank, a quote or a closing sign. */
const PATH_IN_TEXT = /(?<![^\s"'(=<[])(?:file:)?\/[^\s"'()<>[\],;:|]*/gi;

export function splitPathRuns(text: string): PathRun[] {
  const whole = text.trim().replace(/^(["'])(.*)\1$|^<(.*)>$/, '$2$3');
  const wholePath = recognizeLocalFilePath(whole);
  // Blanks may be part of a name, but not where a second path follows.
  if (wholePath !== null && !/\s\//.test(whole)) return [{ kind: 'path', path: wholePath, text: whole }];

  const runs: PathRun[] = [];
  let end = 0;
  for (const match of text.matchAll(PATH_IN_TEXT)) {
    const written = match[0].replace(/[.!]{1,3}$/, '');
    const path = recognizeLocalFilePath(written);
    if (path === null) continue;
    if (match.index > end) runs.push({ kind: 'text', text: text.slice(end, match.index) });
    runs.push({ kind: 'path', path, text: written });
    end = match.index + written.length;
  }
  if (end < text.length) runs.push({ kind: 'text', text: text.slice(end) });
  return runs;
}
