import { act, useState } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../../../foundation/page/testing/mount.ts';
import { PhoneInput } from './PhoneInput.tsx';

test('a calling code that is chosen by letters takes no digit from the number', async () => {
  function Phone() {
    const [value, setValue] = useState('079 123 45 67');
    return <PhoneInput label="Phone" disabled={false} value={value} onChange={setValue} />;
  }
  const { container } = await mount(<Phone />);
  const shown = [];
  for (const key of 'swx') {
    const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    await act(async () => container.querySelector('button')!.dispatchEvent(press));
    shown.push(container.querySelector<HTMLInputElement>('[type="tel"]')!.value);
  }
  expect(shown.slice(1)).toEqual(['+46 79 123 45 67', '079 123 45 67']);
});
