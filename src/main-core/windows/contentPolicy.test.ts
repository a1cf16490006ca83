import { expect, test } from 'vitest';
import { localPicturesOriginOf } from './contentPolicy.ts';

test.each([
  ['http://127.0.0.1:4100/login', false, 'http://127.0.0.1:4100'],
  ['http://127.0.0.1:4100', true, null],
  ['http://192.168.1.1', false, null],
  [undefined, false, null],
])('for website %s, packaged: %s, plain http pictures come from %s', (websiteUrl, isPackaged, origin) => {
  expect(localPicturesOriginOf(websiteUrl, isPackaged)).toBe(origin);
});
