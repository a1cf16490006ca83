import { expect, test } from 'vitest';
import { transcriptCardSchema } from '../../../card-formats/transcriptCardSchema.ts';

test('no message that a Bot may send tells people to update the app', () => {
  const views = Object.keys(import.meta.glob('../../*/cards/send-message/*/view.tsx'));
  const drawn = new Set(['text', 'attachment', ...views.map((path) => path.split('/').at(-2))]);
  expect([...transcriptCardSchema.get('send-message')!].filter((type) => !drawn.has(type))).toEqual([]);
});
