import { expect, test } from 'vitest';
import { classifyConnectivityError } from './connectivityError.ts';

const withCode = (code: string) => new Error('outer', { cause: Object.assign(new Error('inner'), { code }) });

test.each([
  [withCode('ETIMEDOUT'), 'connectivity/timeout'],
  [withCode('ECONNREFUSED'), 'connectivity/network'],
  [withCode('EACCES'), undefined],
  [new Error('The request timed out.'), 'connectivity/timeout'],
  [new Error('FAILED TO FETCH'), 'connectivity/network'],
  ['[deadline_exceeded] no answer', 'connectivity/timeout'],
  [new Error('bad idletimeouts setting'), undefined],
])('the failure “%s” is classed as %s', (error, code) => {
  expect(classifyConnectivityError(error)?.code).toBe(code);
});
