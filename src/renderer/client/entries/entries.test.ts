import { expect, test } from 'vitest';
import { parseUnreadAnchor } from './unreadAnchor.ts';
import { widgetQuestionState } from './widgetState.ts';

test.each([
  [{}, 'resolved'],
  [{ widgetDismissed: true }, 'dismissed'],
  [{ respondedValue: 'a', respondedValueEchoed: true }, 'question'],
])('a question answered on this page, and %j in the transcript, is %s', (fields, kind) => {
  const message = { type: 'widget', widget: { prompt: 'Which?' } };
  const state = widgetQuestionState(
    { id: 'q', kind: 'send-message', message, ...fields },
    { kind: 'answered', value: 'b' },
  );
  expect(state.kind).toBe(kind);
});

test('a stored anchor is read, or refused whole', () => {
  const anchor = { kind: 'at', entryId: 'a', newerRows: 0 };
  expect(parseUnreadAnchor({ ...anchor, more: 1 })).toStrictEqual(anchor);
  for (const fault of [{ newerRows: 2.5 }, { entryId: '' }, { seq: '1' }])
    expect(parseUnreadAnchor({ ...anchor, ...fault })).toBeNull();
});
