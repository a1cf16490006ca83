import type { OutputStream } from '../terminal.ts';
import type { CodePageState } from './fallbackEncoding.ts';

const CAP = 100;

export type DecodingBranch = 'utf8' | 'fallback';

function bucketOf(count: number): string {
  if (count < 2) return String(count);
  if (count < 10) return '2-9';
  return count < CAP ? '10-99' : '100+';
}

/** Measures how often output arrives damaged, and keeps nothing of it. */
export class ReplacementCharCounter {
  readonly #counts: Partial<Record<OutputStream, number>> = {};

  note(stream: OutputStream, text: string): void {
    if (text === '') return;
    let count = this.#counts[stream] ?? 0;
    for (let at = -1; count < CAP && (at = text.indexOf('\ufffd', at + 1)) >= 0; ) count++;
    this.#counts[stream] = count;
  }

  labels(branches: Record<OutputStream, DecodingBranch>, pages: CodePageState): Record<string, string>[] {
    return (['stdout', 'stderr'] as const).flatMap((stream) => {
      const count = this.#counts[stream];
      if (count === undefined) return [];
      return {
        detector: 'replacement_chars',
        outcome: count > 0 ? 'damaged' : 'clean',
        run_count: bucketOf(count),
        branch: branches[stream],
        stream,
        code_page: typeof pages === 'string' ? pages : `${pages.oemcp ?? 'none'}/${pages.acp ?? 'none'}`,
      };
    });
  }
}
