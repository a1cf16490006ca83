import { expect, test } from 'vitest';
import { parseTailnetScopeKey } from './tailnetScopeKey.ts';

test.each([
  [' tailnet ', { kind: 'personal' }],
  ['tailnet-me-work', { kind: 'personal', accountKey: 'work' }],
  ['tailnet-me-', null],
  ['tailnet-of-company-Tail12.TS.net.', { kind: 'company', magicDnsSuffix: 'tail12.ts.net' }],
  ['tailnet-of-company-a..b', null],
  ['tailnet-of-company-', null],
  ['other', null],
  [4, null],
])('%s names %o', (text, scope) => expect(parseTailnetScopeKey(text)).toEqual(scope));
