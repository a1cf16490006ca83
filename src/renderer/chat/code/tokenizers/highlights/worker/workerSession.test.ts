import { expect, test } from 'vitest';
import { createManualClock } from '../../../../../../foundation/timing/testing/manualClock.ts';
import { createShownLines } from '../../../shownLines.ts';
import { textOfLine } from '../../plainTokenizer.ts';
import { highlightsCodeTokenizer } from '../highlightsTokenizer.ts';
import { createLexingService } from './lexingService.ts';
import { createLexingWorker } from './lexingWorker.ts';
import type { WorkerPort, WorkerReply } from './protocol.ts';
import { openWorkerSession } from './workerSession.ts';

/** The real service behind a port; it never answers a slice that says "hang". */
function openBench() {
  const clock = createManualClock();
  const slices: string[] = [];
  const worker = createLexingWorker((): WorkerPort => {
    let listen: ((event: { data: WorkerReply }) => void) | undefined;
    const serve = createLexingService((data) => listen?.({ data }));
    return {
      addEventListener(type, listener) {
        if (type === 'message') listen = listener;
      },
      postMessage(request) {
        if (request.kind === 'lex') slices.push(request.slice);
        if (request.kind !== 'lex' || request.slice !== 'hang') serve(request);
      },
      terminate() {},
    };
  }, clock);

  function openBlock(language: string) {
    const shown = createShownLines();
    let outcome = Promise.withResolvers<'lexed' | 'refused'>();
    const session = openWorkerSession({
      createLexer: () => worker.lexerFor(language),
      onLines: (from, lines) => void shown.colour(from, lines),
      onLexed: () => outcome.resolve('lexed'),
      onRefusal: () => outcome.resolve('refused'),
    });
    return async (code: string) => {
      outcome = Promise.withResolvers();
      const before = shown.follow(code);
      session.update(code);
      return { before, outcome: await outcome.promise, after: shown.follow(code) };
    };
  }
  return { clock, slices, openBlock };
}

async function lexedWhole(code: string, language: string) {
  await highlightsCodeTokenizer.loadLanguage(language);
  return highlightsCodeTokenizer.tokenizeSync(code, language);
}

test.each([
  ['json5', '{\n  /* a\n\n  b */ "c": [1, true],\n}'],
  ['shellscript', 'git add \\\n  -v \\\n  a.txt\necho "b\nc" d'],
])(
  'streamed %s lexes only its last line again, keeps its colours and ends as if lexed whole',
  async (language, code) => {
    const { slices, openBlock } = openBench();
    const show = openBlock(language);
    let last = await show('');
    for (let end = 1; end <= code.length; end++) {
      const finished = last.after.slice(0, -1);
      last = await show(code.slice(0, end));
      expect(last.before.map(textOfLine).join('\n')).toBe(code.slice(0, end));
      expect(finished.every((line, index) => line === last.after[index])).toBe(true);
      expect(last.after).toEqual(await lexedWhole(code.slice(0, end), language));
    }
    expect(slices.filter((slice) => slice.includes('\n') && !slice.endsWith('\n'))).toEqual([]);

    const edited = `# ${code.slice(8)}`;
    expect((await show(edited)).after).toEqual(await lexedWhole(edited, language));
  },
);

test('a slice that hangs the worker stays plain, and other blocks go on in a new one', async () => {
  const { clock, slices, openBlock } = openBench();
  const show = openBlock('json5');
  await show('/* a\n');
  const hanging = openBlock('json5')('hang');
  const next = show('/* a\nb */ 1');
  await expect.poll(() => slices.at(-1)).toBe('hang');
  await clock.advance(60_000);
  expect((await hanging).outcome).toBe('refused');
  expect((await next).after).toEqual(await lexedWhole('/* a\nb */ 1', 'json5'));
});
