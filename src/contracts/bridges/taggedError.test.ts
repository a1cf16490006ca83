import { expect, test } from 'vitest';
import { classifyTaggedError } from './taggedError.ts';

const TAG = 'SkevRootClosed';
const at = '\n    at close (app.js:1:2)';

test.each([
  ['closing root 12', `${TAG}: closing root 12`, { kind: 'closing', id: 12, errorClass: 'non_error' }],
  ['closing root 12', `TypeError: no${at}`, { kind: 'closing', id: 12, errorClass: 'type_error' }],
  ['closing root 12', `constructor: no${at}`, { kind: 'closing', id: 12, errorClass: 'other' }],
  ['out of time', `${TAG}: out of time${at}`, { kind: 'reason' }],
  ['closing root ?', `TypeError: no${at}`, { kind: 'mismatch', mismatch: 'closing_unparsed' }],
  ['out of time', `TypeError: no${at}`, { kind: 'mismatch', mismatch: 'unrecognized' }],
])('the framework’s error “%s” with the stack “%s” is classed as %j', (message, stack, expected) => {
  expect(classifyTaggedError({ name: TAG, message, stack })).toEqual(expected);
});

test('an error with another name isn’t the framework’s, unless only its name has changed', () => {
  expect(classifyTaggedError(new TypeError('no'))).toBeNull();
  expect(classifyTaggedError(new Error('closing root 3'))).toEqual({ kind: 'mismatch', mismatch: 'renamed' });
});
