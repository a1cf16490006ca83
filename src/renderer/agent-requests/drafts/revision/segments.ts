import { type Alignment, equalEndsOf, type Token } from './alignWords.ts';

export interface Segment {
  op: 'same' | 'removed' | 'added';
  text: string;
}

type Run =
  { kind: 'same'; text: string; hasWords: boolean } | { kind: 'change'; removed: string; added: string };

/** Keeps two changes apart. Anything else without a word joins them into one mark. */
const SEPARATOR = /\n/;

export function segmentsOf({ head, tail, before, after, anchors }: Alignment): Segment[] {
  const runs: Run[] = [];

  function keep(tokens: readonly Token[]) {
    for (const { text, isWord } of tokens) {
      const last = runs.at(-1);
      if (last?.kind === 'same')
        Object.assign(last, { text: last.text + text, hasWords: last.hasWords || isWord });
      else runs.push({ kind: 'same', text, hasWords: isWord });
    }
  }

  function change(op: 'removed' | 'added', tokens: readonly Token[]) {
    if (tokens.length === 0) return;
    const [earlier, between] = [runs.at(-2), runs.at(-1)];
    if (
      earlier?.kind === 'change' &&
      between?.kind === 'same' &&
      !between.hasWords &&
      !SEPARATOR.test(between.text)
    ) {
      runs.pop();
      earlier.removed += between.text;
      earlier.added += between.text;
    }
    const text = tokens.map((token) => token.text).join('');
    const last = runs.at(-1);
    if (last?.kind === 'change') last[op] += text;
    else runs.push({ kind: 'change', removed: '', added: '', [op]: text });
  }

  /** Compares the text between two matched words. The spaces and punctuation at its ends are mostly unchanged. */
  function compare(old: Token[], now: Token[]) {
    const { leading, trailing } = equalEndsOf(old, now);
    keep(now.slice(0, leading));
    change('removed', old.slice(leading, old.length - trailing));
    change('added', now.slice(leading, now.length - trailing));
    keep(now.slice(now.length - trailing));
  }

  keep(head);
  let [i, j] = [0, 0];
  for (const [anchorBefore, anchorAfter] of anchors) {
    compare(before.slice(i, anchorBefore), after.slice(j, anchorAfter));
    [i, j] = [anchorBefore + 1, anchorAfter + 1];
    keep(after.slice(anchorAfter, j));
  }
  compare(before.slice(i), after.slice(j));
  keep(tail);

  return runs
    .flatMap((run): Segment[] =>
      run.kind === 'same'
        ? [{ op: 'same', text: run.text }]
        : [
            { op: 'removed', text: run.removed },
            { op: 'added', text: run.added },
          ],
    )
    .filter(({ text }) => text !== '');
}
