import { act, type ReactNode, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import type {
  AutoTopUp,
  Money,
  PrepaidEdge,
  PrepaidWallet,
  TopUpOutcome,
} from '../../client/credits/prepaid.ts';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { writeInto } from '../amounts/testing/writeInto.ts';
import { MivrenAutoTopUpModal } from '../auto-top-up/MivrenAutoTopUpModal.tsx';
import { CommerceBusinessError } from '../businessError.ts';
import { CommerceRoot } from '../CommerceRoot.tsx';
import { moneyFromUnits, moneySum } from '../money.ts';
import { MivrenMonthlySpendLimitModal } from '../spend-limit/MivrenMonthlySpendLimitModal.tsx';
import { createMemoryEdge } from '../wallet/memoryEdge.ts';
import { createPrepaidClient } from '../wallet/prepaidClient.ts';
import type { CreditsDialogProps } from './CreditsModal.tsx';
import { MivrenTopUpModal } from './MivrenTopUpModal.tsx';
import type { TopUpHostProps } from './topUpForm.ts';

const dollars = (units: number) => moneyFromUnits(units, 'USD');
const rule: AutoTopUp = { enabled: true, threshold: dollars(5), amount: dollars(25), monthlyCap: null };

const dialogs = {
  'top-up': (props: CreditsDialogProps & Partial<TopUpHostProps>) => (
    <MivrenTopUpModal returnUrl="" {...props} />
  ),
  'auto-top-up': (props: CreditsDialogProps) => <MivrenAutoTopUpModal {...props} returnUrl="" />,
  limit: (props: CreditsDialogProps): ReactNode => <MivrenMonthlySpendLimitModal {...props} />,
};

/** Opens one dialog on a wallet in memory, and returns what has reached the wallet. */
async function open(
  name: keyof typeof dialogs,
  {
    wallet,
    answers,
    newsSinceRead,
    host,
  }: {
    /** What the page around the dialog decides. */
    host?: Partial<TopUpHostProps>;
    wallet?: Partial<PrepaidWallet>;
    answers?: Partial<PrepaidEdge>;
    /** What has changed since the page last read the wallet. */
    newsSinceRead?: Partial<PrepaidWallet>;
  } = {},
) {
  const { edge, change } = createMemoryEdge(wallet, answers);
  const spies = {
    topUp: vi.spyOn(edge, 'topUp'),
    setRule: vi.spyOn(edge, 'setAutoTopUpRule'),
    setLimit: vi.spyOn(edge, 'setMonthlySpendLimit'),
  };
  // A button that pays ignores presses until it has stood still for half a second.
  const clock = createManualClock();
  vi.spyOn(realClock, 'schedule').mockImplementation(clock.schedule);
  const toasts: string[] = [];
  const client = createPrepaidClient({ edge });
  if (newsSinceRead) {
    await client.fetchWallet();
    change(newsSinceRead);
    await client.invalidateWallet();
  }
  const Dialog = dialogs[name];
  function Window() {
    const [isOpen, setIsOpen] = useState(true);
    return <Dialog {...host} open={isOpen} onOpenChange={setIsOpen} />;
  }
  onTestFinished(client.dispose);
  await mount(
    <CommerceRoot
      prepaidClient={client}
      themeType="dark"
      onOpenUrl={() => {}}
      onToast={({ message }) => toasts.push(message)}
    >
      <Window />
    </CommerceRoot>,
  );
  const shown = () => [...document.querySelectorAll('[role$="dialog"][data-open]')].at(-1);
  const button = (label: string) =>
    vi.waitUntil(() =>
      [...(shown()?.querySelectorAll('button') ?? [])].find((one) => one.textContent === label),
    );
  const settle = () => act(async () => new Promise((resolve) => setTimeout(resolve, 20)));
  return {
    ...spies,
    toasts,
    change,
    /** Makes a change elsewhere that the dialog is told about. */
    async changeElsewhere(news: Partial<PrepaidWallet>) {
      await settle();
      change(news);
      await act(client.invalidateWallet);
    },
    shown,
    toggle: (index = 0) =>
      act(async () => shown()!.querySelectorAll<HTMLElement>('[role="switch"]')[index]!.click()),
    async press(label: string, times = 1) {
      await settle();
      const pressed = await button(label);
      while (shown()?.querySelector('[data-settling]')) await act(() => clock.advance(100));
      await act(async () => {
        for (let time = 0; time < times; time++) pressed.click();
      });
      await settle();
    },
    async type(field: string, value: string) {
      await settle();
      const input = shown()!.querySelector<HTMLInputElement>(`[name="${field}"]`)!;
      await act(async () => {
        writeInto(input, value, 0, input.value.length);
        input.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText', data: value }));
      });
    },
  };
}

test('the amount that was typed is charged once to the card that is shown, and the rule stays as it is', async () => {
  const { type, press, topUp, setRule, shown } = await open('top-up', { wallet: { autoTopUp: rule } });
  await type('amount', '12.50');
  await press('Checkout', 2);
  expect(topUp.mock.calls).toEqual([[{ amount: dollars(12.5), paymentMethodId: 'one' }]]);
  expect(setRule).not.toHaveBeenCalled();
  expect(shown()!.textContent).toContain('$12.50 added');
  expect(document.activeElement?.textContent).toBe('Done');
});

test.each([
  ['click', 2],
  ['Enter', 0],
])('a second %s on the button that opens the dialog buys nothing', async (_, detail) => {
  const { shown, topUp } = await open('top-up');
  const checkout = await vi.waitUntil(() => shown()?.querySelector('[type="submit"]'));
  const press = new MouseEvent('click', { detail, bubbles: true, cancelable: true });
  await act(async () => checkout.dispatchEvent(press));
  expect(topUp).not.toHaveBeenCalled();
});

test('an amount out of bounds is not charged', async () => {
  const { type, press, topUp, shown } = await open('top-up');
  await type('amount', '4');
  await press('Checkout');
  expect(topUp).not.toHaveBeenCalled();
  expect(shown()!.textContent).toContain('Minimum top-up is $5');
});

test.each([
  ['succeeded', [[rule]]],
  ['processing', []],
  ['failed', []],
] as const)('a rule is saved only if its purchase has succeeded: %s', async (kind, written) => {
  const outcome = { kind, amount: dollars(25), reference: '', code: 'CHARGE_FAILED', retriable: true };
  const { toggle, press, setRule, topUp } = await open('top-up', {
    answers: { topUp: async () => outcome as never },
  });
  await press('Set Up');
  await toggle();
  await press('Save');
  expect(setRule).not.toHaveBeenCalled();
  await press('Checkout');
  expect(topUp).toHaveBeenCalledTimes(1);
  expect(setRule.mock.calls).toEqual(written);
});

test('while a purchase runs, nothing closes the dialog', async () => {
  const answer = Promise.withResolvers<TopUpOutcome>();
  const { press, shown } = await open('top-up', { answers: { topUp: () => answer.promise } });
  await press('Checkout');
  const escape = () =>
    act(async () =>
      shown()!.dispatchEvent(
        new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }),
      ),
    );
  await escape();
  expect(shown()).toBeDefined();
  await act(async () => answer.resolve({ kind: 'processing', amount: dollars(50), reference: '' }));
  // The service went on with an earlier purchase.
  expect(shown()!.textContent).toContain('The $50 shows up here');
  await escape();
  expect(shown()).toBeUndefined();
});

test.each([
  ['is known', { newsSinceRead: {} }],
  ['comes later', {}],
])('the amount has the focus when the balance %s, and closing returns it to the opener', async (_, given) => {
  const opener = document.body.appendChild(document.createElement('button'));
  onTestFinished(() => opener.remove());
  opener.focus();
  const { shown } = await open('top-up', given);
  await vi.waitFor(() => expect(document.activeElement).toHaveProperty('name', 'amount'));
  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  await act(async () => shown()!.dispatchEvent(escape));
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
});

const offRule = { ...rule, enabled: false };
/** Opens a dialog on a wallet that buys as soon as it is given a rule that is due. */
async function openEager(name: keyof typeof dialogs, wallet: Partial<PrepaidWallet>) {
  const paid: string[] = [];
  let balance = dollars(0);
  const buy = (kind: string, amount: Money) => {
    paid.push(`${kind} ${amount.unitMicros / 1_000_000}`);
    balance = moneySum(balance, amount);
    dialog.change({ balance });
  };
  const dialog = await open(name, {
    wallet,
    answers: {
      async topUp({ amount }) {
        buy('charge', amount);
        return { kind: 'succeeded', amount };
      },
      async setAutoTopUpRule(autoTopUp) {
        paid.push('rule');
        dialog.change({ autoTopUp });
        if (autoTopUp?.enabled && balance.unitMicros < autoTopUp.threshold.unitMicros)
          buy('rule buys', autoTopUp.amount);
        return autoTopUp;
      },
    },
  });
  const setBalance = (units: number) => {
    balance = dollars(units);
    dialog.change({ balance });
  };
  setBalance(wallet.balance!.unitMicros / 1_000_000);
  return { ...dialog, paid, setBalance };
}

test.each([
  ['2', 'is saved only after one charge', 2, ['charge 25', 'rule']],
  ['2, and in the meantime 27', 'is saved without a charge', 27, ['rule']],
])('with a balance of %s, a new rule %s', async (_, __, later, expected) => {
  const { toggle, press, paid, setBalance } = await openEager('auto-top-up', {
    balance: dollars(2),
    autoTopUp: offRule,
  });
  await toggle();
  await press('Save');
  expect(paid).toEqual([]);
  setBalance(later);
  await press('Save and top up');
  expect(paid).toEqual(expected);
});

test('saving a rule asks first if the balance has fallen below its threshold in the meantime', async () => {
  const { toggle, press, paid, setBalance, shown } = await openEager('auto-top-up', {
    balance: dollars(20),
    autoTopUp: offRule,
  });
  await toggle();
  setBalance(2);
  await press('Save');
  expect(shown()!.textContent).toContain('Your balance of $2.00 is already below $5');
  // The second press of a double click.
  const [confirm] = [...shown()!.querySelectorAll('button')].filter(
    (one) => one.textContent === 'Save and top up',
  );
  await act(async () => confirm!.click());
  expect(shown()!.contains(confirm!)).toBe(true);
  expect(paid).toEqual([]);
});

test('while an automatic purchase is pending, nothing is charged and no rule is saved', async () => {
  const buying = {
    id: 'a',
    kind: 'auto-purchase',
    status: 'pending',
    amount: dollars(25),
    createdAt: 0,
  } as const;
  const { toggle, press, paid, shown, change, toasts } = await openEager('auto-top-up', {
    balance: dollars(2),
    autoTopUp: offRule,
  });
  await toggle();
  await press('Save');
  change({ history: [buying] });
  await press('Save and top up');
  expect(paid).toEqual([]);
  expect(shown()!.textContent).toContain('The $25 shows up here');
  expect(toasts).toEqual(['Auto top-up isn’t on yet. You can set it up once the payment is confirmed.']);
});

test.each([
  ['Pay $110', 18.4, ['charge 10', 'rule', 'rule buys 100']],
  ['Pay only $10', 18.4, ['charge 10']],
  // The rule would buy twice.
  ['Pay $110', -120, ['charge 10']],
])(
  'a rule that would buy again right after the purchase has to be confirmed: “%s” at %d',
  async (answer, had, expected) => {
    const { toggle, type, press, paid, shown } = await openEager('top-up', { balance: dollars(had) });
    await press('Set Up');
    await toggle();
    await type('threshold', '50');
    await type('autoTopUpAmount', '100');
    await press('Save');
    await press('$10');
    await press('Checkout');
    expect(shown()!.textContent).toMatch(/your balance of \S+ is still below \$50/);
    expect(paid).toEqual([]);
    await press(answer);
    expect(paid).toEqual(expected);
  },
);

test('a rule set up with a purchase isn’t saved if it would charge again at once, unconfirmed', async () => {
  const { toggle, press, paid, setBalance, toasts } = await openEager('top-up', { balance: dollars(18.4) });
  await press('Set Up');
  await toggle();
  await press('Save');
  setBalance(-9);
  await press('$10');
  await press('Checkout');
  expect(paid).toEqual(['charge 10']);
  expect(toasts[0]).toContain('it would charge you again right away');
});

test('after a declined charge, the rule can still be saved with another card', async () => {
  const topUp: PrepaidEdge['topUp'] = async ({ amount, paymentMethodId }) =>
    paymentMethodId === 'good'
      ? { kind: 'succeeded', amount }
      : { kind: 'failed', amount, code: 'CHARGE_FAILED', retriable: true };
  const card = { paymentMethodId: 'empty', paymentType: 'card', isDefault: true };
  const wallet = { balance: dollars(2), autoTopUp: offRule, paymentMethods: [card] };
  const { toggle, press, setRule, toasts, change, shown } = await open('auto-top-up', {
    wallet,
    answers: { topUp },
  });
  await toggle();
  await press('Save');
  await press('Save and top up');
  expect(toasts).toEqual(['The payment did not go through. Try again or use another card.']);
  expect(shown()!.textContent).toContain('Pay with');
  expect(setRule).not.toHaveBeenCalled();
  change({ balance: dollars(27), paymentMethods: [{ ...card, paymentMethodId: 'good' }] });
  await press('Save');
  await press('Save and top up');
  expect(setRule.mock.calls).toEqual([[rule]]);
});

test.each([
  ['DECLINED', 'Try another card to add credits.'],
  ['RATE_LIMITED', 'Try again later to add credits.'],
  ['PAYMENT_METHOD_REQUIRED', 'Add a payment method to add credits.'],
])(
  'if the rule was saved elsewhere, only the charge is reported as failed after %s',
  async (code, advice) => {
    const { toggle, press, change, setRule, toasts, shown } = await open('auto-top-up', {
      wallet: {
        balance: dollars(2),
        autoTopUp: offRule,
        paymentMethods: code === 'PAYMENT_METHOD_REQUIRED' ? [] : [card('own')],
      },
      answers: {
        async topUp({ amount }) {
          if (code === 'DECLINED') return { kind: 'failed', amount, code, retriable: true };
          throw new CommerceBusinessError(code, '', { retriable: true });
        },
      },
    });
    await toggle();
    change({ autoTopUp: rule });
    await press('Save');
    await press('Save and top up');
    const said = toasts.join() || shown()!.querySelector('[role="alert"]')!.textContent;
    expect(said).toBe(`Auto top-up is set, but the $25 charge failed. ${advice}`);
    expect(setRule).not.toHaveBeenCalled();
  },
);

test('a top-up due as soon as its rule is saved is charged to the card the user has chosen', async () => {
  const { press, type, topUp, shown } = await open('top-up', {
    wallet: { balance: dollars(6), autoTopUp: rule },
  });
  await press('Novapay •••• 4242');
  const option = await vi.waitUntil(() =>
    [...document.querySelectorAll<HTMLElement>('[role="option"]')].find((one) =>
      one.textContent.startsWith('Meridian'),
    ),
  );
  await act(async () => option.click());
  await press('Edit');
  await type('threshold', '10');
  await press('Save');
  expect(shown()!.textContent).toContain('Meridian •••• 0127');
  await press('Save and top up');
  expect(topUp.mock.calls).toEqual([[{ amount: dollars(25), paymentMethodId: 'two' }]]);
});

const card = (paymentMethodId: string) => ({ paymentMethodId, paymentType: 'card', isDefault: false });

test('the card that was shown pays, though somebody makes another the default meanwhile', async () => {
  const wallet = { paymentMethods: [card('one'), card('two')] };
  const { changeElsewhere, press, topUp } = await open('top-up', { wallet });
  await changeElsewhere({ paymentMethods: [card('two'), card('one')] });
  await press('Checkout');
  expect(topUp.mock.calls).toMatchObject([[{ paymentMethodId: 'one' }]]);
});

test('the new default card pays, even if the page still knew the old one when the dialog opened', async () => {
  const { press, topUp } = await open('top-up', {
    wallet: { paymentMethods: [card('one'), card('two')] },
    newsSinceRead: { paymentMethods: [card('two'), card('one')] },
  });
  await press('Checkout');
  expect(topUp.mock.calls).toMatchObject([[{ paymentMethodId: 'two' }]]);
});

test('if the service no longer knows the card, the user is asked to choose another', async () => {
  const topUp = async () => {
    throw new CommerceBusinessError('PAYMENT_METHOD_REQUIRED', 'no such card', { retriable: false });
  };
  const wallet = { paymentMethods: [card('one'), card('two')] };
  const { change, press, shown, toasts } = await open('top-up', { wallet, answers: { topUp } });
  await press('$10');
  change({ paymentMethods: [card('two')] });
  await press('Checkout');
  expect(toasts).toEqual(['Choose a card']);
  expect(shown()!.querySelector('[role="combobox"]')!.textContent).toBe('Choose a card');
});

test('a typed limit is saved, even if somebody has changed the stored one in the meantime', async () => {
  const wallet = { monthlySpendLimit: dollars(80) };
  const { changeElsewhere, type, press, setLimit } = await open('limit', { wallet });
  await changeElsewhere({ monthlySpendLimit: dollars(500) });
  for (const typed of ['8', '80']) await type('monthlySpendLimit', typed);
  await press('Save');
  expect(setLimit.mock.calls).toEqual([[dollars(80)]]);
});

test('changing a rule’s threshold doesn’t turn it back on if somebody has turned it off meanwhile', async () => {
  const { change, type, press, setRule, toasts } = await open('auto-top-up', { wallet: { autoTopUp: rule } });
  await type('threshold', '10');
  change({ autoTopUp: { ...offRule, amount: dollars(20) } });
  await press('Save');
  expect(setRule.mock.calls).toEqual([[{ ...offRule, threshold: dollars(10), amount: dollars(20) }]]);
  expect(toasts).toEqual(['Auto top-up is off']);
});

test('a rule isn’t saved if a monthly cap set elsewhere would keep it from ever buying', async () => {
  const { change, type, press, setRule, toasts } = await open('auto-top-up', { wallet: { autoTopUp: rule } });
  await type('autoTopUpAmount', '50');
  change({ autoTopUp: { ...rule, monthlyCap: dollars(40) } });
  await press('Save');
  expect(setRule).not.toHaveBeenCalled();
  expect(toasts).toEqual(['The request could not be completed']);
});

test('a rule that is switched off keeps its amounts', async () => {
  const { toggle, press, setRule, toasts } = await open('auto-top-up', { wallet: { autoTopUp: rule } });
  await toggle();
  await press('Save');
  expect(setRule.mock.calls).toEqual([[offRule]]);
  expect(toasts).toEqual(['Auto top-up is off']);
});

test('a rule whose monthly cap is below its amount isn’t saved, and the form says why', async () => {
  const capped = { ...rule, monthlyCap: dollars(40) };
  const { type, press, setRule, shown } = await open('auto-top-up', { wallet: { autoTopUp: capped } });
  await type('autoTopUpAmount', '50');
  await press('Save');
  expect(shown()?.querySelector('[role="alert"]')?.textContent).toContain('at least one top-up');
  expect(setRule).not.toHaveBeenCalled();
});

test.each([
  ['is saved with the rule', null, '100', dollars(100)],
  ['goes with its switch', dollars(40), '', null],
])('a monthly cap %s', async (_, before, typed, after) => {
  const wallet = { autoTopUp: { ...rule, monthlyCap: before } };
  const { type, press, toggle, setRule } = await open('auto-top-up', { wallet });
  await toggle(1);
  if (typed) await type('monthlyCap', typed);
  await press('Save');
  expect(setRule.mock.calls).toEqual([[{ ...rule, monthlyCap: after }]]);
});

test('no cap is offered where the rule can’t have one', async () => {
  const { shown } = await open('auto-top-up', { wallet: { autoTopUp: rule, hasNoMonthlyCap: true } });
  expect(shown()!.querySelectorAll('[role="switch"]')).toHaveLength(1);
});

test('the surrounding page can turn the rule on by default and embed a checkout in the dialog', async () => {
  const onAutoTopUpOfferEligible = vi.fn();
  const onHost = { autoTopUpDefault: 'on', onAutoTopUpOfferEligible } as const;
  const first = await open('top-up', { host: onHost });
  await first.press('Checkout');
  expect(onAutoTopUpOfferEligible).toHaveBeenCalledTimes(1);
  expect(first.setRule).toHaveBeenCalledTimes(1);

  const { press, shown } = await open('top-up', {
    host: { renderEmbeddedCheckout: ({ url }) => <output data-url={url} /> },
    wallet: { availability: { kind: 'available', topUpMethod: 'inline-payment-method' } },
    answers: { startInlineTopUp: async () => ({ kind: 'redirect', url: 'https://pay.test/1' }) },
  });
  await press('Checkout');
  expect(shown()!.querySelector('output')!.dataset.url).toBe('https://pay.test/1');
  expect(shown()!.querySelector('a')).toBeNull();
});

test.each(['auto-top-up', 'limit'] as const)(
  'settings that couldn’t be read can’t be changed until they are read again: %s',
  async (name) => {
    const { press, shown, change } = await open(name, { wallet: { autoTopUpUnknown: true } });
    await vi.waitFor(() => expect(shown()!.textContent).toContain('Could'));
    expect(shown()!.querySelector('input, [role="switch"], [type="submit"]')).toBeNull();
    change({ autoTopUp: rule, autoTopUpUnknown: false, monthlySpendLimit: dollars(32) });
    await press('Try again');
    expect(shown()!.querySelector('input')).not.toBeNull();
  },
);

test.each([
  ['60', dollars(60), ''],
  ['0', dollars(0), ''],
  ['10.50', undefined, 'Enter a whole amount'],
  ['', undefined, 'Enter a dollar amount'],
  ['1000000', undefined, 'Keep this at or below $999,999'],
])('saves, or refuses, a monthly limit of “%s”', async (typed, written, issue) => {
  const { type, press, setLimit, shown } = await open('limit', {
    wallet: { monthlySpendLimit: dollars(32) },
  });
  await type('monthlySpendLimit', typed);
  await press('Save');
  expect(setLimit.mock.calls).toEqual(written ? [[written]] : []);
  expect(shown()?.querySelector('[role="alert"]')?.textContent ?? '').toBe(issue);
});

test('“Remove limit” removes the limit, and the dialog stays open if that is refused', async () => {
  const refuse = async () => {
    throw new CommerceBusinessError('PERMISSION_DENIED', 'no', { retriable: false });
  };
  const { press, setLimit, toasts, shown } = await open('limit', {
    wallet: { monthlySpendLimit: dollars(32) },
    answers: { setMonthlySpendLimit: refuse },
  });
  await press('Remove limit');
  expect(setLimit.mock.calls).toEqual([[null]]);
  expect(toasts).toEqual(['Only a billing admin can manage credits for this account']);
  expect(shown()!.querySelector('input')!.value).toBe('32');
});
