import { expect, test } from 'vitest';
import { createLocalFilesKey, decryptLocalAesGcm, encryptLocalAesGcm } from './localAesGcm.ts';

const key = createLocalFilesKey();
const sealed = encryptLocalAesGcm('naïve 🔑', key);

test.each([
  ['its own key opens it', sealed, key, 'naïve 🔑'],
  ['another key', sealed, createLocalFilesKey(), null],
  ['no key', sealed, null, null],
  ['a key of the wrong length', sealed, 'c2hvcnQ=', null],
  ['a changed text', sealed.replace(/.{6}$/, 'AAAAAA'), key, null],
  ['a cut text', 'aesgcm:AAAA', key, null],
  ['text that was never encrypted', 'plain', null, 'plain'],
])('%s', (_, stored, given, text) => expect(decryptLocalAesGcm(stored, given)).toBe(text));
