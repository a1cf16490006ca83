import { expect, test } from 'vitest';
import { coverageOf } from './coverage.ts';

test('a language may leave out a whole reader, or a few of its texts', () => {
  const text = (id: string, file: string) => ({ id, text: id, context: '', file });
  const english = [
    text('quit', 'main-core/messages.ts'),
    text('cancel', 'main-core/messages.ts'),
    text('cancel', 'renderer/chat/messages.ts'),
    ...Array.from({ length: 19 }, (_, at) => text(`chat ${at}`, 'renderer/chat/messages.ts')),
  ];
  const inPages = coverageOf('pages', english);
  const without = (...missing: string[]) => inPages((id) => !missing.includes(id));
  expect(inPages((id) => id === 'quit' || id === 'cancel')).toBeNull();
  expect(without()).toEqual({ missing: 0, isSpoken: true });
  expect(without('chat 7')).toEqual({ missing: 1, isSpoken: true });
  expect(without('chat 7', 'cancel')).toEqual({ missing: 2, isSpoken: false });
});
