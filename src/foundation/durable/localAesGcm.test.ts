import { expect, test } from 'vitest';
import { createLocalFilesKey, decryptLocalAesGcm, encryptLocalAesGcm } from './localAesGcm.ts';

const key = createLocalFilesKey();
const sealed = encryptLocalAesGcm('naïve 🔑', key);

test.each([
  ['its own key opens a text', sealed, key, 'naïve 🔑'],
  ['another key opens nothing', sealed, createLocalFilesKey(), null],
  ['a missing key opens nothing', sealed, null, null],
  ['a key of the wrong length opens nothing', sealed, 'c2hvcnQ=', null],
  ['a changed text can’t be opened', sealed.replace(/.{6}$/, 'AAAAAA'), key, null],
  ['a cut text can’t be opened', 'aesgcm:AAAA', key, null],
  ['text that was never encrypted reads as it is', 'plain', null, 'plain'],
])('%s', (_, stored, given, text) => expect(decryptLocalAesGcm(stored, given)).toBe(text));
