import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { log } from '../../exec/log.ts';
import { spawnPromise } from '../../exec/runHelperProgram.ts';

const MOST_ATTEMPTS = 3;

export interface CodePages {
  oemcp?: number | undefined;
  acp?: number | undefined;
}
export type CodePageState = CodePages | 'pending' | 'none';

export interface FallbackEncoding {
  /** Name of the encoding, as `TextDecoder` knows it. */
  name: string;
  scriptCharacter: RegExp;
  doubleByte: boolean;
}

const single = (name: string, scriptCharacter: RegExp) => ({ name, scriptCharacter, doubleByte: false });
const double = (name: string) => ({
  name,
  scriptCharacter: /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Hangul}]/u,
  doubleByte: true,
});
const ACCENTED_LATIN = /[\u00c0-\u024f\u1e00-\u1eff]/;

const ENCODINGS: Record<number, FallbackEncoding> = {
  866: single('ibm866', /\p{sc=Cyrillic}/u),
  874: single('windows-874', /\p{sc=Thai}/u),
  932: double('shift_jis'),
  936: double('gbk'),
  949: double('euc-kr'),
  950: double('big5'),
  1251: single('windows-1251', /\p{sc=Cyrillic}/u),
  1253: single('windows-1253', /\p{sc=Greek}/u),
  1255: single('windows-1255', /\p{sc=Hebrew}/u),
  1256: single('windows-1256', /\p{sc=Arabic}/u),
  ...Object.fromEntries(
    [1250, 1252, 1254, 1257, 1258].map((page) => [page, single(`windows-${page}`, ACCENTED_LATIN)]),
  ),
};

type ReadCodePages = () => Promise<{ oemcp?: string | undefined; acp?: string | undefined }>;

export const readWindowsCodePages: ReadCodePages = async () => {
  const listing = await spawnPromise(
    'reg.exe',
    ['query', 'HKLM\\SYSTEM\\CurrentControlSet\\Control\\Nls\\CodePage'],
    { timeout: 5000 },
  );
  return {
    oemcp: /\bOEMCP\s+REG_SZ\s+(\d+)/.exec(listing)?.[1],
    acp: /\bACP\s+REG_SZ\s+(\d+)/.exec(listing)?.[1],
  };
};

export interface FallbackEncodingResolver {
  /** What is known so far. Asking also retries a failed read. */
  current(): FallbackEncoding | undefined;
  pages(): CodePageState;
  settled(): Promise<void>;
}

/** Console programs on Windows often write in the system's code page, whatever the shell has asked for. */
export function createFallbackEncodingResolver(
  platform: NodeJS.Platform,
  readCodePages: ReadCodePages,
): FallbackEncodingResolver {
  let known: { pages: CodePages; encoding: FallbackEncoding | undefined } | undefined;
  let reading: Promise<void> | undefined;
  let attempts = 0;
  const mayTryAgain = () => platform === 'win32' && !known && attempts < MOST_ATTEMPTS;

  async function read(attempt: number) {
    try {
      const found = await readCodePages();
      const pages = { oemcp: Number(found.oemcp) || undefined, acp: Number(found.acp) || undefined };
      known = { pages, encoding: ENCODINGS[pages.oemcp ?? 0] ?? ENCODINGS[pages.acp ?? 0] };
      log.info('Resolved the fallback encoding for shell output', {
        encoding: known.encoding?.name ?? 'none',
        oemcp: pages.oemcp ?? 'none',
        acp: pages.acp ?? 'none',
      });
    } catch (error) {
      log.warn('Could not read the Windows code pages; shell output stays UTF-8 only', {
        error: errorLogTag(error),
        attempt,
      });
    }
  }
  function current() {
    if (mayTryAgain()) reading ??= read(++attempts).finally(() => (reading = undefined));
    return known?.encoding;
  }

  current();
  return {
    current,
    pages: () => known?.pages ?? (reading || mayTryAgain() ? 'pending' : 'none'),
    settled: () => reading ?? Promise.resolve(),
  };
}
