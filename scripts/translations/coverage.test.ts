import { expect, test } from 'vitest';
import { coverageOf } from './coverage.ts';

test('a language can be used with a few texts missing, counted separately for the host and the pages', () => {
  const text = (id: string, file: string) => ({ id, text: id, context: '', file });
  const english = [
    text('quit', 'main-core/messages.ts'),
    text('cancel', 'main-core/messages.ts'),
    text('cancel', 'renderer/chat/messages.ts'),
    ...Array.from({ length: 19 }, (_, at) => text(`chat ${at}`, 'renderer/chat/messages.ts')),
  ];
  const without = (reader: 'host' | 'pages', ...missing: string[]) =>
    coverageOf(reader, english)((id) => !missing.includes(id));
  expect(without('pages')).toEqual({ missing: 0, isSpoken: true });
  expect(without('pages', 'quit', 'chat 7')).toEqual({ missing: 1, isSpoken: true });
  expect(without('pages', 'chat 7', 'cancel')).toEqual({ missing: 2, isSpoken: false });
  expect(without('host', 'quit')).toEqual({ missing: 1, isSpoken: false });
});
