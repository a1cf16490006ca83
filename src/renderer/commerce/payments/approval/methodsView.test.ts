import { expect, test } from 'vitest';
import type { WalletPaymentMethod } from '../../../../contracts/coordinator/virtualCards.ts';
import { methodsViewOf, selectedMethodOf } from './methodsView.ts';

const method = (id: string, more: Partial<WalletPaymentMethod> = {}): WalletPaymentMethod => ({
  id,
  name: id,
  isDefault: false,
  kind: 'card',
  ...more,
});
const [plain, main, barred] = [
  method('plain'),
  method('main', { isDefault: true }),
  method('barred', { isDefault: true, ineligibleReason: 'amex' }),
];

test.each([
  [[], 'empty'],
  [[barred], 'none-eligible'],
  [[barred, plain], 'ready'],
])('the wallet %j is %s', (paymentMethods, kind) =>
  expect(methodsViewOf({ status: 'ok', paymentMethods, unavailableCount: 0 })?.kind).toBe(kind),
);

test.each([
  [[plain, main], undefined, 'main'],
  [[plain, main], { id: 'plain' }, 'plain'],
  [[barred, plain], undefined, 'plain'],
  [[barred, plain], barred, undefined],
  [[main], { id: 'removed' }, undefined],
  ['an unreadable wallet', plain, 'plain'],
  ['an unreadable wallet', { id: 'unnamed' }, undefined],
])('given %j, with %j chosen, %s pays', (methods, chosen, id) => {
  const answer =
    typeof methods === 'string'
      ? ({ status: 'unavailable' } as const)
      : ({ status: 'ok', paymentMethods: methods, unavailableCount: 0 } as const);
  expect(selectedMethodOf(methodsViewOf(answer), chosen)?.id).toBe(id);
});
