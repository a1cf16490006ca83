import { act, type ReactNode, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { AutoTopUp, PrepaidEdge, PrepaidWallet, TopUpOutcome } from '../../client/payments/prepaid.ts';
import { mount } from '../../platform/stores/testing/mount.ts';
import { writeInto } from '../amounts/testing/writeInto.ts';
import { MivrenAutoTopUpModal } from '../auto-top-up/MivrenAutoTopUpModal.tsx';
import { CommerceBusinessError } from '../businessError.ts';
import { CommerceRoot } from '../CommerceRoot.tsx';
import { moneyFromUnits } from '../money.ts';
import { MivrenMonthlySpendLimitModal } from '../spend-limit/MivrenMonthlySpendLimitModal.tsx';
import { createMemoryEdge } from '../wallet/memoryEdge.ts';
import { createPrepaidClient } from '../wallet/prepaidClient.ts';
import type { CreditsDialogProps } from './CreditsModal.tsx';
import { MivrenTopUpModal } from './MivrenTopUpModal.tsx';

const dollars = (units: number) => moneyFromUnits(units, 'USD');
const rule: AutoTopUp = { enabled: true, threshold: dollars(5), amount: dollars(25), monthlyCap: null };

const dialogs = {
  'top-up': (props: CreditsDialogProps) => <MivrenTopUpModal {...props} returnUrl="" />,
  'auto-top-up': (props: CreditsDialogProps) => <MivrenAutoTopUpModal {...props} returnUrl="" />,
  limit: (props: CreditsDialogProps): ReactNode => <MivrenMonthlySpendLimitModal {...props} />,
};

/** One dialog over a wallet in memory, with all that reached the wallet. */
async function open(
  name: keyof typeof dialogs,
  { wallet, answers }: { wallet?: Partial<PrepaidWallet>; answers?: Partial<PrepaidEdge> } = {},
) {
  const { edge, change } = createMemoryEdge(wallet, answers);
  const spies = {
    topUp: vi.spyOn(edge, 'topUp'),
    setRule: vi.spyOn(edge, 'setAutoTopUpRule'),
    setLimit: vi.spyOn(edge, 'setMonthlySpendLimit'),
  };
  const toasts: string[] = [];
  const client = createPrepaidClient({ edge });
  const Dialog = dialogs[name];
  function Window() {
    const [isOpen, setIsOpen] = useState(true);
    return <Dialog open={isOpen} onOpenChange={setIsOpen} />;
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
    shown,
    async press(label: string, times = 1) {
      await settle();
      const pressed = await button(label);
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
] as const)('a rule that comes with a purchase which has %s', async (kind, written) => {
  const outcome = { kind, amount: dollars(25), reference: '', code: 'CHARGE_FAILED', retriable: true };
  const { press, setRule, topUp } = await open('top-up', {
    answers: { topUp: async () => outcome as never },
  });
  await press('Set Up');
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
  expect(shown()!.textContent).toContain('The $50 show up here');
  await escape();
  expect(shown()).toBeUndefined();
});

const low = { balance: dollars(2) };
const buysAtOnce = (change: (next: Partial<PrepaidWallet>) => void) => change({ balance: dollars(27) });

test.each([
  ['is bought for after a question', false, 1],
  ['isn’t bought for again when the service was quicker', true, 0],
] as const)('a balance below a new rule %s', async (_, isServiceQuick, charges) => {
  let buy = () => {};
  const setAutoTopUpRule = async (saved: AutoTopUp | null) => {
    if (isServiceQuick) buy();
    return saved;
  };
  const { press, topUp, setRule, change } = await open('auto-top-up', {
    wallet: low,
    answers: { setAutoTopUpRule },
  });
  buy = () => buysAtOnce(change);
  await press('Save');
  expect(setRule).not.toHaveBeenCalled();
  await press('Save and top up');
  expect(setRule.mock.calls).toEqual([[rule]]);
  expect(topUp).toHaveBeenCalledTimes(charges);
});

test('a rule that is switched off stays known, and a declined first charge says that the rule holds', async () => {
  const off = await open('auto-top-up', { wallet: { autoTopUp: rule } });
  await act(async () => off.shown()!.querySelector<HTMLElement>('[role="switch"]')!.click());
  await off.press('Save');
  expect(off.setRule.mock.calls).toEqual([[{ ...rule, enabled: false }]]);
  expect(off.toasts).toEqual(['Auto top-up is off']);

  const failed = { kind: 'failed', amount: dollars(25), code: 'CHARGE_FAILED', retriable: true } as const;
  const declined = await open('auto-top-up', { wallet: low, answers: { topUp: async () => failed } });
  await declined.press('Save');
  await declined.press('Save and top up');
  expect(declined.toasts).toEqual([
    'Auto top-up is set, but the $25 charge failed. Try another card to add credits.',
  ]);
});

test.each([
  ['60', dollars(60), ''],
  ['0', dollars(0), ''],
  ['10.50', undefined, 'Enter a whole amount'],
  ['', undefined, 'Enter a dollar amount'],
  ['1000000', undefined, 'Keep this at or below $999,999'],
])('a monthly limit of “%s”', async (typed, written, issue) => {
  const { type, press, setLimit, shown } = await open('limit', {
    wallet: { monthlySpendLimit: dollars(32) },
  });
  await type('monthlySpendLimit', typed);
  await press('Save');
  expect(setLimit.mock.calls).toEqual(written ? [[written]] : []);
  expect(shown()?.querySelector('[role="alert"]')?.textContent ?? '').toBe(issue);
});

test('a limit goes only by its own button, and a refusal keeps the dialog', async () => {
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
