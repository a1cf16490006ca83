import { expect, test } from 'vitest';
import { shortWebAddress } from './webAddress.ts';

test.each([
  ['https://de.wikipedia.org/wiki/Köln', 'de.wikipedia.org/wiki/Köln'],
  ['https://a.test/a%20b%2Fc%C2%A0d%E2%80%AEe/', 'a.test/a%20b%2Fc%C2%A0d%E2%80%AEe'],
  ['https://a.test/%FF%C3%B6', 'a.test/%FF%C3%B6'],
])('%s is shown as %s', (address, shown) => expect(shortWebAddress(address)).toBe(shown));
