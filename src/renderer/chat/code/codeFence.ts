import { recognizeLocalFilePath } from '../references/filePaths.ts';

/** What the info text of a fence says about a file. */
export type CodeFenceReference = { language: string; filePath: string; clickable: boolean } & (
  | { startLine: number; endLine: number }
  | { startLine?: undefined; endLine?: undefined }
);

const lineNumberOf = (part = '') => (/^[1-9]\d{0,8}$/.test(part) ? Number(part) : null);

function rangeOf(parts: readonly string[]): { startLine: number; endLine: number } | null {
  const [startLine, endLine] = [lineNumberOf(parts[0]), lineNumberOf(parts[1])];
  return parts.length === 2 && startLine !== null && endLine !== null ? { startLine, endLine } : null;
}

/** Most extensions are a language's name or alias already. */
const languageByExtension = new Map(
  Object.entries({
    h: 'c',
    cc: 'cpp',
    cxx: 'cpp',
    hpp: 'cpp',
    htm: 'html',
    svg: 'xml',
    pl: 'perl',
    patch: 'diff',
  }),
);

export function languageOfPath(filePath: string): string {
  const extension =
    filePath
      .split(/[/\\.]/)
      .at(-1)
      ?.toLowerCase() ?? '';
  return languageByExtension.get(extension) ?? extension;
}

const readPath = (filePath: string) => ({
  filePath,
  language: languageOfPath(filePath),
  clickable: recognizeLocalFilePath(filePath) !== null,
});

/** `12:40:src/main.py` or `py:12-40:src/main.py` */
function parseThreePartFence(parts: readonly string[]): CodeFenceReference | null {
  const [first = '', second = '', path = ''] = parts.map((part) => part.trim());
  const bare = rangeOf([first, second]);
  if (bare) return { ...readPath(path), ...bare };
  const range = rangeOf(second.split('-'));
  return range && { ...readPath(path), language: first, ...range };
}

/** `12-40:src/main.py`, `12:src/main.py` or `py:src/main.py` */
function parseTwoPartFence(parts: readonly string[]): CodeFenceReference {
  const [first = '', path = ''] = parts.map((part) => part.trim());
  const range = rangeOf(first.split('-')) ?? rangeOf([first, first]);
  return range ? { ...readPath(path), ...range } : { ...readPath(path), language: first };
}

export interface FenceInfo {
  /** The code's language in lower case; empty when the fence names none. */
  language: string;
  reference: CodeFenceReference | null;
}

const MOST_INFO_CHARACTERS = 500;

export function readFenceInfo(written: string): FenceInfo {
  const info = written.slice(0, MOST_INFO_CHARACTERS).trim();
  const [word = ''] = info.split(/\s/, 1);
  // A colon among the options behind a language names no file.
  const parts = word.includes(':') ? info.split(':') : [];
  const reference =
    parts.length === 3 ? parseThreePartFence(parts) : parts.length === 2 ? parseTwoPartFence(parts) : null;
  return { language: (reference?.language ?? word.replace(/:.*/, '')).toLowerCase(), reference };
}
