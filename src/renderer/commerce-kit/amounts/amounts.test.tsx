import { act, useState } from 'react';
import { expect, test } from 'vitest';
import type { PrepaidClient } from '../../client/credits/prepaid.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { CommerceRoot } from '../CommerceRoot.tsx';
import { moneyFromUnits } from '../money.ts';
import { canonicalOf, canonicalOfForeign } from '../../../foundation/model/payments/amountText.ts';
import { localeNumberSymbols } from '../../../foundation/model/payments/localeNumbers.ts';
import { writeInto } from './testing/writeInto.ts';
import { useAmountInput } from './useAmountInput.ts';
import { type TopUpFormValues, topUpFormValuesFrom, validateTopUpFields } from './validate.ts';

/** Opens a field for typing as in a browser: "<" is Backspace, ">" is Delete, and "|" moves the caret back. */
async function openField(locale: string) {
  const refused: string[] = [];
  function Field() {
    const [value, setValue] = useState('');
    const input = useAmountInput({
      value,
      onValueChange: setValue,
      onRefuse: () => refused.push(value),
    });
    return <input {...input} value={value} />;
  }
  const { container } = await mount(
    <CommerceRoot prepaidClient={{} as PrepaidClient} themeType="dark" locale={locale} onOpenUrl={() => {}}>
      <Field />
    </CommerceRoot>,
  );
  const input = container.querySelector('input')!;
  input.focus();
  const change = (inputType: string, data: string | null, from: number, to: number) =>
    act(async () => {
      if (inputType.startsWith('insert')) input.setSelectionRange(from, to);
      const event = { inputType, data, bubbles: true, cancelable: true };
      if (!input.dispatchEvent(new InputEvent('beforeinput', event))) return;
      writeInto(input, data ?? '', from, to);
      input.dispatchEvent(new InputEvent('input', event));
    });
  const press = async (keys: string) => {
    for (const key of keys) {
      const at = input.selectionStart!;
      if (key === '|') input.setSelectionRange(at - 1, at - 1);
      else if (key === '<') await change('deleteContentBackward', null, at - 1, at);
      else if (key === '>') await change('deleteContentForward', null, at, at + 1);
      else await change('insertText', key, at, at);
    }
  };
  return {
    input,
    refused,
    press,
    paste: (data: string, over = input.value) =>
      change('insertFromPaste', data, input.value.indexOf(over), input.value.indexOf(over) + over.length),
  };
}

test.each([
  ['en', '1234.5', '1,234.5', 0],
  ['en', '1,000', '1,000', 0],
  ['en', '9,50', '9.50', 0],
  ['en', '1.500,00', '1,500.00', 0],
  ['de', '1,000.00', '1.000,00', 0],
  ['en', '1.50,0', '1.500', 1],
  ['en', '12.50|||.', '12.50', 1],
  ['en', '12a5', '125', 1],
  ['en', '12345|||<', '1,345', 0],
  ['en', '1234||||>', '134', 0],
  ['de', '9.50', '9,50', 0],
  ['de', '1.000,5', '1.000,5', 0],
  ['de', '1234,50|||||9', '12.934,50', 0],
  ['es', '1234', '1234', 0],
  ['ar-EG', '1250.5', '١٬٢٥٠٫٥', 0],
  ['en', '٢٫٥', '2.5', 0],
  ['en', '१२५०', '1,250', 0],
])('in %s, typing “%s” shows “%s”', async (locale, keys, shown, refusals) => {
  const { input, refused, press } = await openField(locale);
  await press(keys);
  expect([input.value, refused.length]).toEqual([shown, refusals]);
});

test.each([
  ['ja', '12.5'],
  ['de', '12,5'],
])('in %s, an amount isn’t reformatted while an input method is composing it', async (locale, shown) => {
  const { input } = await openField(locale);
  for (const data of ['１', '１２', '１２．５'])
    await act(async () => {
      writeInto(input, data, 0, input.value.length);
      const event = { inputType: 'insertCompositionText', data, isComposing: true, bubbles: true };
      input.dispatchEvent(new InputEvent('input', event));
    });
  expect(input.value).toBe('１２．５');
  const whole = new CompositionEvent('compositionend', { bubbles: true });
  // The tests' document doesn't set it.
  Object.defineProperty(whole, 'data', { value: '１２．５' });
  await act(async () => input.dispatchEvent(whole));
  expect(input.value).toBe(shown);
});

test.each([
  ['de', '9.50', '9.50'],
  ['de', '1.234,50 €', '1234.50'],
  ['de', '1.234', '1234'],
  ['en', '9,50', '9.50'],
  ['en', '$1,234,567.8', '1234567.8'],
  ['en', '12.345', '12.345'],
  ['ja', '１２．５', '12.5'],
  ['hi-IN-u-nu-deva', '१२.५', '12.5'],
])('in %s, a pasted “%s” is read as %s', async (locale, pasted, canonical) => {
  const symbols = localeNumberSymbols(locale);
  expect(canonicalOfForeign(pasted, symbols)).toBe(canonical);
  const { input, refused, paste } = await openField(locale);
  await paste(pasted);
  expect([canonicalOf(input.value, symbols), refused]).toEqual([canonical, []]);
});

test.each([
  ['1200', '200', '00', '100', 0],
  ['95', '5', '1,50', '91.50', 0],
  ['9.5', '9', '1.5', '9.5', 1],
])('in “%s”, “%s” is replaced by pasting “%s”', async (typed, over, pasted, shown, refusals) => {
  const { input, refused, press, paste } = await openField('en');
  await press(typed);
  await paste(pasted, over);
  expect([input.value, refused.length]).toEqual([shown, refusals]);
});

const dollars = (units: number) => moneyFromUnits(units, 'USD');
const limits = {
  minimum: dollars(5),
  maximum: dollars(1000),
  monthlyCapMaximum: dollars(10_000),
  presets: [],
};
const rule = { enabled: true, threshold: dollars(5), amount: dollars(25), monthlyCap: dollars(100) };

test.each<[Partial<TopUpFormValues>, Record<string, string>]>([
  [{}, {}],
  [{ amount: '5' }, {}],
  [{ amount: '4.99' }, { amount: 'BELOW_MINIMUM' }],
  [{ amount: '1000.01' }, { amount: 'ABOVE_MAXIMUM' }],
  [{ amount: '5.001' }, { amount: 'AMOUNT_FORMAT' }],
  [{ autoTopUpAmount: '' }, { autoTopUpAmount: 'AMOUNT_FORMAT' }],
  [{ threshold: '1000' }, {}],
  [{ threshold: '1000.01' }, { threshold: 'ABOVE_MAXIMUM' }],
  [{ monthlyCap: '25' }, {}],
  [{ monthlyCap: '24.99' }, { monthlyCap: 'CAP_BELOW_AMOUNT' }],
  [{ monthlyCap: '10000.01' }, { monthlyCap: 'ABOVE_MAXIMUM' }],
  [{ autoTopUpEnabled: false, threshold: 'x', autoTopUpAmount: '', monthlyCap: '' }, {}],
])('with %j, the top-up form has the problems %j', (change, codes) => {
  const issues = validateTopUpFields({ ...topUpFormValuesFrom(rule, null), ...change }, limits);
  expect(Object.fromEntries(Object.entries(issues).map(([field, { code }]) => [field, code]))).toEqual(codes);
});
