import { expect, test } from 'vitest';
import { joinPhrasePieces } from './joinPhrasePieces.ts';

test.each([
  ['en', ['Nothing was added.', null, '', false, 'Try again.'], 'Nothing was added. Try again.'],
  ['ko', ['초대를 보냄:', 'a@b.example'], '초대를 보냄: a@b.example'],
  ['ja', ['招待を送信:', '', 'a@b.example'], '招待を送信:a@b.example'],
  ['zh-CN', ['没有添加任何内容。', 'Bot 已满。'], '没有添加任何内容。Bot 已满。'],
  ['zh-TW', ['已建立邀請給', 'a@b.example'], '已建立邀請給a@b.example'],
])('in %s, joins %j', (language, pieces, line) => expect(joinPhrasePieces(language, pieces)).toBe(line));
