import { expect, test } from 'vitest';
import { forgottenBy } from './forgottenTexts.ts';

test('a language may leave out a whole reader, but no single text', () => {
  const english = [
    ['quit', 'main-core/messages.ts'],
    ['cancel', 'main-core/messages.ts'],
    ['cancel', 'renderer/chat/messages.ts'],
    ['files', 'foundation/messages.ts'],
    ['reply', 'renderer/chat/messages.ts'],
    ['send', 'renderer/chat/messages.ts'],
  ].map(([id, file]) => ({ id: id!, text: id!, context: '', file: file! }));
  const forgotten = (...translated: string[]) =>
    (['host', 'pages'] as const).map((reader) =>
      forgottenBy(reader, english)((id) => translated.includes(id)),
    );
  expect(forgotten('quit', 'cancel', 'files')).toEqual([[], []]);
  expect(forgotten('quit', 'cancel', 'files', 'reply')).toEqual([[], ['send']]);
  expect(forgotten('quit')).toEqual([['cancel', 'files'], []]);
});
