import { act, useState } from 'react';
import { expect, test } from 'vitest';
import { countryOptions } from '../model/postal/countries.ts';
import { mount } from './testing/mount.ts';
import { useTypeahead } from './useTypeahead.ts';

const PAUSE = '…';

const KEYS: Record<string, string> = { '<': 'Backspace', '⇥': 'Tab' };

/** Types as on a real keyboard. */
async function chosenBy(typed: string, locale: string) {
  const options = countryOptions(locale);
  function Country() {
    const [value, setValue] = useState('US');
    return <button onKeyDown={useTypeahead(options, value, setValue)}>{value}</button>;
  }
  const { container } = await mount(<Country />);
  const button = container.querySelector('button')!;
  let timeStamp = 0;
  for (const letter of typed) {
    timeStamp += letter === PAUSE ? 2000 : 100;
    if (letter === PAUSE) continue;
    const key = KEYS[letter] ?? letter;
    const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    Object.defineProperty(press, 'timeStamp', { value: timeStamp });
    await act(async () => button.dispatchEvent(press));
  }
  return button.textContent;
}

test.each([
  ['uk', 'GB'],
  ['America', 'US'],
  ['trinidad and', 'TT'],
  // On the way, the letters match the codes of other countries whose names begin the same way.
  ['gwinea', 'GN', 'pl'],
  ['áo', 'AT', 'vi'],
  ['ø', 'AT', 'da'],
  ['æ', 'GQ', 'da'],
  ['ırak', 'IQ', 'tr'],
  ["costa d'a", 'CI', 'it'],
  ['s…w…e…d…e…n', 'SE'],
  ['sweden…norway', 'NO'],
  ['sw…estonia', 'EE'],
  ['swir<tz', 'CH'],
  ['swx', 'US'],
  ['swe ', 'SE'],
  ['n⇥o', 'OM'],
])('"%s" chooses %s', async (typed, country, locale = 'en') => {
  expect(await chosenBy(typed, locale)).toBe(country);
});
