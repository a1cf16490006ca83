import { CODE_LANGUAGES, type CODE_SURFACES } from '../../../../contracts/host/reportValues.ts';
import type { codeHighlightReport } from '../../../../contracts/host/telemetry/reports/codeAndDiagrams.ts';
import type { Reported } from '../../../../contracts/host/telemetry/reportShape.ts';
import { resolveLanguage } from '../tokenizers/highlights/languageAliases.ts';
import { splitLines } from '../tokenizers/plainTokenizer.ts';

export type CodeSurface = (typeof CODE_SURFACES)[number];
export type CodeHighlightReport = Reported<typeof codeHighlightReport>;

export interface TrackedBlock {
  surface: CodeSurface;
  code: string;
  language: string;
}

/** Its times are monotonic milliseconds. */
export interface CodeHighlightMount {
  block: TrackedBlock;
  tokenizer: 'highlights';
  language: CodeHighlightReport['language'];
  startedAt: number;
  coloredAt: number | null;
  sampleOneIn: CodeHighlightReport['sampleOneIn'];
}

const SAMPLE_ONE_IN = 100;

/** Null for a block that isn't sampled, or whose language isn't tracked. */
export function sampledMount(block: TrackedBlock, startedAt: number): CodeHighlightMount | null {
  const language = CODE_LANGUAGES.find((tracked) => tracked === resolveLanguage(block.language));
  if (!language || Math.random() * SAMPLE_ONE_IN >= 1) return null;
  return { block, tokenizer: 'highlights', language, startedAt, coloredAt: null, sampleOneIn: SAMPLE_ONE_IN };
}

function bucketOf<const Bound extends number>(
  value: number,
  bounds: readonly Bound[],
): `under-${Bound}` | 'more' {
  const bound = bounds.find((limit) => value < limit);
  return bound === undefined ? 'more' : `under-${bound}`;
}

export const reportOf = (
  mount: CodeHighlightMount,
  coloredAt: number,
  longestTaskMs: number | undefined,
): CodeHighlightReport => ({
  surface: mount.block.surface,
  tokenizer: mount.tokenizer,
  language: mount.language,
  charBucket: bucketOf(mount.block.code.length, [500, 2000, 10_000, 50_000]),
  lineBucket: bucketOf(splitLines(mount.block.code).length, [10, 50, 200, 1000]),
  firstColorMs: Math.round(coloredAt - mount.startedAt),
  ...(longestTaskMs !== undefined && { longestTaskMs: Math.round(longestTaskMs) }),
  sampleOneIn: mount.sampleOneIn,
});
