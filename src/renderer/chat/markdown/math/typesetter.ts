import katex from 'katex';
import 'katex/dist/katex.min.css';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { createTaskBoundaryPolicy } from '../../../../foundation/timing/taskBoundary.ts';

const nextTask = createTaskBoundaryPolicy({ name: 'formula-typesetting' });

export type Typesetting =
  | { kind: 'typeset'; html: string }
  /** The text is no formula, or one that would take too long. */
  | { kind: 'refused' }
  /** This task has typeset enough; ask again in another. */
  | { kind: 'postponed' };

const MOST_CHARACTERS = 3000;
const MOST_BRACE_LEVELS = 20;
const MOST_CACHED = 2000;
const MS_PER_TASK = 25;

/** Macros multiply their text, and a column count is looped over. */
const UNBOUNDED =
  /\\(?:[gex]?def|let|futurelet|global|(?:re)?newcommand|providecommand)(?![a-z])|\\[a-z]*@|(?<!\\end\{)align(?:ed)?at\*?\}(?!\{\d\})/i;

/** These would need trust, and be drawn as a red error without it. */
const UNTRUSTED = /\\(?:href|url|includegraphics|html)/;

const known = new Map<string, Typesetting>();
let spentMs = 0;

function braceLevelsOf(source: string): number {
  let level = 0;
  let deepest = 0;
  for (const character of source) {
    if (character === '{') deepest = Math.max(deepest, ++level);
    else if (character === '}') level = Math.max(0, level - 1);
  }
  return deepest;
}

function typesetNow(source: string, displayMode: boolean): Typesetting {
  if (
    source.length > MOST_CHARACTERS ||
    UNBOUNDED.test(source) ||
    UNTRUSTED.test(source) ||
    braceLevelsOf(source) > MOST_BRACE_LEVELS
  )
    return { kind: 'refused' };
  // Without trust, no command makes a link, an image, a class or a style.
  const options = { displayMode, trust: false, strict: false, maxSize: 10, maxExpand: 500 };
  const result = attemptSync(() => katex.renderToString(source, options));
  return result.ok ? { kind: 'typeset', html: result.value } : { kind: 'refused' };
}

export function typeset(source: string, isDisplay: boolean): Typesetting {
  const key = `${Number(isDisplay)}${source}`;
  const cached = known.get(key);
  if (spentMs >= MS_PER_TASK) return { kind: 'postponed' };
  if (spentMs === 0) nextTask.arm(() => (spentMs = 0));

  const startMs = performance.now();
  const result = cached ?? typesetNow(source, isDisplay);
  // The page's work on the markup counts too, even for a cached formula.
  spentMs += performance.now() - startMs + (result.kind === 'typeset' ? result.html.length / 20_000 : 0.01);
  if (known.size >= MOST_CACHED) known.clear();
  known.set(key, result);
  return result;
}
