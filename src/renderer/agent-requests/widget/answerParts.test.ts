import { expect, test } from 'vitest';
import { decodeWidgetAnswer, encodeWidgetChoices } from './answerParts.ts';

const options = ['mon', 'two\nlines', 'wed'].map((value) => ({ value, label: value }));
const widget = { prompt: 'When?', options, allowCustom: true, multiSelect: true };

test.each([
  [true, encodeWidgetChoices(widget, ['wed', 'two\nlines'], ' any evening '), [1, 2, 'any evening']],
  [true, 'late\nwed\nearly\nmon', [0, 2, 'late\nearly']],
  [false, 'wed', [2]],
  [false, 'mon\nwed', ['mon\nwed']],
])('with several choices %s, %j reads as %j', (multiSelect, answer, expected) => {
  const parts = decodeWidgetAnswer({ ...widget, multiSelect }, answer);
  expect(parts.map((part) => (part.kind === 'option' ? part.index : part.text))).toEqual(expected);
});
