import { captureError } from '../../../../../platform/errorReports.ts';
import type { CodeLine, TokenizedCode, WorkerSession, WorkerSessionListener } from '../../tokenizer.ts';
import { sliceEnd } from '../sliceLexer.ts';
import type { RemoteLexer } from './lexingWorker.ts';

// A line is settled once a line break follows it. The lexer's state stands behind the settled lines, so code that
// still begins with them is lexed from there. One pass runs at a time, and the next takes the newest code.

/** Small, so that an answer is a short task for the page and blocks take turns. */
const SLICE_CHARACTERS = 8000;

export interface SessionDeps extends WorkerSessionListener {
  createLexer(): RemoteLexer;
  onLexed(code: string, lines: TokenizedCode): void;
}

export function openWorkerSession(deps: SessionDeps): WorkerSession {
  const begin = () => ({ lexer: deps.createLexer(), settledText: '', lines: [] as CodeLine[] });
  let progress = begin();
  let waiting: string | null = null;
  let phase: 'idle' | 'lexing' | 'closed' = 'idle';

  function restart() {
    progress.lexer.close();
    progress = begin();
  }

  function close() {
    phase = 'closed';
    progress.lexer.close();
  }

  function refuse() {
    if (phase === 'closed') return;
    close();
    deps.onRefusal();
  }

  async function lexPass(code: string): Promise<void> {
    if (!code.startsWith(progress.settledText)) restart();
    const { lexer, lines, settledText } = progress;
    const source = code.slice(settledText.length).split('\n');
    for (let from = 0, end; from < source.length; from = end) {
      end = sliceEnd(source, from, SLICE_CHARACTERS);
      const outcome = await lexer.lex(source.slice(from, end).join('\n'), end === source.length);
      if (phase === 'closed' || outcome.kind === 'refused') return refuse();
      if (outcome.kind === 'lost') {
        waiting ??= code;
        return restart();
      }
      deps.onLines(lines.length, outcome.lines);
      lines.push(...outcome.lines);
    }
    deps.onLexed(code, [...lines]);
    lines.pop();
    progress.settledText = code.slice(0, code.lastIndexOf('\n') + 1);
  }

  async function drain() {
    phase = 'lexing';
    for (let code; phase === 'lexing' && (code = waiting) !== null; ) {
      waiting = null;
      await lexPass(code);
    }
    if (phase === 'lexing') phase = 'idle';
  }

  return {
    close,
    update(code) {
      waiting = code;
      if (phase !== 'idle') return;
      drain().catch((error: unknown) => {
        captureError(error, { area: 'code-highlight', level: 'warning' });
        refuse();
      });
    },
  };
}
