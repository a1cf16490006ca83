import { expect, onTestFinished, test } from 'vitest';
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

test('a day that doesn’t exist is left to the browser, which calls it wrong', async () => {
  onTestFinished(readTypedDates(document));
  const { container } = await mount(<input type="date" lang="de" />);
  const isTaken = (key: string) =>
    !container
      .querySelector('input')!
      .dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect(Array.from('31.2.1990').filter(isTaken)).toEqual([]);
});
