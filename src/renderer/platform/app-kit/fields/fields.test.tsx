import { act, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { countryOptions } from '../../../../foundation/model/postal/countries.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { typeInto } from '../../../../foundation/page/testing/typeInto.ts';
import { KitCodeInput } from './KitCodeInput.tsx';
import { KitFindBar } from './KitFindBar.tsx';
import { KitSearchedChoice } from './KitSearchedChoice.tsx';
import { KitSearchInput } from './KitSearchInput.tsx';
import { KitSecretInput } from './KitSecretInput.tsx';

test('a pasted code may contain spaces and hyphens, completes once, and can only be selected as a whole', async () => {
  const onComplete = vi.fn();
  function Code() {
    const [value, setValue] = useState('');
    return <KitCodeInput length={6} value={value} onChange={setValue} onComplete={onComplete} label="Code" />;
  }
  const { container } = await mount(<Code />);
  const field = container.querySelector('input')!;
  await typeInto(field, '12');
  await typeInto(field, ' 123-456 7');
  await typeInto(field, '1234567');
  expect([field.value, onComplete.mock.calls]).toEqual(['123456', [['123456']]]);

  field.focus();
  const selectionAfter = async (select: () => void) => {
    select();
    // React reports no selection while a mouse button is down, as another test file may have left it.
    await act(async () => field.dispatchEvent(new MouseEvent('mouseup', { bubbles: true })));
    return [field.selectionStart, field.selectionEnd];
  };
  expect(await selectionAfter(() => field.select())).toEqual([0, 6]);
  expect(await selectionAfter(() => field.setSelectionRange(1, 2))).toEqual([6, 6]);
});

test('typing first letters chooses from a long list, and letters that match nothing keep the choice', async () => {
  const options = ['Nevada', 'New Jersey', 'New York'].map((label) => ({ value: label, label }));
  function State() {
    const [value, setValue] = useState('Nevada');
    return <KitSearchedChoice label="State" options={options} value={value} onChange={setValue} />;
  }
  const { container } = await mount(<State />);
  const button = container.querySelector('button')!;
  const press = (key: string) =>
    act(async () =>
      button.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
    );
  for (const key of 'nn') await press(key);
  expect(button.textContent).toBe('New Jersey');
  for (const key of 'ew y') await press(key);
  expect(button.textContent).toBe('New York');
  for (const key of 'shire') await press(key);
  expect(button.textContent).toBe('Nevada');
});

test('typing in an open list finds the same option first as when it is closed, and Tab chooses it', async () => {
  const options = countryOptions('en');
  function Country() {
    const [value, setValue] = useState('FR');
    return <KitSearchedChoice label="Country" options={options} value={value} onChange={setValue} />;
  }
  const { container } = await mount(<Country />);
  const button = container.querySelector('button')!;
  for (const [typed, country] of [
    ['', 'France'],
    ['us', 'United States'],
    ['ger', 'Germany'],
    ['england', 'United Kingdom'],
  ] as const) {
    await act(async () => button.click());
    const field = document.querySelector<HTMLInputElement>('input[role="combobox"]')!;
    await act(async () => field.focus());
    const press = (key: string) =>
      act(async () =>
        field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
      );
    if (typed) {
      await press(typed.at(-1)!);
      await typeInto(field, typed);
    }
    await press('Tab');
    await expect.poll(() => button.getAttribute('aria-expanded')).toBe('false');
    expect(button.textContent).toBe(country);
  }
});

test.each([
  ['once all that was typed is deleted', '', {}],
  ['that takes a word of an input method', 'ger', { isComposing: true }],
  ['that leads to another chat', 'ger', { ctrlKey: true }],
])('a Tab %s chooses nothing in a list', async (_, left, modifiers) => {
  const choose = vi.fn();
  const { container } = await mount(
    <KitSearchedChoice label="Country" options={countryOptions('en')} value="FR" onChange={choose} />,
  );
  await act(async () => container.querySelector('button')!.click());
  const field = document.querySelector<HTMLInputElement>('input[role="combobox"]')!;
  const press = (key: string, more = {}) =>
    act(async () => void field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, ...more })));
  await press('r');
  await typeInto(field, 'ger');
  await press('Backspace');
  await typeInto(field, left);
  await press('Tab', modifiers);
  expect(choose).not.toHaveBeenCalled();
});

test('a pasted key keeps its line breaks, even if more is typed after it', async () => {
  const lines = '-----BEGIN KEY-----\r\nMIIE\n-----END KEY-----\n';
  const heard: string[] = [];
  const { container } = await mount(<KitSecretInput onSecretChange={(secret) => heard.push(secret)} />);
  const field = container.querySelector('input')!;
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', lines);
  await act(async () =>
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })),
  );
  await typeInto(field, `${field.value}!`);
  expect(heard).toEqual([lines, `${lines}!`]);
});

test('clearing a search with its button moves the focus to the field', async () => {
  function Search() {
    const [query, setQuery] = useState('tea');
    return <KitSearchInput label="Search" query={query} onQueryChange={setQuery} />;
  }
  const { container } = await mount(<Search />);
  const clear = container.querySelector('button')!;
  await act(async () => {
    clear.focus();
    clear.click();
  });
  const field = container.querySelector('input')!;
  expect([field.value, document.activeElement]).toEqual(['', field]);
});

test('the find bar can be used entirely from its field, and returns the focus when closed', async () => {
  const heard: string[] = [];
  const before = document.body.appendChild(document.createElement('button'));
  before.focus();
  const { container, unmount } = await mount(
    <KitFindBar
      label="Find"
      query="tea"
      matchCount={3}
      currentOrdinal={1}
      focusNonce={1}
      onQueryChange={() => {}}
      onStepNext={() => heard.push('next')}
      onStepPrev={() => heard.push('previous')}
      onClose={() => heard.push('close')}
    />,
  );
  const field = container.querySelector('input')!;
  expect(document.activeElement).toBe(field);
  const press = (init: KeyboardEventInit) =>
    act(async () =>
      field.dispatchEvent(new KeyboardEvent('keydown', { ...init, bubbles: true, cancelable: true })),
    );
  await press({ key: 'Enter' });
  await press({ key: 'Enter', shiftKey: true });
  await press({ key: 'Enter', isComposing: true });
  await press({ key: 'Escape' });
  expect(heard).toEqual(['previous', 'next', 'close']);
  await unmount();
  expect(document.activeElement).toBe(before);
  before.remove();
});
