import { expect, test } from 'vitest';
import { joinSentences } from './joinSentences.ts';

test.each([
  [['Nothing was added.', null, false, 'Try again.'], 'Nothing was added. Try again.'],
  [['没有添加任何内容。', 'Bot 已满。', 'OK.'], '没有添加任何内容。Bot 已满。OK.'],
  [[], ''],
])('%j', (sentences, joined) => expect(joinSentences(sentences)).toBe(joined));
