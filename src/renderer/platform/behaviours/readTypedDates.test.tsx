import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { readTypedDates } from './readTypedDates.ts';

test('a date that is typed with its marks is read as a whole, and Tab leads on from there', async () => {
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

test('a day that doesn’t exist leaves the field half filled, which the browser calls wrong', async () => {
  onTestFinished(readTypedDates(document));
  const { container } = await mount(<input type="date" lang="de" />);
  const date = container.querySelector('input')!;
  // The browser has made the last of December of it by then, and waits for the year.
  vi.spyOn(date.validity, 'badInput', 'get').mockReturnValue(true);
  const isTaken = (key: string) =>
    !date.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect(Array.from('31.13.90').filter(isTaken)).toEqual(['9', '0']);
  date.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  // It shows this one as it was typed, so that the day can be corrected alone.
  expect(Array.from('31.2.1990').filter(isTaken)).toEqual([]);
});
