import { lazy } from '../../../foundation/lazy.ts';
import type { RequestContext } from '../../exec/context.ts';
import { WritableIterable } from '../../exec/writableIterable.ts';
import type { OutputStream, TerminalEvent } from '../terminal.ts';
import { createFallbackEncodingResolver, readWindowsCodePages } from './fallbackEncoding.ts';
import { ReplacementCharCounter } from './replacementChars.ts';
import { createStreamDecoder } from './streamDecoder.ts';

const fallbackEncoding = lazy(() => createFallbackEncodingResolver(process.platform, readWindowsCodePages));

/** Both streams of a command as text, in the order of arrival and at the reader's pace. Closing it drops the rest. */
export function decodeOutput(
  context: RequestContext,
  output: Record<OutputStream, AsyncIterable<Buffer>>,
): WritableIterable<TerminalEvent> {
  const events = new WritableIterable<TerminalEvent>();
  const damage = new ReplacementCharCounter();

  async function pump(stream: OutputStream) {
    await fallbackEncoding().settled();
    const decoder = createStreamDecoder(fallbackEncoding().current());
    const pass = async (text: string) => {
      damage.note(stream, text);
      if (text !== '') await events.write({ kind: 'output', stream, text });
    };
    for await (const bytes of output[stream]) await pass(decoder.write(bytes));
    await pass(decoder.end());
    return decoder.branch();
  }

  Promise.all([pump('stdout'), pump('stderr')]).then(
    ([stdout, stderr]) => {
      for (const labels of damage.labels({ stdout, stderr }, fallbackEncoding().pages()))
        context.instruments.count('shell.output_decoding', labels);
      events.close();
    },
    (error: unknown) => events.throw(error),
  );
  return events;
}
