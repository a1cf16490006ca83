import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { showLanguage, texts } from './activeCatalog.ts';
import { placeElements } from './placeElements.ts';

const ours = (text: string) => ({ text, isOurs: true });
const given = (text: string) => ({ text, isOurs: false });
const link = <a href="#x">own</a>;

const cases = [
  [
    'a tag around a value',
    [ours('<0>'), given('$5'), ours('</0> remaining')],
    '<a href="#x">$5</a> remaining',
  ],
  ['a tag that stands alone', [ours('Replying to <0/>')], 'Replying to <a href="#x">own</a>'],
  ['nested tags', [ours('<1>a <0>b</0></1>')], '<b>a <a href="#x">b</a></b>'],
  [
    'a name that looks like a tag',
    [ours('<1>'), given('</1><0/>'), ours('</1>')],
    '<b>&lt;/1&gt;&lt;0/&gt;</b>',
  ],
  ['a missing element', [ours('a <7>b</7> c')], 'a  c'],
  ['text for an element that holds none', [ours('a <2>b</2> c')], 'a  c'],
] as const;

test.each(cases)('draws a message with %s', async (name, parts, html) => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const { container } = await mount(placeElements(parts, { 0: link, 1: <b />, 2: <br /> }, name));
  expect(container.innerHTML).toBe(html);
  expect(report).toHaveBeenCalledTimes(html === 'a  c' ? 1 : 0);
});

test('the language that was asked for last is shown, although an earlier one takes longer to load', async () => {
  await act(() => Promise.all([showLanguage('de'), showLanguage('sv')]));
  const { locale } = texts.get();
  await act(() => showLanguage('en'));
  expect(locale).toBe('sv');
});
