import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { readTypedDates } from './readTypedDates.ts';

test('a date typed with separators is read as a whole, and Tab moves on to the next field', async () => {
  onTestFinished(readTypedDates(document));
  let value = '';
  const { container } = await mount(
    <div lang="de">
      <input type="date" onChange={({ target }) => (value = target.value)} />
      <input />
    </div>,
  );
  const [date, next] = container.querySelectorAll('input');
  date!.focus();
  for (const key of Array.from('1.12.1991').concat('Backspace', '0', 'Tab'))
    date!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect([value, document.activeElement]).toEqual(['1990-12-01', next]);
});

test('a date that doesn’t exist is left half filled, so that the browser marks it as invalid', async () => {
  onTestFinished(readTypedDates(document));
  const { container } = await mount(<input type="date" lang="de" />);
  const date = container.querySelector('input')!;
  // By then, the browser has turned it into December 31 and waits for the year.
  vi.spyOn(date.validity, 'badInput', 'get').mockReturnValue(true);
  const isTaken = (key: string) =>
    !date.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect(Array.from('31.13.90').filter(isTaken)).toEqual(['9', '0']);
  date.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  // The browser shows this one as typed, so that only the day has to be corrected.
  expect(Array.from('31.2.1990').filter(isTaken)).toEqual([]);
});
