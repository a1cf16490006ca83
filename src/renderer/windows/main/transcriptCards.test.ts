import { expect, test } from 'vitest';
import { transcriptCardSchema } from '../../../card-formats/transcriptCardSchema.ts';

test('every kind of message a Bot can send has a view, so that none asks for an app update', () => {
  const views = Object.keys(import.meta.glob('../../*/cards/send-message/*/view.tsx'));
  const drawn = new Set(['text', 'attachment', ...views.map((path) => path.split('/').at(-2))]);
  expect([...transcriptCardSchema.get('send-message')!].filter((type) => !drawn.has(type))).toEqual([]);
});
